import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import type { InterviewCreateRequest, InterviewRecord } from '#shared/api/interview';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { NOTES_BASE } from '../../../../stand-ins/server/areas/knowledge/seed';
import { SEED_RESUMES } from '../../../../stand-ins/server/areas/resumes-seed';
import { LOGIN } from '../../../../stand-ins/server/seed';
import { type RunningServer, startServer } from '../../../../stand-ins/server/server';
import { type Api, createApi } from '../../frame/api/api';
import { FakeCore } from '../../frame/testing/fake-core';
import { createInterviewLaunchTransport } from './launch-transport';

const FORM: InterviewCreateRequest = {
  resumeId: SEED_RESUMES[0]?.id ?? '',
  position: '高级前端工程师',
  positionCategory: 'tech',
  round: '二面',
  answerDepth: 'senior',
  answerTone: 'conversational',
};
const FORM_WITH_KNOWLEDGE: InterviewCreateRequest = {
  ...FORM,
  knowledgeSelection: { protocolVersion: 1, baseIds: [NOTES_BASE] },
};

let server: RunningServer;
let api: Api;
let core: FakeCore;
let clock: FakeClock;
/** Who is signed in; a test may sign them out. */
let token: string | null;

beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.close());

beforeEach(async () => {
  server.steer.reset();
  localStorage.clear();
  clock = new FakeClock();
  core = new FakeCore();
  core.answer('interview:launch-state', () => ({
    active: false,
    starting: false,
    interviewId: null,
    practiceActive: false,
  }));
  core.answer('interview:block-launch', () => true);
  api = createApi(server.url);
  const login = await api.passwordLogin(LOGIN.phone, LOGIN.password);
  token = login.token;
  api.connectSession({
    tokenGetter: () => token,
    ownerGetter: () => token && login.user.id,
    refreshHandler: async () => ({ kind: 'refused' }),
    onUnauthorized: () => {},
  });
});

const launch = () => createInterviewLaunchTransport(api, clock);

/** What the server was asked after the login, ids left out. */
const asked = (): string[] =>
  server.log
    .slice(1)
    .map(({ request, status }) => `${request.replace(/[0-9a-f-]{36}/g, '…')} ${status ?? 'lost'}`);

test('an interview is created with one request and leaves nothing to remember', async () => {
  const interview = await launch().create(FORM);

  expect(interview).toMatchObject({ status: 'IN_PROGRESS', position: '高级前端工程师' });
  expect(asked()).toEqual(['POST /interviews 200']);
  expect(localStorage).toHaveLength(0);
});

test('one whose reply was lost is found by its key and ended before the next', async () => {
  server.steer.next('POST /interviews').dropReply();
  await expect(launch().create(FORM_WITH_KNOWLEDGE)).rejects.toThrow('INTERVIEW_CREATE_PENDING');

  const next = launch();
  const interview = await next.create(FORM_WITH_KNOWLEDGE);

  expect(asked()).toEqual([
    'POST /interviews lost',
    'POST /interviews/creation-requests/…/close 200',
    'PUT /interviews/…/end 200',
    'POST /interviews 200',
  ]);
  expect(await next.creation.start(interview, async () => true)).toBe(true);
  expect(localStorage).toHaveLength(0);
});

test('without a key nobody knows what came of it, and people are told to look', async () => {
  server.steer.next('POST /interviews').dropReply();

  await expect(launch().create(FORM)).rejects.toThrow('面试创建未确认，请先检查面试记录后再重试');
});

test('a session on another device comes with the refusal, and can be taken over', async () => {
  const elsewhere = await launch().create(FORM);

  const refused = launch().create(FORM);

  await expect(refused).rejects.toMatchObject({
    message: 'INTERVIEW_CREATE_REJECTED',
    status: 409,
    errorCode: 'INTERVIEW_ACTIVE_ELSEWHERE',
    takeoverInterviewId: elsewhere.id,
    conflict: { mode: 'LIVE', startedAt: elsewhere.startedAt },
  });
  const takeover = { interviewId: elsewhere.id };
  expect(await launch().create({ ...FORM, takeover })).toMatchObject({ status: 'IN_PROGRESS' });
});

test('an end that got lost is sent again by the next launch, past one that is over', async () => {
  const first = launch();
  const takenOver = await first.create(FORM);
  const takeover = { interviewId: takenOver.id };
  const running: InterviewRecord = await first.create({ ...FORM, takeover });
  server.steer.always('PUT /interviews/{id}/end').cut();
  await expect(first.end(takenOver.id)).rejects.toThrow();
  await expect(first.end(running.id)).rejects.toThrow();
  server.steer.always('PUT /interviews/{id}/end').work();

  await launch().create(FORM);

  expect(asked().slice(-3)).toEqual([
    'PUT /interviews/…/end 409',
    'PUT /interviews/…/end 200',
    'POST /interviews 200',
  ]);
  expect(localStorage).toHaveLength(0);
});

test('an interview that still runs in the core keeps the next one from being created', async () => {
  server.steer.next('POST /interviews').dropReply();
  await launch()
    .create(FORM_WITH_KNOWLEDGE)
    .catch(() => {});
  core.answer('interview:block-launch', () => false);

  await expect(launch().create(FORM)).rejects.toThrow('INTERVIEW_PREVIOUS_ACTIVE');
});

test('a launch doesn’t wait for a core that says nothing', async () => {
  const { creation, create } = launch();
  const interview = await create(FORM_WITH_KNOWLEDGE);
  core.answer('interview:launch-state', () => new Promise(() => {}));

  const started = creation.start(interview, async () => false);
  const refusal = expect(started).rejects.toThrow('INTERVIEW_START_UNKNOWN');
  await vi.waitFor(() => expect(clock.waiting).toBe(1));
  await clock.advance(5_000);

  await refusal;
});

test('whoever signs out in between creates nothing', async () => {
  const started = launch();
  token = null;

  await expect(started.create(FORM)).rejects.toThrow('INTERVIEW_SCOPE_CHANGED');
  expect(launch).toThrow('INTERVIEW_SCOPE_CHANGED');
  expect(asked()).toEqual([]);
});
