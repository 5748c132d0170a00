/*
 * Drives the save scheduler with a fake clock and a scripted server, and checks which rounds are
 * posted, in what order, and which are left over. Rows go in through `sync`; a save that succeeds
 * comes back through `markSaved`, and the next rows carry it as `saved`. At the end `drain`
 * returns the rounds that its caller has to take over. After that `acknowledge` settles them, or
 * `takeBack` returns them to the scheduler's own lane.
 */
import { expect, test, vi } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import { FakeClock } from '#shared/time/testing/fake-clock';
import {
  inflightQa,
  QA_SAVE_AGAIN_MS,
  QASaveScheduler,
  type SavableRound,
  savePayload,
} from './qa-save';

/**
 * Without `more` this is a round with a whole answer, ready to be saved.
 */
const round = (roundNum: number, more: Partial<SavableRound> = {}): SavableRound => ({
  roundNum,
  question: `问题 ${roundNum}`,
  answer: `回答 ${roundNum}`,
  ...more,
});

/** `statuses` are the server's failures for each round, used up in order; a 0 waits for `reply`. */
function floatingWindow(statuses: Record<number, (number | ApiFailure)[]> = {}) {
  const clock = new FakeClock();
  const posted: number[] = [];
  const answers: string[] = [];
  const marked: number[] = [];
  let reply = (): void => {};
  const scheduler = new QASaveScheduler({
    clock,
    // `posted` takes down each try, `answers` only those that got through.
    save: async (_, { roundNumber, aiAnswer }) => {
      posted.push(roundNumber);
      // Read anew at each post, so a test may add failures later. A list that is used up gives
      // undefined, and the save succeeds.
      const status = statuses[roundNumber]?.shift();
      // Once `reply` lets it go, a 0 passes the next check as well and counts as a success.
      if (status === 0) await new Promise<void>((resolve) => (reply = resolve));
      if (status) throw typeof status === 'number' ? { status } : status;
      answers.push(aiAnswer);
    },
    markSaved: (_, roundNum) => marked.push(roundNum),
  });
  const show = async (...rows: SavableRound[]) => {
    // `saved` comes last in the spread and so overrides what the test put into the row.
    const shown = rows.map((row) => ({ ...row, saved: marked.includes(row.roundNum) }));
    scheduler.sync('interview', shown);
    // Long enough for the second try after 300 ms, but shorter than QA_SAVE_AGAIN_MS, so the
    // lane's later tries stay out of it.
    await clock.advance(1000);
  };
  // `reply` is wrapped because the variable is assigned anew when a save hangs; handing it out
  // directly would fix the empty function.
  return { clock, scheduler, posted, marked, show, saved: () => answers, reply: () => reply() };
}

test('rounds are saved once and in order; one that still answers holds back the later ones', async () => {
  const { show, posted, marked } = floatingWindow();
  // The newest row comes first, as the order of saving must follow `roundNum` and not the rows.
  await show(round(3), round(2, { isAnswering: true }), round(1));
  expect(posted).toEqual([1]);
  await show(round(3), round(2), round(1));
  expect({ posted, marked }).toEqual({ posted: [1, 2, 3], marked: [1, 2, 3] });
});

test('a saved round is saved again only with another question or a new whole answer', async () => {
  const { show, saved, scheduler } = floatingWindow();
  // An answer that equals its `partialAnswer` is not yet whole, even with `isAnswering` gone.
  const half = { answer: '新的一', partialAnswer: '新的一' };
  const states: Partial<SavableRound>[] = [
    {},
    { aiLatencyMs: 900 },
    { answer: '', isAnswering: true },
    { answer: '新', isAnswering: true },
    half,
    { ...half, answer: '断了', errored: true },
    { answer: ' ' },
    { question: '补充过的', answeredQuestion: '问题 1' },
    { question: '听准了的' },
    { answer: '新的一段' },
  ];
  const counts: number[] = [];
  for (const state of states) {
    await show(round(1, state), round(2));
    counts.push(saved().length);
  }
  // The eighth state adds nothing, since `answeredQuestion` still names the saved question. The
  // ninth posts 回答 1 again under its new question, the tenth the new answer.
  expect(counts).toEqual([2, 2, 2, 2, 2, 2, 2, 2, 3, 4]);
  expect(saved()).toEqual(['回答 1', '回答 2', '回答 1', '新的一段']);
  expect(scheduler.unsaved('interview')).toEqual([]);
});

test.each([
  ['is refused', 400, []],
  ['fails each time', 500, ['新的']],
  ['hangs', 0, ['新的']],
])('a second save that %s holds up neither the others nor the end', async (_, status, left) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const statuses: Record<number, number[]> = {};
  const { show, scheduler, marked } = floatingWindow(statuses);
  await show(round(1));
  // Set only now, so that the first save of round 1 gets through and the failures hit the second.
  statuses[1] = Array(99).fill(status);
  // `drain` gets these rows directly, without the `saved` that `show` fills in, so round 1 states
  // it itself.
  const rows = [round(1, { answer: '新的', saved: true }), round(2)];
  await show(...rows);
  expect(marked).toEqual([1, 2]);
  // The clock stands still here, so `drain` would not settle if it waited for the hanging save.
  // The newer words are not handed over; `unsaved` alone still tells of them.
  expect(await scheduler.drain('interview', rows)).toEqual([]);
  expect(scheduler.unsaved('interview').map(({ answer }) => answer)).toEqual(left);
});

test('words that are put back while others are on their way have to be saved again', async () => {
  const statuses: Record<number, number[]> = {};
  const { scheduler, show } = floatingWindow(statuses);
  await show(round(1));
  statuses[1] = [0];
  await show(round(1, { question: '听错的' }));
  await show(round(1));
  // The server has had these very words, but the save on its way may still put 听错的 over them, so
  // they count as unsaved.
  expect(scheduler.unsaved('interview')).toMatchObject([round(1)]);
});

test('an old answer that gets through after its successor is replaced again', async () => {
  const { clock, scheduler, show, reply } = floatingWindow({ 1: [0] });
  await show(round(1));
  const renewed = [round(1, { answer: '新的' })];
  const left = scheduler.drain('interview', renewed);
  await clock.advance(15_000);
  expect(await left).toEqual(renewed);
  scheduler.acknowledge('interview', renewed);
  expect(scheduler.unsaved('interview')).toEqual([]);
  // The old save succeeds after the handover and leaves 回答 1 behind, so the acknowledged answer is
  // due once more.
  reply();
  await clock.advance(0);
  expect(scheduler.unsaved('interview')).toMatchObject(renewed);
});

test.each<Partial<SavableRound>>([
  { errored: true },
  { answer: '' },
  { sourceType: 'screenshot', isAnswering: true },
  { knowledgeManaged: true, isAnswering: true },
])('a round with %j is neither saved nor handed over, and holds nothing back', async (more) => {
  const { show, posted, scheduler } = floatingWindow();
  const rows = [round(1, more), round(2)];
  await show(...rows);
  // An ordinary round that still answers would hold back round 2; one from a screenshot or with
  // `knowledgeManaged` does not.
  expect(posted).toEqual([2]);
  expect(await scheduler.drain('interview', rows)).toEqual([]);
});

test('the end waits for a save that is tried again after 300 ms, and for those behind it', async () => {
  const { clock, scheduler, posted } = floatingWindow({ 1: [503] });
  // These rows never went through `sync`; `drain` posts them itself.
  const left = scheduler.drain('interview', [round(1), round(2)]);
  await clock.advance(299);
  expect(posted).toEqual([1]);
  await clock.advance(1);
  expect({ left: await left, posted }).toEqual({ left: [], posted: [1, 1, 2] });
});

test.each([[[503, 503]], [[429, 429]], [[401, 401]], [[503, 400]]])(
  'a round that failed with %j is tried again with the next one, and before long without it',
  async (statuses) => {
    // Four failures make two turns of two tries each, so the fifth post is the first to succeed.
    const { clock, show, posted, marked } = floatingWindow({ 1: [...statuses, ...statuses] });
    await show(round(1));
    await show(round(1), round(2, { isAnswering: true }));
    // Round 2 still answers, and so gives round 1 no new turn.
    expect(posted).toEqual([1, 1]);
    await show(round(1), round(2));
    expect({ posted, marked }).toEqual({ posted: [1, 1, 1, 1, 2], marked: [2] });
    await clock.advance(QA_SAVE_AGAIN_MS);
    expect(marked).toEqual([2, 1]);
  },
);

test('after each pause one of those that failed is tried, and one that goes on failing holds up no other', async () => {
  const { clock, show, posted } = floatingWindow({
    1: Array(99).fill(500),
    2: [429, 429],
    3: [503, 503],
  });
  await show(round(1), round(2), round(3));
  // Empties the array that the helper goes on writing to; a new array would stay empty.
  posted.length = 0;
  const turns: number[][] = [];
  for (let pause = 0; pause < 5; pause++) {
    // The extra 300 ms bring the second try into the same turn.
    await clock.advance(QA_SAVE_AGAIN_MS + 300);
    turns.push(posted.splice(0));
  }
  // Round 1 fails twice and lets 2 and 3 go first, which succeed at once as their failures are
  // used up. Then it is alone and takes each turn.
  expect(turns).toEqual([[1, 1], [2], [3], [1, 1], [1, 1]]);
});

test('a new text of a saved round that fails waits for the next round', async () => {
  const statuses: Record<number, number[]> = {};
  const { clock, show, posted } = floatingWindow(statuses);
  await show(round(1));
  statuses[1] = Array(99).fill(500);
  await show(round(1, { answer: '新的' }));
  await clock.advance(3_600_000);
  // The first save and two failed tries; a whole hour adds none, as the server already holds an
  // answer for this round.
  expect(posted).toEqual([1, 1, 1]);
  await show(round(1, { answer: '新的' }), round(2));
  // Round 2 has never been saved and goes before the renewed text of round 1.
  expect(posted.slice(3)).toEqual([2, 1, 1]);
});

test.each([
  new ApiFailure('foreign'),
  new ApiFailure({ status: 405, body: undefined, isPage: true }),
])('a round that a firewall keeps back waits for the next one or the end (%#)', async (page) => {
  const { clock, show, scheduler, posted } = floatingWindow({ 1: Array(9).fill(page) });
  await show(round(1));
  await clock.advance(60_000);
  // Unlike after a 500, the pause alone brings no further try.
  expect(posted).toEqual([1, 1]);
  await show(round(1), round(2));
  await clock.advance(60_000);
  expect(posted.slice(2)).toEqual([1, 1, 2]);
  expect(await scheduler.drain('interview', [round(1), round(2)])).toEqual([round(1)]);
});

test('a round that goes on failing holds up no other, and is handed over as it is by then', async () => {
  const { clock, show, scheduler, saved, marked } = floatingWindow({ 1: Array(99).fill(500) });
  await show(round(1), round(2));
  await show(round(1), round(2), round(3));
  await clock.advance(60_000);
  expect(marked).toEqual([2, 3]);

  const rows = [round(1, { answer: '改过' }), round(2), round(3), round(4, { isAnswering: true })];
  const left = scheduler.drain('interview', rows);
  await clock.advance(300);
  // Round 1 comes back with 改过 and not with the answer that failed before, and round 4 although
  // its answer is unfinished.
  expect(await left).toEqual([rows[0], rows[3]]);
  scheduler.acknowledge('interview', rows);
  expect(await scheduler.drain('interview', rows)).toEqual([]);
  expect(saved()).toEqual(['回答 2', '回答 3']);
});

test('the second try takes the answer that has come meanwhile, or the old one while a new one is written', async () => {
  const { clock, scheduler, saved } = floatingWindow({ 1: [503], 2: [503] });
  scheduler.sync('interview', [round(1), round(2)]);
  // Falls between the failure and the second try at 300 ms, so that try finds 改过.
  await clock.advance(100);
  scheduler.sync('interview', [round(1, { answer: '改过' }), round(2)]);
  await clock.advance(300);
  // Round 2 has failed once by now. Its next try must not send 半, so it falls back on 回答 2.
  scheduler.sync('interview', [round(2, { answer: '半', isAnswering: true })]);
  await clock.advance(QA_SAVE_AGAIN_MS);
  expect(saved()).toEqual(['改过', '回答 2']);
  scheduler.sync('interview', [round(2, { answer: '整段' })]);
  await clock.advance(0);
  expect(saved()).toEqual(['改过', '回答 2', '整段']);
});

test('an answer that broke off is saved once the next is there, or at the end; a whole one replaces it', async () => {
  const { scheduler, show, saved, marked } = floatingWindow();
  const broken = { errored: true, answer: '断了', partialAnswer: '先去重' };
  const rows = [round(1, broken), round(2, { isAnswering: true })];
  await show(...rows);
  expect(saved()).toEqual([]);
  expect(await scheduler.drain('interview', rows)).toEqual(rows);
  // For a broken answer the words that count are in `partialAnswer`, not in `answer`.
  expect(inflightQa(round(1, broken)).answer).toBe('先去重');

  scheduler.takeBack('interview');
  await show(round(1, broken), round(2));
  // A new attempt that breaks off at the same words must not post them a second time.
  await show(round(1, { isAnswering: true, answer: '', partialAnswer: '先去重' }), round(2));
  await show(round(1, broken), round(2));
  await show(round(1), round(2));
  // The broken answer goes out before round 2 but marks nothing; round 1 is marked only with its
  // whole answer, hence [2, 1].
  expect({ saved: saved(), marked }).toEqual({
    saved: ['先去重', '回答 2', '回答 1'],
    marked: [2, 1],
  });
});

test('at the end the first failure is enough; an end that fails leaves the rest to the lane', async () => {
  const { clock, show, scheduler, posted, marked } = floatingWindow({ 1: [503, 503] });
  // The end has cut off the last answer.
  const rows = [round(1), round(2), round(3, { isAnswering: true })];
  const left = scheduler.drain('interview', rows);
  await clock.advance(300);
  expect(await left).toEqual(rows);
  await show(...rows);
  // Round 2 was never tried, and `show` posted nothing either: after `drain` the rounds belong to
  // the end.
  expect(posted).toEqual([1, 1]);

  // From here the lane may save them again, even round 3, whose row still says that it is
  // answering.
  scheduler.takeBack('interview');
  // The window still shows it as it was cut off, and says so with every change.
  await show(...rows);
  await clock.advance(QA_SAVE_AGAIN_MS);
  expect(marked.toSorted()).toEqual([1, 2, 3]);
});

test('the end waits no longer than 15 s for a save that hangs, and then takes its round too', async () => {
  const { clock, show, scheduler } = floatingWindow({ 2: [0] });
  const rows = [round(1), round(2), round(3)];
  await show(...rows);
  const taken: SavableRound[][] = [];
  const drained = scheduler.drain('interview', rows).then((left) => taken.push(left));
  // `show` has already used up 1,000 ms, and 13,999 + 1 more make 15,000: the limit runs from the
  // start of the save, not from the call of `drain`.
  await clock.advance(13_999);
  expect(taken).toEqual([]);
  await clock.advance(1);
  await drained;
  // Round 3 waited behind the hanging save and is handed over with it.
  expect(taken).toEqual([[round(2), round(3)]]);

  scheduler.acknowledge('interview', [round(2), round(3)]);
  expect(await scheduler.drain('interview', rows)).toEqual([]);
});

test('a round that was handed over is not posted by the lane when its answer ends', async () => {
  const { show, scheduler, posted } = floatingWindow();
  // The handover counts as soon as `drain` has returned the round, without any `acknowledge`.
  await scheduler.drain('interview', [round(1, { isAnswering: true })]);
  await show(round(1));
  expect(posted).toEqual([]);
});

test('a round that the server refuses twice for good is logged and passed over', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { show, scheduler, posted, marked } = floatingWindow({ 1: [400, 400] });
  await show(round(1), round(2));
  expect({ posted, marked }).toEqual({ posted: [1, 1, 2], marked: [2] });
  // A refused round is not handed over either.
  expect(await scheduler.drain('interview', [round(1), round(2)])).toEqual([]);
  expect(logged).toHaveBeenCalledWith('[QASave] round 1 refused (400), passed over');
});

test('only a believable latency is sent', () => {
  const sent = [0, 1.5, 600_000, 600_001, undefined].map(
    (aiLatencyMs) => savePayload(round(1, { aiLatencyMs })).aiLatencyMs,
  );
  // 0, a fraction and 600,001 are left out rather than rounded or cut down; 600,000 itself still
  // passes.
  expect(sent).toEqual([undefined, undefined, 600_000, undefined, undefined]);
});
