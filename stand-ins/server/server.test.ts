import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { CreationReceipt, InterviewRecord } from '#shared/api/interview';
import type { LoginResult, RefreshedTokens } from '#shared/api/session';
import { SEED_JOB_TARGETS } from './areas/jobs-seed';
import { SEED_RESUMES } from './areas/resumes-seed';
import { LOGIN, SMS_CODE } from './seed';
import { type RunningServer, startServer } from './server';
import { TestClient } from './test-client';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

let server: RunningServer;
let app: TestClient;

beforeEach(async () => {
  server = await startServer();
  app = new TestClient(server.url);
});
afterEach(() => server.close());

/**
 * Puts the token into the client, so its later requests are signed in. The default is looked up at
 * each call and is therefore the client of the running test.
 */
async function signIn(client = app): Promise<LoginResult> {
  const login = await client.ask<LoginResult>('POST /auth/password/login', LOGIN);
  client.token = login.token;
  return login;
}

describe('a session', () => {
  test('lasts for weeks, since old tokens are exchanged for new ones', async () => {
    const { token, refreshToken } = await signIn();
    // The middle part of the token holds its claims. The time of issue counts in seconds, hence
    // the factor of 1000.
    const claims = JSON.parse(Buffer.from(token.split('.')[1] ?? '', 'base64url').toString());
    expect(Math.abs(claims.iat * 1000 - Date.now())).toBeLessThan(MINUTE_MS);

    server.steer.passTime(30 * DAY_MS);
    // After 30 days the access token is too old while the refresh token still works. The empty
    // error code sets this apart from a session that was replaced.
    expect(await app.send('GET /user/profile')).toMatchObject({ status: 401, errorCode: null });

    app.token = (await app.ask<RefreshedTokens>('POST /auth/refresh', { refreshToken })).token;
    expect(await app.ask('GET /user/profile')).toMatchObject({ phone: LOGIN.phone });
    // The new access token has been used by now, and the old refresh token is spent. In the next
    // test the same refresh token works twice, as the tokens of the lost reply were never used.
    expect(await app.send('POST /auth/refresh', { refreshToken })).toMatchObject({ status: 401 });
  });

  test('survives a refresh whose reply was lost', async () => {
    const { refreshToken } = await signIn();

    server.steer.next('POST /auth/refresh').dropReply();
    // The client sees a broken request, though the server may have done the work.
    await expect(app.send('POST /auth/refresh', { refreshToken })).rejects.toThrow();

    app.token = (await app.ask<RefreshedTokens>('POST /auth/refresh', { refreshToken })).token;
    expect(await app.send('GET /user/profile')).toMatchObject({ status: 200 });
  });

  test('goes on after the server was restarted', async () => {
    await signIn();
    // The first server is still running; the second has to accept a token that it did not issue
    // itself.
    const restarted = await startServer();
    const again = new TestClient(restarted.url);
    again.token = app.token;
    expect(await again.ask('GET /user/profile')).toMatchObject({ nickname: '林知夏' });
    // The hook after each test closes only the shared server.
    await restarted.close();
  });

  test('ends when the person signs in on another computer', async () => {
    const { refreshToken } = await signIn();
    await signIn(new TestClient(server.url, 'b'.repeat(64)));

    // Both tokens of the first computer have to name the reason, so that its user can be told why
    // the session ended.
    const replaced = { status: 401, errorCode: 'SESSION_REPLACED' };
    expect(await app.send('GET /user/profile')).toMatchObject(replaced);
    expect(await app.send('POST /auth/refresh', { refreshToken })).toMatchObject(replaced);
  });

  test('is refused to a forged token', async () => {
    const { token } = await signIn();
    const [header, , signature] = token.split('.');
    // The expiry lies far in the future, so the refusal can't come from age. Header and signature
    // are genuine but belong to another payload.
    const other = { use: 'access', sid: 'x', phone: '13900000000', pair: 1, exp: 9e9 };
    const payload = Buffer.from(JSON.stringify(other)).toString('base64url');
    app.token = `${header}.${payload}.${signature}`;
    expect(await app.send('GET /user/profile')).toMatchObject({ status: 401 });
  });
});

describe('signing in by text message', () => {
  const phone = '19911112222';
  const sendCode = (captcha = {}) => app.send('POST /auth/sms/send', { phone, ...captcha });
  const logIn = (code: string) => app.send('POST /auth/sms/login', { phone, code });

  test('makes an account at the first time', async () => {
    expect(await sendCode()).toMatchObject({ status: 200 });
    // One wrong answer doesn't use up the code, as the next line shows; a successful login does,
    // and the same code then counts as never requested.
    expect(await logIn('000000')).toMatchObject({ status: 400, message: '验证码不正确' });
    expect(await logIn(SMS_CODE)).toMatchObject({ data: { isNewUser: true, user: { phone } } });
    expect(await logIn(SMS_CODE)).toMatchObject({ status: 400, message: '请先获取验证码' });
  });

  test('gives up a code after five wrong answers, and an old one', async () => {
    await sendCode();
    for (let guess = 0; guess < 5; guess++) await logIn('000000');
    // The sixth answer is right and still refused, because five wrong ones came before it.
    expect(await logIn(SMS_CODE)).toMatchObject({ status: 429 });

    // Without this minute the next code would not be sent at all.
    server.steer.passTime(MINUTE_MS);
    await sendCode();
    // Five minutes are already too many, not only more than five.
    server.steer.passTime(5 * MINUTE_MS);
    expect(await logIn(SMS_CODE)).toMatchObject({ message: '验证码已过期，请重新获取' });
  });

  test('sends one code a minute, and asks for a picture after two', async () => {
    await sendCode();
    expect(await sendCode()).toMatchObject({ status: 429 });
    server.steer.passTime(MINUTE_MS);
    await sendCode();
    server.steer.passTime(MINUTE_MS);
    // The minute has passed, so only the two codes sent before can be the reason for this refusal.
    expect(await sendCode()).toMatchObject({ status: 400, errorCode: 'CAPTCHA_REQUIRED' });

    const readPicture = async (text: string | null) => {
      const { token } = await app.ask<{ token: string }>('GET /auth/sms/captcha');
      // The server knows only its newest picture's text, so it is read after the picture was
      // requested. Lower case shows that people needn't match the capitals.
      return { captchaToken: token, captchaText: text ?? server.captchaText?.toLowerCase() };
    };
    expect(await sendCode(await readPicture('????'))).toMatchObject({
      errorCode: 'CAPTCHA_INVALID',
    });
    // No time passes after the two refusals, so a refused request must not start a new minute of
    // waiting.
    expect(await sendCode(await readPicture(null))).toMatchObject({ status: 200 });
  });
});

describe('an interview', () => {
  const wanted = {
    resumeId: SEED_RESUMES[0]?.id,
    jobTargetId: SEED_JOB_TARGETS[0]?.id,
    position: '高级前端工程师',
    positionCategory: 'tech',
    company: '云杉智造',
    round: '二面',
    answerDepth: 'senior',
    answerTone: 'professional',
  };
  // The same key can serve several tests, since each has a fresh server.
  const key = '0f4b7c1e-52a8-4d96-8e3b-71c9d05ea264';
  const receipt = `/interviews/creation-requests/${key}`;

  // Runs after the outer hook, which has made the client by then.
  beforeEach(() => signIn());

  test('is created once, however often its request is sent', async () => {
    server.steer.next('POST /interviews').dropReply();
    await expect(app.send('POST /interviews', { ...wanted, requestKey: key })).rejects.toThrow();
    // The reply was lost but the interview exists, and the receipt is how a client finds out.
    // Repeating the request with the same key then gives the same id and not a conflict with the
    // interview in progress.
    const first = await app.ask<CreationReceipt>(`GET ${receipt}`);
    const again = await app.ask<InterviewRecord>('POST /interviews', {
      ...wanted,
      requestKey: key,
    });
    expect(first).toEqual({
      protocolVersion: 1,
      requestKey: key,
      state: 'CREATED',
      interview: { id: again.id, status: 'IN_PROGRESS' },
    });
  });

  test('is never created once its request was closed', async () => {
    expect(await app.ask(`GET ${receipt}`)).toMatchObject({ state: 'NOT_FOUND', interview: null });
    // A key that the server has never seen can be closed too. This covers a request still on its
    // way: when it arrives late, it gets 409.
    expect(await app.ask(`POST ${receipt}/close`)).toMatchObject({ state: 'CANCELED' });
    expect(await app.send('POST /interviews', { ...wanted, requestKey: key })).toMatchObject({
      status: 409,
    });
  });

  test('has to end, or be taken over, before the next one', async () => {
    const capable = { 'X-Client-Capabilities': 'interview-takeover-v1' };
    const { id, startedAt } = await app.ask<InterviewRecord>('POST /interviews', wanted);

    // The refusal carries what a client needs to offer a takeover: the id, the kind of device and
    // the start of the running interview.
    expect(await app.send('POST /interviews', wanted, capable)).toMatchObject({
      status: 409,
      errorCode: 'INTERVIEW_ACTIVE_ELSEWHERE',
      activeMode: 'LIVE',
      data: { activeInterviewId: id, activeDeviceClass: 'desktop', activeStartedAt: startedAt },
    });
    // The takeover has to name the interview that it replaces; the same request without it was
    // refused just above.
    const next = await app.ask<InterviewRecord>('POST /interviews', {
      ...wanted,
      takeover: { interviewId: id },
    });
    // The old interview can't be ended any more, and its client learns what kind of device took it
    // over.
    expect(await app.send(`PUT /interviews/${id}/end`)).toMatchObject({
      status: 409,
      errorCode: 'INTERVIEW_TAKEN_OVER',
      data: { byDeviceClass: 'desktop' },
    });
    // Hardly any time has passed on the server, so the 61 seconds can only be those that the
    // client reported.
    expect(
      await app.ask(`PUT /interviews/${next.id}/end`, { nativeDurationSeconds: 61 }),
    ).toMatchObject({ status: 'COMPLETED', durationSeconds: 61 });
    // With the last interview completed, a plain request works again without a takeover.
    expect(await app.send('POST /interviews', wanted)).toMatchObject({ status: 200 });
  });
});

test('pages may read replies whatever headers they send, other sites may not', async () => {
  const preflight = async (origin: string) => {
    const reply = await fetch(`${server.url}/user/profile`, {
      method: 'OPTIONS',
      headers: { Origin: origin, 'Access-Control-Request-Headers': 'authorization,x-platform' },
    });
    // Gives null for a header that is absent, so two nulls mean that the origin was granted
    // nothing.
    const allowed = (what: string) => reply.headers.get(`access-control-allow-${what}`);
    return [allowed('origin'), allowed('headers')];
  };
  // Browsers send the word "null" as the origin of pages that have none, such as those opened from
  // a file.
  expect(await preflight('null')).toEqual(['null', 'authorization,x-platform']);
  expect(await preflight('http://127.0.0.1:5173')).toEqual([
    'http://127.0.0.1:5173',
    'authorization,x-platform',
  ]);
  expect(await preflight('https://example.com')).toEqual([null, null]);
});
