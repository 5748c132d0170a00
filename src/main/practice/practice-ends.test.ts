/*
 * Plays a server against the keeper of practice ends and checks what reaches it, in what order,
 * and what stays on disk. Tests start from signedIn(), whose keeper already has a login: `usual`
 * holds the standing replies, `next` takes replies for single requests, `slow` delays them, and
 * `got` and `taken()` show what arrived. Time moves only as far as a test passes it. A further
 * keepEnds() acts as the next run of the application, because it knows no more than the earlier
 * keeper left on disk. The rule behind most cases is that an unsent answer goes before the end,
 * since the server refuses it afterwards.
 */
import { readdirSync, rmSync, writeFileSync } from 'node:fs';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { AnswerInHand } from '#shared/practice/core-link';
import { A_MOMENT } from '../files/retry-while-busy';
import { OWNER, type Played, playServer, SESSION, success } from './testing/played-server';

/**
 * Vitest lifts vi.mock above the imports, so the object its factory reads has to be lifted too. At
 * 0 no file is held; only the last test raises it.
 */
const scanner = vi.hoisted(() => ({ holdsForTries: 0 }));
vi.mock('node:fs', async (load) => {
  const { scanned } = await import('../files/testing/scanner');
  return scanned(await load(), scanner);
});

const PRACTICE = { interviewId: SESSION, ownerId: OWNER };
/**
 * Serves as a foreign owner in some tests and as the id of a second practice in the last one.
 */
const SOMEBODY = '00000000-0000-4000-8000-000000000000';

/**
 * The turn and the request key are the same for each answer made here, so two of them differ in
 * their text alone, as two states of one turn.
 */
const answer = (text: string): AnswerInHand => ({
  turnId: 'turn',
  request: { requestKey: 'key', text, inputMode: 'VOICE', durationMs: 1 },
});

// The `void` matters: Vitest runs a function returned from beforeEach as cleanup, and the spy is
// itself a function.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

/** As the application has it once somebody is signed in. */
function signedIn() {
  const played = playServer();
  const ends = played.keepEnds();
  ends.noteLogin(OWNER, 't');
  /** Until then a reply of the server that comes late is awaited. */
  function answerLater() {
    // A promise runs its executor at once, so the empty function has been replaced by the real
    // resolver before it is returned.
    let reply = (_played: Played): void => {};
    played.next.answer.push(new Promise((resolve) => (reply = resolve)));
    return reply;
  }
  return { ...played, ends, answerLater };
}

// "Settles" means one try and nothing left on disk, "waits for a login" one try with the end kept,
// "is tried again" a second try within 1.5 seconds. The pairs matter: a 404 counts only with the
// practice's own error code, and a finished session only if it belongs to the same owner.
test.for<[string, Played, 'settles' | 'waits for a login' | 'is tried again']>([
  ['the ended session', success({ id: SESSION, userId: OWNER, status: 'CANCELLED' }), 'settles'],
  ['"not found"', [404, { errorCode: 'PRACTICE_NOT_FOUND' }], 'settles'],
  ['"ended"', [409, { errorCode: 'PRACTICE_SESSION_ENDED' }], 'settles'],
  ['"taken over"', [409, { errorCode: 'INTERVIEW_TAKEN_OVER' }], 'settles'],
  ['a refused login', [401], 'waits for a login'],
  [
    'a session that still runs',
    success({ id: SESSION, userId: OWNER, status: 'IN_PROGRESS' }),
    'is tried again',
  ],
  [
    'somebody else’s session',
    success({ id: SESSION, userId: SOMEBODY, status: 'COMPLETED' }),
    'is tried again',
  ],
  ['a proxy’s 404', [404], 'is tried again'],
  ['a firewall’s page', [403, '<html>'], 'is tried again'],
])('an end that is answered with %s', async ([, reply, fate]) => {
  const { ends, usual, got, onDisk, pass } = signedIn();
  usual.end = reply;
  expect(ends.commit(PRACTICE, 90).durable).toBe(true);
  await pass(1500);
  const tries = fate === 'is tried again' ? 2 : 1;
  expect([got.end.length, onDisk()]).toEqual([tries, fate === 'settles' ? [] : [90]]);
});

test('an end is tried for 8 seconds, after 5, 30 and 120 more, and then at the next login', async () => {
  const { ends, keepEnds, usual, got, clock, onDisk, pass } = signedIn();
  const online = usual.end;
  usual.end = 'offline';
  ends.commit(PRACTICE, 90);
  const triedAt: number[] = [];
  // Looks every half second, so the noted times are that coarse, and several tries within one step
  // count as one.
  while (clock.now() < 600_000) {
    const before = got.end.length;
    await pass(500);
    if (got.end.length > before) triedAt.push(clock.now());
  }
  // The first try has no predecessor and yields 0. Tries noted at 8,000 and 13,000 ms would yield
  // 5. Dropping all up to 1 removes the quick retries within a burst and leaves the pauses between
  // bursts.
  const pauses = triedAt.map((at, which) => Math.round((at - (triedAt[which - 1] ?? at)) / 1000));
  expect(pauses.filter((seconds) => seconds > 1)).toEqual([5, 30, 120]);

  usual.end = online;
  const next = keepEnds();
  // A login whose owner doesn't match the one it is resolved for must be rejected, and must not
  // use up the end that waits on disk.
  await expect(next.resolve('t', SOMEBODY)).rejects.toThrow('PRACTICE_END_SCOPE_INVALID');
  // Emptied so that only the replays count: two at the same time have to share one request, not
  // send the end twice.
  got.end.length = 0;
  const replays = await Promise.all([next.resolve('t', OWNER), next.resolve('t', OWNER)]);
  expect(replays).toMatchObject([{ pending: 0 }, { pending: 0 }]);
  expect([got.end, onDisk()]).toEqual([['{"nativeDurationSeconds":90}'], []]);
});

test('whoever ends a practice again in a later run changes nothing about how long it took', async () => {
  const { ends, keepEnds, usual, got, pass } = signedIn();
  const online = usual.end;
  usual.end = 'offline';
  ends.commit(PRACTICE, 90);
  // Longer than the 8 seconds of the first burst, so the end is left on disk for the next run.
  await pass(9000);
  usual.end = online;
  const next = keepEnds();
  next.noteLogin(OWNER, 't');
  // Null says that this caller knows no duration. The 90 recorded earlier must survive it.
  expect(next.commit(PRACTICE, null).durable).toBe(true);
  await pass();
  expect(got.end.at(-1)).toBe('{"nativeDurationSeconds":90}');
});

test('the answer that was left goes before the end, also in a later run, and with a newer login', async () => {
  const { ends, keepEnds, login, usual, taken, pass } = signedIn();
  const online = usual.answer;
  usual.answer = [500];
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  ends.commit(PRACTICE, 90);
  await pass(2000);
  // The server would take the end by now. That it got nothing shows the end waiting for the
  // answer.
  expect(taken()).toEqual([]);

  usual.answer = online;
  login.token = 'newer';
  await keepEnds().resolve('newer', OWNER);
  expect(taken()).toEqual(['说到一半', 'end']);
  expect(await keepEnds().takeBack(PRACTICE)).toEqual([]);
});

test('what is left while an earlier answer is on its way goes before the end, too', async () => {
  const { ends, answerLater, usual, taken, pass } = signedIn();
  const reply = answerLater();
  ends.keepAnswers(PRACTICE, [answer('说到')]);
  const first = ends.commit(PRACTICE, 90);
  await pass();
  // Replaces the kept answer of the same turn while the first text is already on its way. Both
  // texts must arrive, and both commits report the one end.
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  const second = ends.commit(PRACTICE, 90);
  reply(usual.answer);
  expect(await Promise.all([first.sent, second.sent])).toMatchObject([
    { outcome: 'ended', saved: true },
    { outcome: 'ended', saved: true },
  ]);
  expect(taken()).toEqual(['说到', '说到一半', 'end']);
});

test.for<[string, Played, (string | undefined)[]]>([
  ['takes', success({}), []],
  ['refuses', [500], ['说到一半']],
])(
  'whoever goes back while the server %s their answer gets the practice, and what is left',
  async ([, reply, left]) => {
    const { ends, answerLater, got, onDisk, pass } = signedIn();
    const giveReply = answerLater();
    ends.keepAnswers(PRACTICE, [answer('说到一半')]);
    ends.commit(PRACTICE, 90);
    await pass();
    const takenBack = ends.takeBack(PRACTICE);
    // Checked before the answer's reply is given: taking back removes the end from disk at once
    // and doesn't wait for the request in flight.
    expect(onDisk()).toEqual([]);
    giveReply(reply);
    await pass();
    expect((await takenBack).map(({ request }) => request.text)).toEqual(left);
    // Ten minutes would be enough for the later retries, so neither the withdrawn end nor the
    // answer may be sent again.
    await pass(600_000);
    expect([got.answer.length, got.end]).toEqual([1, []]);

    // What they had begun is in the page again, and goes on from there.
    ends.keepAnswers(PRACTICE, []);
    // The empty list above has cleared the answer, so the end goes alone and the count of answers
    // stays at 1.
    ends.commit(PRACTICE, 95);
    await pass(1000);
    expect([got.answer.length, got.end.length]).toEqual([1, 1]);
  },
);

test('whoever goes back again while an end is on its way waits for it again', async () => {
  const { ends, next, usual, pass } = signedIn();
  let reply = (_played: Played): void => {};
  next.end.push(new Promise((resolve) => (reply = resolve)));
  ends.commit(PRACTICE, 90);
  await pass();
  void ends.takeBack(PRACTICE);
  const isBack = vi.fn();
  void ends.takeBack(PRACTICE).then(isBack);
  // Stays below the 8 seconds after which a hanging request no longer holds anybody up, as the
  // next test shows.
  await pass(5000);
  expect(isBack).not.toHaveBeenCalled();
  reply(usual.end);
  await pass();
  expect(isBack).toHaveBeenCalled();
});

test('a request that hangs keeps nobody from going back, and holds up no later end', async () => {
  const { ends, answerLater, got, pass } = signedIn();
  const fail = answerLater();
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  ends.commit(PRACTICE, 90);
  await pass();
  const takenBack = ends.takeBack(PRACTICE);
  await pass(8000);
  expect(await takenBack).toHaveLength(1);
  // Nor does it take along what they are saying now.
  ends.keepAnswers(PRACTICE, [answer('说到一半，再')]);
  // The old request fails only now. It must not trigger a retry, which would send the text that is
  // being kept at this moment.
  fail('offline');
  await pass(2000);
  expect(got.answer).toHaveLength(1);
  ends.keepAnswers(PRACTICE, []);
  ends.commit(PRACTICE, 95);
  await pass();
  expect(got.end).toEqual(['{"nativeDurationSeconds":95}']);
});

test.for<[string, Partial<Record<'answer' | 'end', Played>>]>([
  ['the server restarts again and again', { answer: [503] }],
  ['the line is dead', { answer: 'offline' }],
  ['a network keeps back everything', { answer: [403, '<html>'], end: [403, '<html>'] }],
])('an answer goes before the end, though for an hour %s', async ([, trouble]) => {
  const { ends, keepEnds, usual, taken, passSeconds } = signedIn();
  const online = { ...usual };
  Object.assign(usual, trouble);
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  ends.commit(PRACTICE, 90);
  // Twelve logins, 300 seconds apart, make the hour. Their promises aren't awaited, since they may
  // depend on time that only this loop passes.
  for (let login = 0; login < 12; login++) {
    await passSeconds(300);
    void ends.resolve('t', OWNER);
  }
  // What was in the way of both may leave the end first.
  Object.assign(usual, online, { answer: 'offline' });
  // Everything but the answer works again here, and still the end has to stay back, even in a new
  // run.
  const next = keepEnds();
  void next.resolve('t', OWNER);
  await passSeconds(300);
  expect(taken()).toEqual([]);

  Object.assign(usual, online);
  void next.resolve('t', OWNER);
  await passSeconds(1);
  expect(taken()).toEqual(['说到一半', 'end']);
});

test.for<[string, Played, minutes: number]>([
  ['a gateway fails at everything', [502], 1],
  ['a network keeps back everything', [403, '<html>'], 10],
])(
  'an answer that still fails once after an outage isn’t lost: %s',
  async ([, trouble, minutes]) => {
    const { ends, usual, next, taken, passSeconds } = signedIn();
    const online = { ...usual };
    // At first the answer alone is in trouble.
    usual.answer = trouble;
    // Time in which the server fails at everything must not count against the answer. Were it
    // counted, the end would go alone after the outage, as it does after a minute when only the
    // answer fails.
    ends.keepAnswers(PRACTICE, [answer('说到一半')]);
    ends.commit(PRACTICE, 90);
    await passSeconds(5);
    usual.profile = usual.end = trouble;
    await passSeconds(minutes * 60);
    Object.assign(usual, online);
    // Makes just the first try after the outage fail; the one after it meets the usual reply.
    next.answer.push(trouble);
    void ends.resolve('t', OWNER);
    await passSeconds(2);
    expect(taken()).toEqual(['说到一半', 'end']);
  },
);

test('a server that fails at the answer and leaves all else unanswered keeps nobody waiting', async () => {
  const { ends, usual, slow, passSeconds } = signedIn();
  usual.answer = [500];
  // The profile is what the keeper asks for when an answer fails, as the next test shows by its
  // absence. A reply that takes a minute must not delay the outcome beyond 10 seconds.
  slow.profile = 60_000;
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  const isOver = vi.fn();
  void ends.commit(PRACTICE, 90).sent.then(isOver);
  await passSeconds(10);
  expect(isOver).toHaveBeenCalledWith({ outcome: 'transient', saved: false });
});

test('an end that meets no trouble asks the server for nothing else', async () => {
  const { ends, got, pass } = signedIn();
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  ends.commit(PRACTICE, 90);
  await pass();
  // Arrays are matched with their length, so this means exactly one answer, one end and no request
  // for the profile.
  expect(got).toMatchObject({ answer: [expect.anything()], end: [expect.anything()], profile: [] });
});

test.for<[string, Played, tookMs: number]>([
  ['fails at it', [500], 0],
  ['takes its time to fail at it', [500], 2000],
  ['never gets to see it', [403, '<html>'], 0],
  ['is nowhere to be found', [404, '404 page not found'], 0],
])('an end passes an answer after a minute where the server %s', async ([, trouble, tookMs]) => {
  const { ends, usual, slow, taken, passSeconds } = signedIn();
  usual.answer = trouble;
  slow.answer = tookMs;
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  ends.commit(PRACTICE, 90);
  // At 40 seconds the end still waits; by 60 it has gone without the answer.
  await passSeconds(40);
  expect(taken()).toEqual([]);
  await passSeconds(20);
  expect(taken()).toEqual(['end']);
});

test('an answer that the server will never take doesn’t hold up the end', async () => {
  const { usual, ends } = signedIn();
  // Unlike a 500, this refusal is final: the end follows at once, and `saved` tells that the
  // answer was lost.
  usual.answer = [409];
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  const { sent } = ends.commit(PRACTICE, 90);
  expect(await sent).toEqual({ outcome: 'ended', saved: false });
});

test('without a disk an end and its answer live in memory, and still get through', async () => {
  const { ends, root, next, taken, pass } = signedIn();
  // With a plain file in place of the folder, nothing can be written below it. The answer's first
  // try fails as well, so the second can only come from memory.
  rmSync(root, { recursive: true });
  writeFileSync(root, '');
  next.answer.push('offline');
  ends.keepAnswers(PRACTICE, [answer('说到一半')]);
  expect(ends.commit(PRACTICE, null).durable).toBe(false);
  await pass(1000);
  expect(taken()).toEqual(['说到一半', 'end']);
});

test('a file that Windows holds for a while is on the disk before the process can end', async () => {
  const onWindows = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  // Runs even if an expectation fails; otherwise the pretended platform and the held files would
  // leak into other tests.
  onTestFinished(() => {
    onWindows.mockRestore();
    scanner.holdsForTries = 0;
  });
  const { ends, keepEnds, usual, onDisk, root, pass } = signedIn();
  const online = { ...usual };
  usual.end = usual.answer = 'offline';
  const others = { ...PRACTICE, interviewId: SOMEBODY };
  // Each count comes from a new keeper, so it shows what is on disk and not what the first one
  // remembers.
  const foundByNextRun = () => [PRACTICE, others].map((of) => keepEnds().answersOf(of).length);

  scanner.holdsForTries = 6;
  ends.keepAnswers(others, [answer('说完了')]);
  // The practice goes on, and nobody's typing may stand still.
  ends.keepAnswers(PRACTICE, [answer('说到一半')], A_MOMENT);
  // The other practice's answer was written with the default patience and outlasted the six held
  // tries. This one had only a moment and isn't on disk yet.
  expect(foundByNextRun()).toEqual([0, 1]);
  // Committing has to write the outstanding answer too before it returns, as the process may end
  // right after.
  expect(ends.commit(PRACTICE, 90).durable).toBe(true);
  expect([foundByNextRun(), onDisk()]).toEqual([[1, 1], [90]]);

  await pass();
  scanner.holdsForTries = 0;
  Object.assign(usual, online);
  await pass(1000);
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' });
  // Only this session's files must be gone. The other practice was never ended, so its answer may
  // stay.
  expect(files.filter((name) => name.includes(SESSION))).toEqual([]);
});
