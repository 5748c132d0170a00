import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { json, raw } from '../../../../stand-ins/server/replies';
import { type RunningServer, startServer } from '../../../../stand-ins/server/server';
import { newCue } from '../../../../stand-ins/server/steering';
import { FakeCore } from '../testing/fake-core';
import { stopTime } from '../testing/stop-time';
import { type Api, createApi, introduce } from './api';

let server: RunningServer;
let api: Api;

beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.close());
beforeEach(() => {
  server.steer.reset();
  api = createApi(server.url);
});

test.each<[string, (steer: RunningServer['steer']) => void, seconds: number, isDone: boolean]>([
  ['that is done elsewhere succeeds', ({ next }) => next('*').refuse(404), 0, true],
  [
    'whose reply is lost is asked for again, and may be done by then',
    ({ next }) => {
      next('*').cut();
      next('*').refuse(404);
    },
    1,
    true,
  ],
  ['that the server refuses has failed', ({ next }) => next('*').refuse(409), 0, false],
  [
    'that a router says it can’t place has failed',
    ({ next }) => next('*').answer(raw('text/plain', '404 page not found', { status: 404 })),
    0,
    false,
  ],
  ['that can’t be sent has failed', ({ always }) => always('*').cut(), 8, false],
])('a deletion %s', async (_what, prepare, seconds, isDone) => {
  const pass = stopTime();
  prepare(server.steer);
  const outcome = api.deleteResume('r1').then(
    () => true,
    () => false,
  );
  for (let passed = 0; passed <= seconds; passed++) {
    await vi.waitFor(() => expect(server.log[passed]?.status).not.toBeUndefined());
    await new Promise((resolve) => setTimeout(resolve, 20));
    await pass(1000);
  }
  expect([await outcome, server.log.length]).toEqual([isDone, seconds + 1]);
});

describe('a request', () => {
  test.each<[string, (api: Api) => Promise<unknown>, string, body?: unknown]>([
    ['has its defaults', (api) => api.getInterviews(), 'GET /interviews?page=1&pageSize=20'],
    ['leaves out what is not given', (api) => api.listJobSchedules(), 'GET /job-schedules'],
    ['keeps an id in its place', (api) => api.getResume('../user?a'), 'GET /resumes/..%2Fuser%3Fa'],
    [
      'sends check digits only with a yes',
      (api) => api.confirmPair('i1', 'p1', false, '42'),
      'POST /interviews/i1/pair/confirm',
      { pairId: 'p1', allow: false },
    ],
  ])('%s', async (_what, ask, request, body) => {
    server.steer.next('*').answer(null);

    await ask(api);

    expect(server.log).toMatchObject([{ request, ...(body !== undefined && { body }) }]);
  });

  test('says which installation and release asks, as far as the core knows it for sure', async () => {
    const core = new FakeCore('win32');
    core.answer('app:config', () => ({ apiBase: server.url }) as never);
    core.answer('app:device-id', () => 'a1'.repeat(32));
    core.answer('app:version', () => 'unknown');
    const fresh = createApi('http://127.0.0.1:1/nowhere');

    await introduce(fresh);
    await fresh.getAuthProviders();

    expect(server.log[0]?.headers).toEqual({
      'x-device-fingerprint': 'a1'.repeat(32),
      'x-platform': 'win32',
    });
  });

  test('carries a picture as a form', async () => {
    server.steer.next('*').answer(null);

    await api.extractJobFromImage(new Blob(['png'], { type: 'image/png' }));

    expect(server.log[0]?.headers['content-type']).toMatch(/^multipart\/form-data; boundary=/);
    expect(server.log[0]?.body).toHaveProperty('image.bytes');
  });

  test.each<[string, (api: Api) => Promise<unknown>]>([
    ['a résumé of 4 MB', (api) => api.uploadResume('简历.pdf', 'x'.repeat(5_600_000))],
    ['a picture of 5 MB', (api) => api.extractJobFromImage(new Blob([new Uint8Array(5_242_880)]))],
  ])('with %s has the time that a slow line needs for it', async (_, send) => {
    const pass = stopTime();
    const reply = newCue();
    server.steer.next('*').until(reply).refuse(409, { message: '已读完' });
    const sent = expect(send(api)).rejects.toThrow('已读完');
    await pass(270_000);
    reply.give();
    await sent;
  });

  test('for speech gives the sound, and a refusal in words all the same', async () => {
    server.steer.next('*').refuse(409, { message: '这一题还没有语音' });

    await expect(api.getPracticeSpeech('s1', 't1', 1.2)).rejects.toThrow('这一题还没有语音');
  });

  test('that fails takes no password along into a log', async () => {
    const failure = await api.passwordLogin('19900001234', 'not-it').catch((error) => error);

    expect(failure).toMatchObject({ message: '手机号或密码错误', status: 400 });
    expect(JSON.stringify(failure)).not.toContain('not-it');
  });

  test('can be called off', async () => {
    server.steer.next('*').staySilent();
    const caller = new AbortController();

    const answer = api.send({ method: 'GET', path: '/resumes', signal: caller.signal });
    await vi.waitFor(() => expect(server.log).toHaveLength(1));
    caller.abort();

    await expect(answer).rejects.toMatchObject({ kind: 'aborted' });
  });
});

describe.each<[string, (api: Api) => Promise<unknown>, shape?: (list: unknown) => unknown]>([
  ['jobs', (api) => api.listJobTargets()],
  ['a job’s past statuses', (api) => api.getJobTarget('j1'), (events) => ({ events })],
  [
    'what a job asks for',
    (api) => api.matchJobTarget('j1', 'r1'),
    (missing) => ({ result: { missing } }),
  ],
  ['tailored lines', (api) => api.getTailoredResume('t1'), (lines) => ({ tailor: { lines } })],
  ['résumés', (api) => api.getResumes()],
  ['rounds to ask about', (api) => api.listPendingJobScheduleResults()],
  ['rounds', (api) => api.listJobSchedules(), (schedules) => ({ schedules })],
  ['overlaps', (api) => api.listJobSchedules(), (conflicts) => ({ conflicts })],
  ['a round’s preparations', (api) => api.getJobSchedule('r1'), (checklist) => ({ checklist })],
  [
    'a saved round’s overlaps',
    (api) => api.updateJobSchedule('r1', {}),
    (conflicts) => ({ conflicts }),
  ],
  ['interviews', (api) => api.getInterviews(), (data) => ({ data, total: 2 })],
  ['questions', (api) => api.getInterview('i1'), (qaRecords) => ({ qaRecords })],
  ['answers', (api) => api.getPracticeSession('p1'), (answered) => ({ answered })],
  ['turns', (api) => api.getPracticeReport('p1'), (turns) => ({ turns })],
  ['reviews', (api) => api.getPracticeReport('p1'), (turns) => ({ report: { turns } })],
])('a list of %s', (_what, ask, shape = (list) => list) => {
  const ROW = { id: 'a' };

  test.each([
    ['null', null],
    ['nothing', undefined],
  ])('is empty where the server writes %s for it', async (_word, list) => {
    server.steer.next('*').answer(json({ code: 0, data: shape(list) }));
    expect(await ask(api)).toMatchObject(shape([]) as object);
  });

  test('loses no more than a null that stands in it', async () => {
    server.steer.next('*').answer(shape([null, ROW]));
    expect(await ask(api)).toMatchObject(shape([ROW]) as object);
  });
});

test('a list is read the same whatever code comes with it', async () => {
  server.steer.next('*').answer(json({ code: 200, data: { schedules: [null], conflicts: null } }));
  expect(await api.listJobSchedules()).toEqual({ schedules: [], conflicts: [] });
});

test.each<[string, object, object]>([
  [
    'a record in place of a text',
    { summary: { 优点: '有条理', detail: ['有数据', 5] } },
    { summary: '优点：有条理\n有数据\n5' },
  ],
  [
    'a text in place of a list',
    { suggestions: '先说结论\n\n再举例', strengths: '讲得清楚' },
    { suggestions: ['先说结论', '再举例'], strengths: [{ comment: '讲得清楚' }] },
  ],
  [
    'one record in place of a list',
    { weaknesses: { comment: '太长', score: 40 } },
    { weaknesses: [{ comment: '太长', score: 40 }] },
  ],
  ['nothing', { summary: null, overallScore: null }, { summary: null, overallScore: null }],
])('a review keeps its words where a model has written %s', async (_what, written, report) => {
  server.steer.next('*').answer({ report: written });
  expect(await api.getInterview('i1')).toMatchObject({ report });
});

test('the next question of a practice is a text, also where a model has written a record', async () => {
  const turn = { id: 't2', question: { text: '说说首屏优化', hint: null } };
  server.steer.next('*').answer({ kind: 'TURN', turn });
  expect(await api.skipPracticeTurn('p1', 't1', 'key')).toEqual({
    kind: 'TURN',
    turn: { id: 't2', question: '说说首屏优化' },
  });
});

test('a job has an empty analysis where a model has written it as one text', async () => {
  server.steer.next('*').answer({ analyses: [{ result: '很匹配' }] });
  const result = { matched: [], unstated: [], missing: [] };
  expect(await api.getJobTarget('j1')).toMatchObject({ analyses: [{ result }] });
});

test('a saved question may lack its answer', async () => {
  server.steer.next('*').answer({ qaRecords: [{ id: 'a', aiAnswer: null }] });
  expect(await api.getInterview('i1')).toEqual({ qaRecords: [{ id: 'a', aiAnswer: '' }] });
});

test.each([
  ['a page of a hotel’s network', raw('text/html', '\n<html>'), 'foreign foreign foreign'],
  // A write that needs nothing of its reply may get nothing.
  ['an empty body', raw('application/json', ''), 'foreign foreign done'],
  ['an error', json({ code: 500, data: null }), 'foreign foreign done'],
  ['a text', json({ code: 0, data: '[]' }), 'unreadable done done'],
  ['no data', json({ code: 0, data: null }), 'done done done'],
])('a list, a changed round and a plain write that get %s', async (_what, reply, outcomes) => {
  server.steer.always('*').answer(reply);
  const asked = [api.listJobTargets(), api.updateJobSchedule('r1', {}), api.markFeedbackRead('f1')];
  const kinds = (await Promise.allSettled(asked)).map((one) =>
    one.status === 'fulfilled' ? 'done' : one.reason.kind,
  );
  expect(kinds.join(' ')).toBe(outcomes);
});
