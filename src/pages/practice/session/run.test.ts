import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { currentText, isHearing } from '#shared/practice/flow';
import type { PracticeAnswerRequest } from '#shared/practice/records';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { raw } from '../../../../stand-ins/server/replies';
import { LOGIN, SEED_ACCOUNT } from '../../../../stand-ins/server/seed';
import { newCue } from '../../../../stand-ins/server/steering';
import { api } from '../../frame/api/api';
import { followQuit } from '../../frame/before-quit';
import { keptAnswer, sendLastAnswers } from '../../frame/kept-answers';
import { useAuthStore } from '../../frame/session/auth-store';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { playBrowser } from '../../frame/testing/browser';
import { signInOn } from '../../frame/testing/on-the-server';
import { playServer } from '../../frame/testing/server';
import { bodiesSent, prepareRenewal } from '../testing/person';
import { PracticeCore } from '../testing/played-core';
import { createSession, FULL_ANSWER } from '../testing/sessions';
import { skipTurn, submitAnswer, typeDraft } from './answering';
import { pickMic } from './capture';
import { endAndGoOn } from './ending';
import { holdAnswer } from './hearing';
import { replayQuestion, skipReading } from './reading';
import { createRun, type Run, type RunState } from './run';
import { startRun } from './start';

const ANSWER = 'POST /practice/sessions/{id}/turns/{turn}/answer';
const SKIP = 'POST /practice/sessions/{id}/turns/{turn}/skip';
const SPEECH = 'GET /practice/sessions/{id}/turns/{turn}/speech';

const userId = SEED_ACCOUNT.profile.id;

const server = await playServer();
let core: PracticeCore;
beforeEach(() => {
  playBrowser();
  core = new PracticeCore();
});

const answers = () => bodiesSent<PracticeAnswerRequest>(server, ANSWER);
/** What the server has taken. */
const saved = () =>
  server.log
    .filter(({ request, status }) => request.endsWith('/answer') && status === 200)
    .map(({ body }) => (body as PracticeAnswerRequest).text);

async function practise({ voice = false, reaching = 'listening', again = '' } = {}) {
  signInOn(server);
  const sessionId = again || (await createSession({ voice }));
  const clock = new FakeClock(Date.now());
  const showReport = vi.fn();
  const run = createRun({ sessionId, userId, clock, stopwatchMs: () => clock.now(), showReport });
  const leave = startRun(run);
  onTestFinished(leave);
  const sending = vi.spyOn(api, 'submitPracticeAnswer');
  onTestFinished(() => sending.mockRestore());
  /** For an answer that is tried again and again: lets time pass only between the tries. */
  const inTime = (look: () => void) =>
    vi.waitFor(
      async () => {
        expect(sending.mock.settledResults).not.toContainEqual({ type: 'incomplete' });
        await clock.advance(1000);
        look();
      },
      { interval: 5 },
    );
  const until = (state: Partial<Record<keyof RunState, unknown>>) =>
    vi.waitFor(() => expect(run.get()).toMatchObject(state), { interval: 5 });
  await until({ flow: { phase: reaching } });
  /** Until the answer is on its way, and no longer. */
  const submit = (): Promise<void> =>
    new Promise((isOnItsWay) => {
      run.store.subscribe(({ flow }) => flow.phase === 'submitting' && isOnItsWay());
      submitAnswer(run);
    });
  return {
    run,
    clock,
    showReport,
    leave,
    until,
    inTime,
    submit,
    phase: () => run.get().flow.phase,
  };
}

test('a finished answer counts down and goes out once, unless the candidate goes on', async () => {
  const { run, clock, until, phase } = await practise();
  core.tell('practice:turn-ended');
  expect(phase()).toBe('listening');

  core.hearSentence('a', FULL_ANSWER);
  const goingOn = [
    () => core.tell('practice:speech-edge', { active: true, atMs: 0 }),
    () => core.hearSentence('b', ''),
  ];
  for (const goOn of goingOn) {
    core.tell('practice:turn-ended');
    core.hearSentence('a', FULL_ANSWER);
    await clock.advance(2900);
    expect(phase()).toBe('confirming');
    goOn();
    await clock.advance(100);
    expect(phase()).toBe('listening');
  }

  core.tell('practice:turn-ended');
  const counted = [];
  while (phase() === 'confirming') {
    counted.push(run.get().secondsLeft);
    await clock.advance(1000);
  }
  await until({ flow: { phase: 'listening', turn: { mainIndex: 2 } } });
  core.hearSentence('a', '上一题迟到的话');
  expect([counted, currentText(run.get().flow)]).toEqual([[3, 2, 1], '']);
  expect(answers()).toMatchObject([
    { text: FULL_ANSWER, inputMode: 'VOICE', durationMs: 9000, speechStats: { durationMs: 2000 } },
  ]);
  expect(core.asked('practice:listen').slice(-2)).toEqual([{ on: false }, { on: true }]);
});

test.for<[string, (run: Run, clock: FakeClock) => unknown, Partial<PracticeAnswerRequest>]>([
  ['我答完了', submitAnswer, { text: `${FULL_ANSWER}确认快了一半。`, inputMode: 'VOICE' }],
  [
    'the countdown',
    (_run, clock) => {
      core.tell('practice:turn-ended');
      return clock.advance(3000);
    },
    { text: `${FULL_ANSWER}确认快了一半。`, inputMode: 'VOICE' },
  ],
  [
    '改为打字',
    async (run) => {
      run.dispatch({ type: 'switchToTyping' });
      await vi.waitFor(() => expect(run.get().flow.phase).toBe('typing'));
      typeDraft(run, `${currentText(run.get().flow)}真的。`);
      submitAnswer(run);
    },
    { text: `${FULL_ANSWER}确认快了一半。真的。`, inputMode: 'TEXT' },
  ],
  [
    'a lost microphone',
    async (run) => {
      core.tell('practice:capture-error', { code: 'STT_UNAVAILABLE' });
      await vi.waitFor(() => expect(run.get().flow.phase).toBe('typing'));
      submitAnswer(run);
    },
    { text: `${FULL_ANSWER}确认快了一半。`, inputMode: 'TEXT' },
  ],
  [
    'the end',
    (run) => endAndGoOn(run),
    { text: `${FULL_ANSWER}确认快了一半。`, inputMode: 'VOICE' },
  ],
])('%s waits for the last words', async ([, deed, expected]) => {
  const { run, clock } = await practise();
  const tellAll = core.oweWords();
  core.hearSentence('a', FULL_ANSWER);
  core.hearPartial('b', '确认快了');
  const done = deed(run, clock);
  await clock.advance(5000);
  expect([answers(), isHearing(run.get().flow)]).toEqual([[], false]);

  core.hearSentence('b', '确认快了一半。');
  tellAll();
  await done;
  await vi.waitFor(() => expect(answers()).toMatchObject([expected]));
});

test('who quits or puts the window away has a second for the last words, whatever was waited for', async () => {
  const { run, showReport } = await practise();
  core.oweWords();
  core.hearPartial('a', '说到一半');
  submitAnswer(run);
  core.tell('practice:put-away');
  await vi.waitFor(() => expect(showReport).toHaveBeenCalled());
  expect(answers()).toMatchObject([{ text: '说到一半' }]);
});

test('what is due of a question that was skipped is given up before the next is answered', async () => {
  const { run, until } = await practise();
  core.hearPartial('a', '这题我不');
  core.answer('practice:finish-words', ({ withinMs }) => {
    if (withinMs === 0) core.hearSentence('b', '这题我不会。');
    return { ok: true as const };
  });
  skipTurn(run);
  await until({ flow: { turn: { mainIndex: 2 } } });
  expect(currentText(run.get().flow)).toBe('');
});

test('a typed answer is finished by voice, also without another word', async () => {
  const { run } = await practise();
  run.dispatch({ type: 'switchToTyping' });
  typeDraft(run, FULL_ANSWER);
  await vi.waitFor(() => expect(run.get().flow.phase).toBe('typing'));
  run.dispatch({ type: 'switchToVoice' });
  submitAnswer(run);
  await vi.waitFor(() =>
    expect(answers()).toMatchObject([{ text: FULL_ANSWER, inputMode: 'TEXT' }]),
  );
});

test('who is asked for more answers by saying more, and not by falling silent', async () => {
  const { run, clock, until, phase } = await practise();
  core.hearSentence('a', '我做了五年前端。');
  submitAnswer(run);
  await until({ shortPrompt: true, flow: { phase: 'listening' } });
  core.hearSentence('b', '嗯，我想想。');
  core.tell('practice:turn-ended');
  await clock.advance(10_000);
  expect([run.get().shortPrompt, phase(), answers()]).toEqual([true, 'listening', []]);

  core.hearSentence('c', FULL_ANSWER);
  core.tell('practice:turn-ended');
  expect([run.get().shortPrompt, phase()]).toEqual([false, 'confirming']);
});

test('who speaks on after a failed submission has all of it saved at the end, under the same key', async () => {
  const { run, until, showReport } = await practise();
  server.steer.next(ANSWER).refuse(500);
  core.hearSentence('a', FULL_ANSWER);
  core.hearPartial('b', '还有');
  submitAnswer(run);
  core.hearSentence('b', '还有一点。');
  await until({ flow: { phase: 'listening', error: { action: 'retry' } } });
  core.hearPartial('c', '再补一句');
  await endAndGoOn(run);

  const [failed, saved] = answers();
  expect(saved).toMatchObject({
    requestKey: failed?.requestKey,
    text: `${FULL_ANSWER}还有一点。再补一句`,
  });
  expect([core.asked('practice:end').length, showReport.mock.calls]).toEqual([
    1,
    [[{ replace: false }]],
  ]);
});

test('the reply to an answer counts though the token was renewed on its way', async () => {
  const { run, until } = await practise();
  core.hearSentence('a', FULL_ANSWER);
  const renewToken = await prepareRenewal();
  submitAnswer(run);
  renewToken();
  await until({ flow: { phase: 'listening', turn: { mainIndex: 2 } } });
});

test('an end waits for the answer on its way, and goes to the server when the core can’t be asked', async () => {
  const { run, clock, submit } = await practise();
  core.answer('practice:end', () => Promise.reject(new Error('gone')));
  core.hearSentence('a', FULL_ANSWER);
  await clock.advance(61_000);
  await submit();
  await Promise.all([endAndGoOn(run), endAndGoOn(run)]);

  expect(answers()).toHaveLength(1);
  const ends = bodiesSent<{ nativeDurationSeconds: number }>(
    server,
    'PUT /practice/sessions/{id}/end',
  );
  expect(ends.map(({ nativeDurationSeconds }) => nativeDurationSeconds >= 61)).toEqual([true]);
  expect(localStorage.getItem(`qv.practice.firstDone.${run.userId}`)).toBe('1');
});

test.for([
  ['the window is closed to the tray', () => core.tell('practice:put-away')],
  [
    'the application quits',
    () => {
      core.tell('quit:finish');
      return vi.waitFor(() => expect(core.heard).toContainEqual(['quit:finished']));
    },
  ],
  ['time is up', () => core.tell('practice:expired', { reason: 'expired' })],
  ['nobody has done anything', (clock: FakeClock) => clock.advance(30 * 60_000)],
] as const)(
  'when %s, the answer in hand is saved before the end, also by a network that is back a moment later',
  async ([, end]) => {
    onTestFinished(followQuit());
    const { clock, inTime } = await practise();
    const savedAtEnd: unknown[] = [];
    core.answer('practice:end', () => {
      savedAtEnd.push(...saved());
      return { durable: true, ended: true };
    });
    for (let tries = 0; tries < 12; tries++) server.steer.next(ANSWER).cut();
    core.hearPartial('a', '说到一半');
    const ending = end(clock);
    await inTime(() => expect(core.asked('practice:end')).toHaveLength(1));
    expect(savedAtEnd).toEqual(['说到一半']);
    await ending;
  },
);

test('an answer that nobody can be asked about and nothing takes holds up the end, and goes out later', async () => {
  const { run, until, inTime, showReport } = await practise();
  server.steer.always(ANSWER).refuse(503);
  core.hearPartial('a', '说到一半');
  void endAndGoOn(run);
  await until({ unsaved: expect.anything() });
  run.get().unsaved?.decide('again');
  core.tell('practice:put-away');
  await inTime(() => expect(showReport).toHaveBeenCalled());
  expect([saved(), core.asked('practice:end')]).toMatchObject([[], [{ isHeldUp: true }]]);
  // A server may need longer than a line that wasn't there yet.
  const [, , first, ...more] = vi.mocked(api.submitPracticeAnswer).mock.calls;
  expect([first?.[3], more.map((call) => call[3])]).toEqual([5000, more.map(() => undefined)]);

  server.steer.always(ANSWER).work();
  await sendLastAnswers(userId);
  await sendLastAnswers(userId);
  expect(saved()).toEqual(['说到一半']);
});

test('an answer that waits for the line, and its end, stay their candidate’s, whoever signs in meanwhile', async () => {
  const { run, inTime } = await practise();
  const { token } = useAuthStore.getState();
  server.steer.always(ANSWER).refuse(503);
  core.hearPartial('a', '说到一半');
  core.tell('practice:expired', { reason: 'expired' });
  await vi.waitFor(() => expect(answers()).toHaveLength(1));
  signInOn(server, '19900005678');
  server.steer.always(ANSWER).work();
  await inTime(() => expect(run.get().outcome).toEqual({ kind: 'time-up', saved: false }));
  expect(keptAnswer(userId, run.sessionId)).toMatchObject({ request: { text: '说到一半' } });
  expect(core.asked('practice:end')).toMatchObject([{ token, isHeldUp: true }]);
});

test('an answer that is saved only after a logout doesn’t end the practice that its candidate has come back to', async () => {
  const { run, inTime, submit } = await practise();
  const late = newCue();
  server.steer.next(ANSWER).until(late).work();
  core.hearSentence('a', FULL_ANSWER);
  await submit();
  const ending = endAndGoOn(run);
  useAuthStore.getState().logout();
  signInOn(server);
  late.give();
  await inTime(() => expect(saved()).toEqual([FULL_ANSWER]));
  await ending;
  expect(core.asked('practice:end')).toEqual([]);
});

test.for<[string, (run: Run) => unknown]>([
  ['a request finds out', submitAnswer],
  ['the core finds out', () => core.tell('practice:expired', { reason: 'unauthorized' })],
])(
  'an answer begun before somebody signed in elsewhere is gone on with, though %s',
  async ([, findOut]) => {
    const { run, leave } = await practise();
    core.hearSentence('a', FULL_ANSWER);
    const { requestKey } = run.get().flow;
    server.steer.signInElsewhere(LOGIN.phone);
    findOut(run);
    await vi.waitFor(() => expect(useAuthStore.getState().isLoggedIn).toBe(false));
    leave();

    const { run: next, until } = await practise({ again: run.sessionId });
    expect(currentText(next.get().flow)).toBe(FULL_ANSWER);
    core.hearSentence('a', '再补一句。');
    submitAnswer(next);
    await until({ flow: { turn: { mainIndex: 2 } } });
    expect(saved()).toEqual([`${FULL_ANSWER}再补一句。`]);
    expect(answers().at(-1)?.requestKey).toBe(requestKey);
    expect(core.asked('practice:end')).toEqual([]);
  },
);

test('a practice that is ended just as somebody signs in elsewhere doesn’t go on after the next login', async () => {
  const { run } = await practise();
  const { token } = useAuthStore.getState();
  core.hearSentence('a', FULL_ANSWER);
  server.steer.signInElsewhere(LOGIN.phone);
  await endAndGoOn(run);
  expect(useAuthStore.getState().isLoggedIn).toBe(false);
  expect(core.asked('practice:end')).toMatchObject([{ sessionId: run.sessionId, token }]);
});

test('a practice that begins in the tray ends without asking for the microphone', async () => {
  core.answer('practice:attach', () => {
    core.tell('practice:put-away');
    return { ok: true } as const;
  });
  const { showReport } = await practise({ reaching: 'ended' });
  await vi.waitFor(() => expect(showReport).toHaveBeenCalled());
  expect([core.asked('practice:start-capture'), core.asked('practice:end').length]).toEqual([
    [],
    1,
  ]);
});

test('what is typed for want of a microphone is saved by an end during the reading', async () => {
  core.answer('practice:start-capture', () => ({ ok: false, reason: 'MIC_UNAVAILABLE' }) as const);
  server.steer.always(SPEECH).staySilent();
  const { run, phase } = await practise({ voice: true, reaching: 'speaking' });
  skipReading(run);
  typeDraft(run, '写了一半');
  replayQuestion(run);
  expect(phase()).toBe('speaking');
  await endAndGoOn(run);
  expect(answers()).toMatchObject([{ text: '写了一半', inputMode: 'TEXT' }]);
});

test('recognition that breaks off while an answer is on its way doesn’t hand the answer back', async () => {
  const { run, phase, submit } = await practise();
  core.hearSentence('a', FULL_ANSWER);
  await submit();
  core.tell('practice:capture-error', { code: 'STT_UNAVAILABLE' });
  // Words that were added now would be wiped by the reply.
  expect(phase()).toBe('submitting');
  await run.submission;
  expect(run.get().flow).toMatchObject({ phase: 'typing', turn: { mainIndex: 2 } });
  expect(currentText(run.get().flow)).toBe('');
});

test('a skip is repeated under its key, and the last one leads to the report', async () => {
  const { run, showReport } = await practise();
  server.steer.next(SKIP).refuse(500);
  for (let presses = 0; presses < 4; presses++) {
    skipTurn(run);
    await run.submission;
  }
  await vi.waitFor(() => expect(showReport.mock.calls).toEqual([[{ replace: true }]]));
  const keys = bodiesSent<{ requestKey: string }>(server, SKIP).map(({ requestKey }) => requestKey);
  expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 2, 3]);
});

test.for([
  [{ reason: 'expired' }, { kind: 'time-up', saved: true }, ['写了一半'], 1],
  [{ reason: 'gone' }, { kind: 'error', error: { code: 'PRACTICE_NOT_FOUND' } }, [], 1],
  [
    { reason: 'taken-over', byDeviceClass: 'mobile' },
    { kind: 'taken-over', byDeviceClass: 'mobile' },
    [],
    1,
  ],
  [{ reason: 'unauthorized' }, undefined, [], 0],
] as const)('when the core says %j', async ([event, outcome, saved, ends]) => {
  const { run, until, showReport } = await practise();
  run.dispatch({ type: 'switchToTyping' });
  typeDraft(run, ' 写了一半 ');
  server.areas.liveInterviews.endAll();
  core.tell('practice:expired', event);
  await until({ flow: { phase: 'ended' }, ...(outcome && { outcome }) });
  expect(answers().map(({ text }) => text)).toEqual(saved);
  expect([core.asked('practice:end').length, showReport.mock.calls]).toEqual([ends, []]);
});

test.for([
  ['saved', true],
  ['lost', false],
] as const)(
  'who does nothing is reminded after a quarter of an hour, and ended after another with the answer %s',
  async ([fate, answered]) => {
    const { run, clock, inTime } = await practise();
    if (fate === 'lost') server.steer.always(ANSWER).refuse(503);
    await clock.advance(14 * 60_000);
    core.hearSentence('a', '说了一句');
    await clock.advance(15 * 60_000 - 5000);
    expect(run.get().idleReminder).toBe(false);
    await clock.advance(5000);
    expect(run.get().idleReminder).toBe(true);
    await clock.advance(15 * 60_000);
    const outcome = { kind: 'idle-ended', answered };
    await inTime(() => expect(run.get()).toMatchObject({ idleReminder: false, outcome }));
    expect(saved()).toEqual(answered ? ['说了一句'] : []);
  },
);

test('a skip whose reply is lost leads on', async () => {
  const { run, inTime } = await practise();
  server.steer.next(SKIP).dropReply();
  skipTurn(run);
  await inTime(() => expect(run.get().flow.turn?.mainIndex).toBe(2));
});

test.for([
  ['takes', 200],
  ['refuses', 500],
] as const)(
  'an end waits for a skip, which the server %s, and saves nothing of the question',
  async ([, status]) => {
    const { run, showReport } = await practise();
    const cue = newCue();
    const skipping = server.steer.next(SKIP).until(cue);
    if (status === 200) skipping.work();
    else skipping.refuse(status);
    core.hearSentence('a', FULL_ANSWER);
    skipTurn(run);
    const ended = endAndGoOn(run);
    core.hearSentence('b', '这题我不会。');
    expect(core.asked('practice:end')).toEqual([]);
    cue.give();
    await ended;
    expect([answers(), showReport.mock.calls.length]).toEqual([[], 1]);
  },
);

test('a practice that couldn’t be opened goes on after a quit', async () => {
  onTestFinished(followQuit());
  server.steer.always('GET /practice/sessions/{id}').refuse(503);
  const { until } = await practise({ reaching: 'loading' });
  await until({ outcome: { kind: 'error' } });
  core.tell('quit:finish');
  await vi.waitFor(() => expect(core.heard).toContainEqual(['quit:finished']));
  expect(core.asked('practice:end')).toEqual([]);
});

test('nothing is sent while a question of ours stands', async () => {
  const { run, clock, phase } = await practise();
  core.hearSentence('a', FULL_ANSWER);
  core.tell('practice:turn-ended');
  const answered = holdAnswer(run);
  core.tell('practice:turn-ended');
  await clock.advance(10_000);
  expect([phase(), answers()]).toEqual(['listening', []]);
  answered();
  expect(core.asked('practice:reset-turn').at(-1)).toEqual({ said: FULL_ANSWER });
  core.tell('practice:turn-ended');
  expect(phase()).toBe('confirming');
});

test('after two readings that fail, questions are only shown', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  server.steer.next(SPEECH).answer(raw('audio/mpeg', ''));
  server.steer.next(SPEECH).refuse(503);
  const { run, until, phase } = await practise({ voice: true });
  expect(run.get().flow.ttsNotice).toBe('failed');
  replayQuestion(run);
  await until({ flow: { ttsNotice: 'disabled' } });
  skipTurn(run);
  await run.submission;
  expect(phase()).toBe('listening');
  expect(warn.mock.calls.flat()).toEqual([
    '[practice] speech playback failed: empty',
    '[practice] speech playback failed: http 503',
  ]);
});

test.for([
  ['opens', ['headset'], { uid: 'headset', fellBack: false, phase: 'listening' }],
  ['doesn’t open', [''], { uid: null, fellBack: true, phase: 'listening' }],
  ['is as dead as the default', [], { uid: null, fellBack: false, phase: 'typing' }],
] as const)('a silent microphone is changed for one that %s', async ([, working, expected]) => {
  const { run, clock, until, phase } = await practise();
  core.answer('audio:switch-device', ({ deviceUid }) => ({
    ok: working.some((uid) => uid === deviceUid),
  }));
  core.tell('practice:mic-level', { level: 0.099 });
  await clock.advance(8000);
  expect(run.get().silenceHint).toBe(false);
  await clock.advance(250);
  expect(run.get().silenceHint).toBe(true);

  const fellBack = await pickMic(run, { uid: 'headset', name: '耳机', isDefault: false });
  await until({ flow: { phase: expected.phase } });
  const uid = usePreferencesStore.getState().audio.inputDeviceUid;
  expect([{ uid, fellBack, phase: phase() }, run.get().silenceHint]).toEqual([expected, false]);
});

test('a page that goes away ends its practice, one that is mounted again at once doesn’t', async () => {
  const { run, clock, leave } = await practise();
  leave();
  const leaveForGood = startRun(run);
  await clock.advance(0);
  expect(core.asked('practice:end')).toEqual([]);
  leaveForGood();
  await clock.advance(0);
  expect([core.asked('practice:end').length, clock.waiting]).toEqual([1, 0]);
  expect(await api.getPracticeSession(run.sessionId)).toMatchObject({ answered: [] });
});
