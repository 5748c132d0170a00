/*
 * Drives a running server through its steering verbs, asks it over HTTP as an installation would,
 * and compares the answers and the server's log. Decisions are set before the requests they hold
 * for. Each test starts its own server and client, so no decision, log entry or token passes from
 * one test to the next.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { LOGIN } from './seed';
import { type RunningServer, startServer } from './server';
import { TestClient } from './test-client';

let server: RunningServer;
let app: TestClient;

beforeEach(async () => {
  server = await startServer();
  app = new TestClient(server.url);
});
afterEach(() => server.close());

const providers = () => app.send('GET /auth/providers');

test('a test decides over the next answers, one after the other', async () => {
  const next = server.steer.next('GET /auth/providers');
  next.answer({ wechatLogin: false });
  next.refuse(503, { message: '系统维护中' });
  next.cut();
  server.steer.next('POST /auth/refresh').refuse(401); // for another route: not used up here

  expect(await providers()).toMatchObject({ status: 200, code: 0, data: { wechatLogin: false } });
  expect(await providers()).toEqual({
    status: 503,
    code: 503,
    data: null,
    message: '系统维护中',
    errorCode: null,
  });
  // A cut connection brings no envelope, so the request itself rejects, and the log has null for
  // its status.
  await expect(providers()).rejects.toThrow();
  // The three decisions for this route are used up, so the usual work answers again.
  expect(await providers()).toMatchObject({ status: 200, data: { wechatLogin: true } });
  expect(server.log.map(({ request, status }) => `${request} ${status}`)).toEqual([
    'GET /auth/providers 200',
    'GET /auth/providers 503',
    'GET /auth/providers null',
    'GET /auth/providers 200',
  ]);
});

test('a server can be slow for a while, or say nothing at all', async () => {
  server.steer.always('*').staySilent();
  // A `next` goes before an `always`, even one for '*', so a single request gets through after 50
  // ms and the one behind it hangs.
  server.steer.next('GET /auth/providers').after(50).work();

  const askedAtMs = performance.now();
  expect(await providers()).toMatchObject({ status: 200 });
  expect(performance.now() - askedAtMs).toBeGreaterThan(45);

  const hanging = providers();
  hanging.catch(() => {});
  // An answer would win this race; 'none' shows that nothing came within 100 ms.
  const answer = await Promise.race([hanging, new Promise((end) => setTimeout(end, 100, 'none'))]);
  expect(answer).toBe('none');

  server.steer.reset();
  expect(await providers()).toMatchObject({ status: 200 });
});

test('a login elsewhere ends the session here, and the log tells who asked for what', async () => {
  app.token = (await app.ask<{ token: string }>('POST /auth/password/login', LOGIN)).token;

  server.steer.signInElsewhere(LOGIN.phone);
  expect(await app.send('GET /user/profile')).toMatchObject({ errorCode: 'SESSION_REPLACED' });

  // The arrays must be equally long, so this also shows that `signInElsewhere` leaves no entry of
  // its own.
  expect(server.log).toMatchObject([
    { request: 'POST /auth/password/login', body: LOGIN, status: 200 },
    { request: 'GET /user/profile', headers: { authorization: `Bearer ${app.token}` } },
  ]);
});
