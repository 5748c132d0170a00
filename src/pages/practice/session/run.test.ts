/*
 * Drives whole practice runs against a played server and a played core, on a fake clock that the
 * tests advance by hand. practise() signs in, opens a session, starts the run and waits for a
 * phase. A test then speaks through the core, types, skips or ends, and compares three things: the
 * bodies that reached the server, what the core was asked, and what the core was handed at the
 * end. Replies are held back or refused beforehand where a test is about what happens on their
 * way.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { currentText, isHearing } from '#shared/practice/flow';
import type { PracticeAnswerRequest } from '#shared/practice/records';
import { sleep } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { raw } from '../../../../stand-ins/server/replies';
import { LOGIN, SEED_ACCOUNT } from '../../../../stand-ins/server/seed';
import { newCue } from '../../../../stand-ins/server/steering';
import { api } from '../../frame/api/api';
import { followQuit } from '../../frame/before-quit';
import { useAuthStore } from '../../frame/session/auth-store';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { playBrowser } from '../../frame/testing/browser';
import { signInOn } from '../../frame/testing/on-the-server';
import { playServer } from '../../frame/testing/server';
import { stopTime } from '../../frame/testing/stop-time';
import { bodiesSent, prepareRenewal } from '../testing/person';
import { PracticeCore } from '../testing/played-core';
import { createSession, FULL_ANSWER } from '../testing/sessions';
import { skipTurn, submitAnswer, typeDraft } from './answering';
import { pickMic } from './capture';
import { endAndGoOn } from './ending';
import { addMore, holdAnswer, resumeAnswer } from './hearing';
import { replayQuestion, skipReading } from './reading';
import { createRun, type Run, type RunState } from './run';
import { startRun } from './start';

const ANSWER = 'POST /practice/sessions/{id}/turns/{turn}/answer';
const SKIP = 'POST /practice/sessions/{id}/turns/{turn}/skip';
const SPEECH = 'GET /practice/sessions/{id}/turns/{turn}/speech';

const userId = SEED_ACCOUNT.profile.id;

/** Whoever gives no more than this is asked for more. */
const ALMOST_ENOUGH = '我做了五年前端，最近两年负责首屏的性能，也带过三个新人，写过发布的规范。';

/**
 * Started once for all tests, while the browser and the core are made anew before each one. What a
 * test tells its core to answer is therefore gone in the next.
 */
const server = await playServer();
let core: PracticeCore;
beforeEach(() => {
  playBrowser();
  core = new PracticeCore();
});

/**
 * Counts what was sent, also what was refused: a failed try and its repeat make two entries here,
 * but only one in saved().
 */
const answers = () => bodiesSent<PracticeAnswerRequest>(server, ANSWER);
/** What the server has taken. */
const saved = () =>
  server.log
    .filter(({ request, status }) => request.endsWith('/answer') && status === 200)
    .map(({ body }) => (body as PracticeAnswerRequest).text);

/**
 * Comes back only once the flow has reached the phase in `reaching`. An id in `again` opens a
 * session that exists, which is how a test returns to a practice; otherwise a new one is created.
 */
async function practise({ voice = false, reaching = 'listening', again = '' } = {}) {
  signInOn(server);
  const sessionId = again || (await createSession({ voice }));
  const clock = new FakeClock(Date.now());
  const showReport = vi.fn();
  // The stopwatch reads the same fake clock, so the duration of an answer comes out exact to the
  // millisecond.
  const run = createRun({ sessionId, userId, clock, stopwatchMs: () => clock.now(), showReport });
  const leave = startRun(run);
  // This runs also after a test that has left by itself, so leaving twice must do no harm.
  onTestFinished(leave);
  // The calls still go through. The spy is there for its settled results, from which inTime learns
  // whether a try is under way.
  const sending = vi.spyOn(api, 'submitPracticeAnswer');
  onTestFinished(() => sending.mockRestore());
  /** For an answer that is tried again and again: lets time pass only between the tries. */
  const inTime = (look: () => void) =>
    vi.waitFor(
      async () => {
        // A try that hasn't settled fails here, and waitFor comes round again with the clock
        // unmoved. Another second passes only when no request is open.
        expect(sending.mock.settledResults).not.toContainEqual({ type: 'incomplete' });
        await clock.advance(1000);
        look();
      },
      { interval: 5 },
    );
  // Waits in real time and leaves the fake clock alone. It suits what comes with a reply; what
  // comes after a delay needs an advance first.
  const until = (state: Partial<Record<keyof RunState, unknown>>) =>
    vi.waitFor(() => expect(run.get()).toMatchObject(state), { interval: 5 });
  await until({ flow: { phase: reaching } });
  /** Until the answer is on its way, and no longer. */
  const submit = (): Promise<void> =>
    new Promise((isOnItsWay) => {
      // Subscribed before submitting, since the phase may change while submitAnswer is still
      // running, and that change would be missed.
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
  // Nothing has been said so far, so endTurn only resets the turn and no countdown begins.
  core.tell('practice:turn-ended');
  expect(phase()).toBe('listening');

  core.hearSentence('a', FULL_ANSWER);
  // Each way of going on stands beside the words that the new turn has to start from. A sound and
  // a new segment keep what was said, so the next pause can end the answer; a bare resumeAnswer
  // keeps nothing.
  const goingOn: [() => void, said: string][] = [
    [() => core.tell('practice:speech-edge', { active: true, atMs: 0 }), FULL_ANSWER],
    [() => core.hearSentence('b', ''), FULL_ANSWER],
    [() => resumeAnswer(run), ''],
  ];
  for (const [goOn, said] of goingOn) {
    core.tell('practice:turn-ended');
    // The same segment comes again during the countdown. Its key is known by now, so hear()
    // doesn't take it for going on.
    core.hearSentence('a', FULL_ANSWER);
    // Who goes on at the very end of the three seconds is known to speak 350 ms later.
    await clock.advance(3350);
    expect(phase()).toBe('confirming');
    goOn();
    await clock.advance(50);
    // Resuming has to do both: take the flow back to listening, and tell the core at once which
    // words the new turn begins with.
    expect([phase(), core.asked('practice:reset-turn').at(-1)]).toEqual(['listening', { said }]);
  }
  // Three countdowns have begun and been called off, and the microphone was turned on just once,
  // at the start. Turning it off for a countdown would lose the words of whoever goes on.
  expect(core.asked('practice:listen')).toEqual([{ on: true }]);

  core.tell('practice:turn-ended');
  const counted = [];
  // The looks come at 0, 1000, 2000 and 3000 ms and find 3, 2, 1 and 1. The answer is thus still
  // there after the third second and leaves within the fourth.
  while (phase() === 'confirming') {
    counted.push(run.get().secondsLeft);
    await clock.advance(1000);
  }
  await until({ flow: { phase: 'listening', turn: { mainIndex: 2 } } });
  // A late sentence of the first question has a key from that question, and mustn't open the
  // answer to the second.
  core.hearSentence('a', '上一题迟到的话');
  expect([counted, currentText(run.get().flow)]).toEqual([[3, 2, 1, 1], '']);
  // Three rounds of 3350 and 50 ms make 10,200 ms. The last countdown adds 3400 before it submits,
  // which gives 13,600. The array also has just one entry, so the answer went out once.
  expect(answers()).toMatchObject([
    {
      text: FULL_ANSWER,
      inputMode: 'VOICE',
      durationMs: 13_600,
      speechStats: { durationMs: 2000 },
    },
  ]);
  expect(core.asked('practice:listen').slice(-2)).toEqual([{ on: false }, { on: true }]);
});

// Each deed closes the answer while segment b is only a partial. The finished b has to be in the
// text whichever way is taken. The mode is TEXT where the flow has gone over to typing before the
// answer is sent, and VOICE elsewhere.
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
  // Five seconds on, the words are still due. The deed may have sent nothing yet, and the flow
  // mustn't count as hearing any more.
  expect([answers(), isHearing(run.get().flow)]).toEqual([[], false]);

  core.hearSentence('b', '确认快了一半。');
  // Released after the sentence, since the end of the wait is what sends the answer: the other way
  // round b could be missing from it.
  tellAll();
  await done;
  await vi.waitFor(() => expect(answers()).toMatchObject([expected]));
});

test('a finished answer waits for words that take 16 s, and who wants to type for 10 s at most', async () => {
  const { run, clock, phase } = await practise();
  core.answer('practice:finish-words', async ({ withinMs }) => {
    // Finishing grants 20,000 ms, so this sleeps 16,000 and b is heard. Switching to typing grants
    // 10,000, so this sleeps all of them and comes back without b.
    await sleep(clock, Math.min(withinMs, 16_000));
    if (withinMs > 16_000) core.hearSentence('b', '确认快了一半。');
    return { ok: true as const };
  });
  core.hearSentence('a', FULL_ANSWER);
  run.dispatch({ type: 'switchToTyping' });
  await clock.advance(10_000);
  expect(phase()).toBe('typing');

  run.dispatch({ type: 'switchToVoice' });
  // The text expected below includes b, which the core gives only for a wait of more than 16 s. So
  // this also shows that submitting asks for the longer one.
  submitAnswer(run);
  await clock.advance(16_000);
  await vi.waitFor(() =>
    expect(answers()).toMatchObject([{ text: `${FULL_ANSWER}确认快了一半。` }]),
  );
});

test.for(['practice:put-away', 'quit:finish'] as const)(
  'who quits or puts the window away has a second for the last words, whatever was waited for: %s',
  async (leaving) => {
    onTestFinished(followQuit());
    const { run, clock } = await practise();
    const pass = stopTime();
    core.answer('practice:finish-words', async ({ withinMs }) => {
      await sleep(clock, withinMs);
      core.hearSentence('a', '说到一半就走。');
      return { ok: true as const };
    });
    core.hearPartial('a', '说到一半');
    submitAnswer(run);
    core.tell(leaving);
    // This moves the time held by stopTime, not the run's clock. The core is still sleeping on the
    // latter, so the last words aren't in and no quit may be reported as finished.
    await pass(1000);
    expect(core.heard).not.toContainEqual(['quit:finished']);
    // The core sleeps for as long as it is granted. One second is enough only if leaving has asked
    // again with a shorter wait than the 20,000 ms of the submission.
    await clock.advance(1000);
    await vi.waitFor(() => expect(core.endedWith).toEqual(['说到一半就走。']));
  },
);

test('what is due of a question that was skipped is given up before the next is answered', async () => {
  const { run, until } = await practise();
  core.hearPartial('a', '这题我不');
  core.answer('practice:finish-words', ({ withinMs }) => {
    // The core gives b only to who asks with 0 ms. It has to come out while the skipped question
    // still stands, or it would become the first words of the second answer.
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
  // The switch first waits for last words, so the typing phase may come a little after the draft
  // is written.
  await vi.waitFor(() => expect(run.get().flow.phase).toBe('typing'));
  run.dispatch({ type: 'switchToVoice' });
  // No segment was heard, so the answer stays a typed one although the flow is back with the
  // microphone.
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
  // With the prompt standing, endTurn resets the turn instead of starting a countdown, so ten
  // seconds of thinking send nothing.
  core.tell('practice:turn-ended');
  await clock.advance(10_000);
  expect([run.get().shortPrompt, phase(), answers()]).toEqual([true, 'listening', []]);

  // endTurn starts the countdown only when shortPrompt is off. The long sentence must therefore
  // have cleared it already, before the turn ends.
  core.hearSentence('c', FULL_ANSWER);
  core.tell('practice:turn-ended');
  expect([run.get().shortPrompt, phase()]).toEqual([false, 'confirming']);
});

test.for([
  [
    'says one more sentence is done',
    '主要做结算页。',
    [{ text: '我做了五年前端。主要做结算页。' }],
  ],
  [
    'has no more to say is done',
    '没有了，就这些。',
    [{ text: '我做了五年前端。没有了，就这些。' }],
  ],
  ['thinks has all the time they need', '不好意思，稍等，让我想一下。', []],
  ['promises more, too', '好的，我再补充两点。', []],
] as const)('who is asked for more and %s', async ([, more, expected]) => {
  const { run, clock } = await practise();
  // From here on the test tells no turn end itself: the played core follows the clock and finds
  // the pauses after what is said.
  const say = core.watchTurns(clock);
  await clock.advance(1000);
  await say('我做了五年前端。');
  await clock.advance(10_000);
  expect(run.get().shortPrompt).toBe(true);
  await say(more);
  await clock.advance(20_000);
  await run.submission;
  // toMatchObject compares the length of arrays too, so an empty expectation means that no answer
  // was sent at all.
  expect(answers()).toMatchObject(expected);
  expect(run.get().shortPrompt).toBe(expected.length === 0);
});

// On the first question the hint comes at 30 s: 29,750 ms are too few, and 250 more are enough.
// Later questions have less patience, as the test of the silent microphone shows.
test('who thinks about the first question isn’t told that nothing is heard', async () => {
  const { run, clock } = await practise();
  await clock.advance(29_750);
  expect(run.get().silenceHint).toBe(false);
  await clock.advance(250);
  expect(run.get().silenceHint).toBe(true);
});

// Both answers are too short. A finished sentence leads to the prompt, with the microphone left
// on. An open partial goes to submitAnswer instead, because the words still due may make the
// answer long enough.
test.for([
  ['may be going on', 'hearSentence', { phase: 'listening', shortPrompt: true }],
  ['still has open words', 'hearPartial', { phase: 'finishing', shortPrompt: false }],
] as const)('who %s when a short answer’s countdown ends is heard', async ([, hear, expected]) => {
  const { run, clock, phase } = await practise();
  // The words stay due to the end of the test, so the second case rests in finishing, where it can
  // be looked at.
  core.oweWords();
  core[hear]('a', '我做了五年前端。');
  core.tell('practice:turn-ended');
  await clock.advance(4000);
  expect({ phase: phase(), shortPrompt: run.get().shortPrompt }).toEqual(expected);
  // Only the wait for last words turns the microphone off.
  const waits = core.asked('practice:finish-words').length > 0;
  expect(waits).toBe(expected.phase === 'finishing');
});

/**
 * A key of its own adds these words to ALMOST_ENOUGH instead of replacing it, and the two together
 * are no longer too short.
 */
const nowEnough = () => core.hearSentence('b', '还有培训。');

// What the last reset hands over decides about the next pause. Words let it end the answer;
// without them the turn is left open. A promise leaves it open whether it comes before or after
// the words that make the answer long enough.
test.for<[string, ((run: Run) => void)[], said: string]>([
  ['ends with the next pause', [nowEnough], `${ALMOST_ENOUGH}还有培训。`],
  ['is left open for who has promised more', [addMore, nowEnough], ''],
  ['is left open for who promises more now', [nowEnough, addMore], ''],
  ['is left open for who only thinks', [() => core.hearSentence('b', '嗯，我想想。')], ''],
  ['is left open for who only agrees', [() => core.hearSentence('b', '好的，我再多说两句。')], ''],
])('an answer that a few more words make long enough %s', async ([, deeds, said]) => {
  const { run, clock } = await practise();
  core.hearSentence('a', ALMOST_ENOUGH);
  core.tell('practice:turn-ended');
  // Longer than the countdown, whose end asks for more here instead of sending.
  await clock.advance(4000);
  for (const deed of deeds) deed(run);
  expect(core.asked('practice:reset-turn').at(-1)).toEqual({ said });
});

test('what was typed counts for who finishes an answer with a few words', async () => {
  const { run, until, phase } = await practise();
  typeDraft(run, ALMOST_ENOUGH);
  submitAnswer(run);
  await until({ shortPrompt: true });
  nowEnough();
  core.tell('practice:turn-ended');
  expect(phase()).toBe('confirming');
  core.tell('practice:speech-edge', { active: true, atMs: 0 });
  const said = `${ALMOST_ENOUGH}还有培训。`;
  // The first reset comes from the sentence that made the answer long enough, the second from the
  // sound during the countdown. Both must carry the typed words as well, or the core would judge
  // the pause by the last few alone.
  expect(core.asked('practice:reset-turn').slice(-2)).toEqual([{ said }, { said }]);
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

  // The second body is longer and still has the first one's key, so it counts as the same answer
  // tried again. Its last words were only a partial, and are saved all the same.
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
  // The token changes between the request and its reply. The run mustn't take that for another
  // login and drop the reply.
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
  // A single true proves two things: both calls of endAndGoOn led to one request, and its seconds
  // cover the 61 that went by before the answer was submitted.
  expect(ends.map(({ nativeDurationSeconds }) => nativeDurationSeconds >= 61)).toEqual([true]);
  expect(localStorage.getItem(`qv.practice.firstDone.${run.userId}`)).toBe('1');
});

test.for<[string, (run: Run, clock: FakeClock, leave: () => void) => unknown]>([
  ['the window is closed to the tray', () => core.tell('practice:put-away')],
  [
    'the application quits',
    () => {
      core.tell('quit:finish');
      return vi.waitFor(() => expect(core.heard).toContainEqual(['quit:finished']));
    },
  ],
  ['time is up', () => core.tell('practice:expired', { reason: 'expired' })],
  ['nobody has done anything', (_run, clock) => clock.advance(30 * 60_000)],
  ['somebody signs out', () => useAuthStore.getState().logout()],
  [
    'the page goes',
    (_run, clock, leave) => {
      leave();
      // Leaving only plans the end. It comes when the clock next moves, even by 0 ms, which gives
      // a page that is mounted again at once the chance to call it off.
      return clock.advance(0);
    },
  ],
])('when %s, the core gets the answer in hand, and then the end', async ([, end]) => {
  onTestFinished(followQuit());
  const { run, clock, leave } = await practise();
  core.hearPartial('a', '说到一半');
  await end(run, clock, leave);
  await vi.waitFor(() => expect(core.endedWith).toEqual(['说到一半']));
  // The page itself sends no answer on these ways out. The core holds it under the id of its
  // question, and gets the text once more with the end.
  expect([core.left?.turnId, answers()]).toEqual([run.get().flow.turn?.id, []]);
  // Whatever comes later changes nothing about it.
  core.tell('practice:put-away');
  await clock.advance(60_000);
  expect([core.endedWith.length, core.left?.request.text]).toEqual([1, '说到一半']);
});

test('a page that crashes takes little with it, and never leaves less than was sent', async () => {
  const { run, clock, submit, until } = await practise();
  core.hearSentence('a', FULL_ANSWER);
  // Three seconds after the words the core has a copy of them, without anything being submitted.
  await clock.advance(3000);
  expect(core.left?.request.text).toBe(FULL_ANSWER);

  core.hearSentence('b', '还快了一半。');
  const late = newCue();
  server.steer.next(ANSWER).until(late).work();
  await submit();
  await vi.waitFor(() => expect(answers()).toHaveLength(1));
  // The copy made before lacks b. It has to be brought level with what was sent, key included, or
  // a crash during the request would leave an older answer behind.
  expect(core.left?.request).toEqual(answers()[0]);
  late.give();
  await until({ flow: { phase: 'listening' } });
  expect(core.left).toBeNull();

  core.hearSentence('c', '说到一半');
  await clock.advance(3000);
  // Skipping gives up what was said, so the copy has to go as well; a later login would otherwise
  // bring it back.
  skipTurn(run);
  expect(core.left).toBeNull();
});

test('an answer that hangs is the core’s after a second, and one that is taken by then isn’t', async () => {
  const slow = await practise();
  const late = newCue();
  server.steer.next(ANSWER).until(late).work();
  core.hearSentence('a', FULL_ANSWER);
  await slow.submit();
  core.tell('practice:put-away');
  // The reply is still held back by the cue. After this second the wait for it is over, and the
  // core is given the answer.
  await slow.clock.advance(1000);
  await vi.waitFor(() => expect(core.endedWith).toEqual([FULL_ANSWER]));
  late.give();
  await slow.run.submission;
  server.areas.liveInterviews.endAll();

  const quick = await practise();
  core.hearSentence('b', FULL_ANSWER);
  await quick.submit();
  core.tell('practice:put-away');
  await quick.until({ flow: { phase: 'ended' } });
  // Both practices share one core, so the first entry is from the slow one. The undefined is an
  // end without an answer: the server had taken the quick one, and nothing was left to hand over.
  expect(core.endedWith).toEqual([FULL_ANSWER, undefined]);
});

test('who ends the practice is asked about an answer that nothing takes, until nobody is there', async () => {
  const { run, until, showReport } = await practise();
  server.steer.always(ANSWER).refuse(503);
  core.hearPartial('a', '说到一半');
  const ended = endAndGoOn(run);
  await until({ unsaved: expect.anything() });
  // Makes saveLastAnswer go round its loop once more. The server refuses again, which is why there
  // are two requests and then a second question.
  run.get().unsaved?.decide('again');
  await vi.waitFor(() => expect(answers()).toHaveLength(2));
  await until({ unsaved: expect.anything() });
  expect(core.endedWith).toEqual([]);
  // Nobody is left to decide, so the open question has to be settled from here. Without that,
  // endAndGoOn would wait for good, and the answer would stay unsaved.
  core.tell('practice:put-away');
  await ended;
  expect([core.endedWith, showReport.mock.calls.length]).toEqual([['说到一半'], 1]);
});

test('an answer that its candidate gives up goes nowhere', async () => {
  const { run, until } = await practise();
  server.steer.always(ANSWER).refuse(503);
  core.hearPartial('a', '说到一半');
  const ended = endAndGoOn(run);
  await until({ unsaved: expect.anything() });
  run.get().unsaved?.decide('give up');
  await ended;
  // Giving up forgets the copy as well: the end carries no text, and the core has nothing left to
  // send later.
  expect([core.endedWith, core.left]).toEqual([[undefined], null]);
});

test('an answer that isn’t saved yet, and its end, stay their candidate’s, whoever signs in meanwhile', async () => {
  const { run, submit } = await practise();
  const late = newCue();
  server.steer.next(ANSWER).until(late).refuse(503);
  core.hearSentence('a', FULL_ANSWER);
  await submit();
  const ended = endAndGoOn(run);
  // By the time the first request fails, somebody else is signed in. send() then throws before it
  // asks the server, and the answer goes to the core with the end.
  signInOn(server, '19900005678');
  late.give();
  await ended;
  expect(core.endedWith).toEqual([FULL_ANSWER]);
  // The end still names the first candidate as its owner, not the one who has signed in since.
  expect(core.asked('practice:end')).toMatchObject([{ ownerId: userId, token: '' }]);
});

test('a page that a logout has ended leaves the practice alone that its candidate comes back to', async () => {
  const { run, submit } = await practise();
  const late = newCue();
  server.steer.next(ANSWER).until(late).work();
  core.hearSentence('a', FULL_ANSWER);
  await submit();
  const ending = endAndGoOn(run);
  useAuthStore.getState().logout();
  await vi.waitFor(() => expect(core.endedWith).toEqual([FULL_ANSWER]));
  signInOn(server);
  // Emptied by hand, so that anything the old page still kept after its late reply would show up
  // below.
  core.left = null;
  late.give();
  await ending;
  expect([core.endedWith.length, core.left]).toEqual([1, null]);
});

test.for<[string, (run: Run) => unknown]>([
  ['a request finds out', submitAnswer],
  ['the core finds out', () => core.tell('practice:expired', { reason: 'unauthorized' })],
])(
  'an answer begun before somebody signed in elsewhere is gone on with, though %s',
  async ([, findOut]) => {
    const { run, clock, leave } = await practise();
    core.hearSentence('a', FULL_ANSWER);
    const { requestKey } = run.get().flow;
    server.steer.signInElsewhere(LOGIN.phone);
    findOut(run);
    await vi.waitFor(() => expect(useAuthStore.getState().isLoggedIn).toBe(false));
    leave();
    await clock.advance(0);

    const { run: next, until } = await practise({ again: run.sessionId });
    expect(currentText(next.get().flow)).toBe(FULL_ANSWER);
    // The new page may use the key a again. The restored text belongs to none of its segments, so
    // the sentence is added to it and doesn't replace it.
    core.hearSentence('a', '再补一句。');
    submitAnswer(next);
    await until({ flow: { turn: { mainIndex: 2 } } });
    // Looks at what was taken and not at all that was sent, since submitting after the login
    // elsewhere leaves a refused request in the log.
    expect(saved()).toEqual([`${FULL_ANSWER}再补一句。`]);
    expect(answers().at(-1)?.requestKey).toBe(requestKey);
    // Losing the login is no end of the practice. If the first page had asked for one, there would
    // be nothing to come back to.
    expect(core.asked('practice:end')).toEqual([]);
  },
);

test('a practice that is ended just as somebody signs in elsewhere doesn’t go on after the next login', async () => {
  const { run } = await practise();
  core.hearSentence('a', FULL_ANSWER);
  server.steer.signInElsewhere(LOGIN.phone);
  // Here the candidate has asked for the end, so it holds although the login is lost on the way,
  // and the core gets the answer with it.
  await endAndGoOn(run);
  expect(useAuthStore.getState().isLoggedIn).toBe(false);
  expect(core.endedWith).toEqual([FULL_ANSWER]);
});

test('a practice that is opened in the tray ends without the microphone, and with what was left of it', async () => {
  const request = { requestKey: 'k', text: '说到一半', inputMode: 'VOICE', durationMs: 1 } as const;
  core.left = { turnId: 'turn', request };
  core.answer('practice:attach', () => {
    // The window goes while the run is still attaching, which is before it has asked for the
    // microphone.
    core.tell('practice:put-away');
    return { ok: true } as const;
  });
  const { showReport } = await practise({ reaching: 'ended' });
  await vi.waitFor(() => expect(showReport).toHaveBeenCalled());
  expect([core.asked('practice:start-capture'), core.endedWith]).toEqual([[], ['说到一半']]);
  // The core may still be trying to send it.
  expect(core.left).toMatchObject({ request });
});

test('what is typed for want of a microphone is saved by an end during the reading', async () => {
  core.answer('practice:start-capture', () => ({ ok: false, reason: 'MIC_UNAVAILABLE' }) as const);
  // The speech gets no reply, so the run stays in speaking for as long as the test needs it to.
  server.steer.always(SPEECH).staySilent();
  const { run, phase } = await practise({ voice: true, reaching: 'speaking' });
  skipReading(run);
  typeDraft(run, '写了一半');
  replayQuestion(run);
  expect(phase()).toBe('speaking');
  // Reading isn't a phase for answering, yet the draft from before the replay is still in hand and
  // has to be found.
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
  // The lost microphone isn't forgotten over the reply: the next question begins with typing, and
  // with an empty answer.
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
  // Each key is shown by the place where it first occurs. The refused skip and its repeat share
  // one, the other two have their own, so four presses get past three questions.
  expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 2, 3]);
});

// The last entry is what the ends carry. Time that is up still hands over the draft; a practice
// that is gone or taken over ends without text; a lost login asks for no end at all.
test.for([
  [{ reason: 'expired' }, { kind: 'time-up', saved: true }, ['写了一半']],
  [{ reason: 'gone' }, { kind: 'error', error: { code: 'PRACTICE_NOT_FOUND' } }, [undefined]],
  [
    { reason: 'taken-over', byDeviceClass: 'mobile' },
    { kind: 'taken-over', byDeviceClass: 'mobile' },
    [undefined],
  ],
  [{ reason: 'unauthorized' }, undefined, []],
] as const)('when the core says %j', async ([event, outcome, endedWith]) => {
  const { run, until, showReport } = await practise();
  run.dispatch({ type: 'switchToTyping' });
  typeDraft(run, ' 写了一半 ');
  server.areas.liveInterviews.endAll();
  core.tell('practice:expired', event);
  // The row without an outcome adds nothing to what is awaited, so there only the phase counts.
  await until({ flow: { phase: 'ended' }, ...(outcome && { outcome }) });
  expect([core.endedWith, showReport.mock.calls]).toEqual([endedWith, []]);
});

test('who does nothing is reminded after a quarter of an hour, and ended after another', async () => {
  const { run, clock, until } = await practise();
  await clock.advance(14 * 60_000);
  // Words start the quarter of an hour anew. Spoken at 14 minutes, they put the reminder off to
  // 29, and the end to 44.
  core.hearSentence('a', '说了一句');
  await clock.advance(15 * 60_000 - 5000);
  expect(run.get().idleReminder).toBe(false);
  await clock.advance(5000);
  expect(run.get().idleReminder).toBe(true);
  await clock.advance(15 * 60_000);
  await until({ idleReminder: false, outcome: { kind: 'idle-ended', answered: true } });
});

test('a skip whose reply is lost leads on', async () => {
  const { run, inTime } = await practise();
  server.steer.next(SKIP).dropReply();
  skipTurn(run);
  // The server has skipped, but the run can't know and tries again. The second question and not
  // the third shows that both tries counted as one.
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
    // The skip is still held back by the cue, so the end has to wait, and nothing may have been
    // asked of the core.
    expect(core.asked('practice:end')).toEqual([]);
    cue.give();
    await ended;
    // Neither the words before the skip nor those after it are sent, even when the server refused
    // the skip.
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
  // The run never got as far as listening. Quitting therefore finishes without an end, which
  // leaves the practice to be opened again.
  expect(core.asked('practice:end')).toEqual([]);
});

test('nothing is sent while a question of ours stands', async () => {
  const { run, clock, phase } = await practise();
  core.hearSentence('a', FULL_ANSWER);
  core.tell('practice:turn-ended');
  // The countdown is already running. Holding takes the flow back to listening, and the next turn
  // end only resets the turn.
  const answered = holdAnswer(run);
  core.tell('practice:turn-ended');
  await clock.advance(10_000);
  expect([phase(), answers()]).toEqual(['listening', []]);
  answered();
  // Letting go hands over all that was said, so that the next pause can end the answer without
  // another word.
  expect(core.asked('practice:reset-turn').at(-1)).toEqual({ said: FULL_ANSWER });
  core.tell('practice:turn-ended');
  expect(phase()).toBe('confirming');
});

test('after two readings that fail, questions are only shown', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  // The first reading brings a sound file with nothing in it, the second is refused. Both count as
  // failures, and the second turns reading off.
  server.steer.next(SPEECH).answer(raw('audio/mpeg', ''));
  server.steer.next(SPEECH).refuse(503);
  const { run, until, phase } = await practise({ voice: true });
  expect(run.get().flow.ttsNotice).toBe('failed');
  replayQuestion(run);
  await until({ flow: { ttsNotice: 'disabled' } });
  skipTurn(run);
  await run.submission;
  // The next question goes straight to listening. The two warnings below are all there are, so no
  // third reading was tried.
  expect(phase()).toBe('listening');
  expect(warn.mock.calls.flat()).toEqual([
    '[practice] speech playback failed: empty',
    '[practice] speech playback failed: http 503',
  ]);
});

// The second entry lists the devices that open. When the headset fails, the run goes back to the
// default, and fellBack says so. When that fails too, nothing was fallen back to, and the practice
// goes on by typing.
test.for([
  ['opens', ['headset'], { uid: 'headset', fellBack: false, phase: 'listening' }],
  ['doesn’t open', [''], { uid: null, fellBack: true, phase: 'listening' }],
  ['is as dead as the default', [], { uid: null, fellBack: false, phase: 'typing' }],
] as const)('a silent microphone is changed for one that %s', async ([, working, expected]) => {
  const { run, clock, until, phase } = await practise();
  // The first question allows 30 s of silence, so the shorter limit is tried on the second.
  skipTurn(run);
  await until({ flow: { phase: 'listening', turn: { mainIndex: 2 } } });
  core.answer('audio:switch-device', ({ deviceUid }) => ({
    ok: working.some((uid) => uid === deviceUid),
  }));
  // A level of 0.099 still counts as silence: the hint isn't there after 8000 ms, but is after
  // 8250.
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

test('of two microphones that are picked quickly the second stays, also when the first fails late', async () => {
  const { run, phase } = await practise();
  let failFirst = (): void => {};
  core.answer('audio:switch-device', ({ deviceUid }) => {
    if (deviceUid !== 'headset') return { ok: true };
    return new Promise((reply) => (failFirst = () => reply({ ok: false })));
  });
  const first = pickMic(run, { uid: 'headset', name: '耳机', isDefault: false });
  const second = pickMic(run, { uid: 'desk', name: '桌面麦克风', isDefault: false });
  failFirst();
  expect(await Promise.all([first, second])).toEqual([false, false]);
  // Just two requests: the late failure of the first pick mustn't send the core back to the
  // default, away from the microphone picked since.
  expect(core.asked('audio:switch-device')).toMatchObject([
    { deviceUid: 'headset' },
    { deviceUid: 'desk' },
  ]);
  const { inputDeviceUid } = usePreferencesStore.getState().audio;
  expect([inputDeviceUid, phase()]).toEqual(['desk', 'listening']);
});

test('a page that goes away ends its practice, one that is mounted again at once doesn’t', async () => {
  const { run, clock, leave } = await practise();
  leave();
  const leaveForGood = startRun(run);
  await clock.advance(0);
  expect(core.asked('practice:end')).toEqual([]);
  leaveForGood();
  await clock.advance(0);
  // The end was asked for once, though the page left twice. The 0 says that no timer of the run is
  // left on the clock.
  expect([core.asked('practice:end').length, clock.waiting]).toEqual([1, 0]);
  expect(await api.getPracticeSession(run.sessionId)).toMatchObject({ answered: [] });
});
