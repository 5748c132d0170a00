/*
 * Checks how a report is made ready to be shown: follow-ups are grouped under their main
 * questions, scores are read, the weak spot and the headline are chosen, and durations are put
 * into words. The view tests share viewOf, whose turns and dimensions are awkward on purpose, and
 * each passes only the scores and report fields it is about.
 */
import { expect, test } from 'vitest';
import type { InterviewRecord } from '#shared/api/interview';
import type { PracticeReport, PracticeReportTurn } from './records';
import { formatPracticeDuration, previousScoreDelta } from './report-page';
import { buildReportView, lowestScoredCard, weakSpot } from './report-view';
import { practiceResultHeadline, scoreBandFill } from './score-band';

const turn = (
  id: string,
  seq: number,
  mainIndex: number,
  parentTurnId?: string,
): PracticeReportTurn => ({
  id,
  seq,
  mainIndex,
  followUpIndex: 0,
  question: id,
  ...(parentTurnId && { parentTurnId }),
});

/**
 * Each entry of scores becomes a review with the gap DATA; a turn that isn't named has no review.
 * Fields in more replace the defaults, dimensions as a whole.
 */
function viewOf(scores: Record<string, number>, more: Partial<PracticeReport> = {}) {
  const nothingSaid = { comment: '', betterAnswer: '', fromYourMaterials: null };
  const reviews = Object.entries(scores).map(([turnId, score]) => ({
    turnId,
    score,
    gapTypes: ['DATA'],
    ...nothingSaid,
  }));
  // Out of order by seq. b2 hangs on b1, which hangs on b, and its own mainIndex of 9 is
  // misleading. The parent of orphan isn't in the list, and x and y name each other.
  const turns = [
    turn('b2', 4, 9, 'b1'),
    turn('b', 2, 2),
    turn('a', 1, 1),
    turn('b1', 3, 2, 'b'),
    turn('orphan', 5, 3, 'lost'),
    turn('x', 6, 4, 'y'),
    turn('y', 7, 4, 'x'),
  ];
  // Two dimensions share the lowest score, 0, and two of the five are absent.
  const dimensions = {
    structure: { score: 0 },
    projectDepth: { score: 0 },
    delivery: { score: 74.6 },
  };
  return buildReportView({
    status: 'READY',
    turns,
    report: { overallScore: 70, dimensions, turns: reviews, ...more },
  });
}

test('every follow-up finds its main question, and what leads nowhere is dropped', () => {
  const view = viewOf(
    { b1: 50 },
    {
      topImprovement: { title: '补数字', detail: '', turnId: 'b2' },
      fallbackNotes: ['NO_ANSWERS', 'REPORT_PARTIAL'],
    },
  );
  // b2 comes under b through b1. The orphan stays as a card of its own, but the circle of x and y
  // has no main question and disappears. Only b1 has a review, hence the null for b2.
  expect(
    view.cards.map(({ id, followUps }) => [
      id,
      ...followUps.map((one) => `${one.id} ${one.gapLabel}`),
    ]),
  ).toEqual([['a'], ['b', 'b1 缺数据', 'b2 null'], ['orphan']]);
  // A score of 0 is shown as "0"; only an absent dimension reads as not assessed.
  expect(view.dimensions.map(({ text }) => text)).toEqual(['未评估', '0', '0', '未评估', '74.6']);
  // The advice names b2 but gets the index of its main question, 2 and not 9. Two notes go in and
  // one is left.
  expect([view.topImprovement?.mainIndex, view.notes.length]).toEqual([2, 1]);
  expect(lowestScoredCard(view.cards)?.id).toBe('a');
});

test('a report with its figures as texts is read, without what is no text', () => {
  // The casts let through values that the types forbid: numbers as texts with a unit, and lists
  // with entries that aren't texts.
  const view = viewOf(
    { a: '62分' as never, b: '无法评分' as never },
    {
      overallScore: '62' as never,
      dimensions: { structure: { score: '70.5 分' as never, evidence: [{}, '原话'] as never } },
      strengths: ['有数字', { text: '对象' }, null] as never,
    },
  );
  expect(view).toMatchObject({ overall: 62, strengths: ['有数字'] });
  expect(view.dimensions[1]).toMatchObject({ score: 70.5, text: '70.5', evidence: ['原话'] });
  expect(view.cards.map(({ score }) => score)).toEqual([62, null, null]);
});

test('the weak spot is the first weakest dimension, with the two weakest questions', () => {
  // structure and projectDepth both stand at 0, and the first wins. b and orphan, with 60 each,
  // come before a with 74.
  expect(weakSpot(viewOf({ a: 74, b: 60, orphan: 60 }))).toMatchObject({
    dimension: 'structure',
    practiceType: undefined,
    turns: [{ mainIndex: 2 }, { mainIndex: 3 }],
  });
  // Dimensions at 0 aren't enough: with 75 for the only scored question there is no weak spot.
  expect(weakSpot(viewOf({ a: 75 }))).toBeNull();
});

// 81.6 against 70.2 gives 12 here, which is 82 less 70, while previousScoreDelta gives 11 for the
// same pair. An overallBand of 2 is taken over although the score is high; a 6 lies outside 1 to
// 5, and without isFirstPractice the result is "legacy".
test.for([
  [86, { isFirstPractice: false }, { kind: 'scored', band: 5, comment: '很扎实', delta: null }],
  [81.6, { overallBand: 2, previousScore: 70.2 }, { kind: 'scored', band: 2, delta: 12 }],
  [85, { isFirstPractice: true }, { kind: 'first', band: 4 }],
  [85, { overallBand: 6, previousScore: 70 }, { kind: 'legacy' }],
  [Number.NaN, { isFirstPractice: false, previousScore: 70 }, { kind: 'scored', delta: null }],
] as const)('%d with %j has its headline', ([score, reply, headline]) => {
  expect(practiceResultHeadline(score, reply)).toMatchObject(headline);
});

test('an older report is compared with the last scored practice for the same position', () => {
  // Holds just the fields that previousScoreDelta reads, hence the cast.
  const row = (
    id: string,
    day: number,
    position: string,
    overallScore: number,
    noAnswers = false,
  ) =>
    ({
      id,
      position,
      startedAt: `2026-03-0${day}T08:00:00.000Z`,
      report: { overallScore, noAnswers },
    }) as InterviewRecord;
  // Each row but the last fails for one reason: it is the current one, starts at the same moment,
  // has no answers, is for another position, or is older than the match. " java " matches "Java"
  // once trimmed and in lower case.
  const rows = [
    row('now', 5, 'Java', 81.6),
    row('at the same time', 5, 'Java', 1),
    row('unanswered', 4, 'Java', 0, true),
    row('another position', 3, 'Go', 2),
    row('older', 1, 'Java', 3),
    row('the one', 2, ' java ', 70.2),
  ];
  // "older" is the earliest Java row and has nothing to be compared with; "unlisted" isn't among
  // the rows at all.
  expect(['now', 'older', 'unlisted'].map((id) => previousScoreDelta(rows, id, 81.6))).toEqual([
    11,
    null,
    null,
  ]);
});

test('bands and durations turn at their edges', () => {
  expect([30, 31, 100, null].map(scoreBandFill)).toEqual([0, 1, 4, null]);
  // 59.4 rounds down and stays in seconds, 59.6 becomes a full minute without a "0 秒", and 125 is
  // 2 × 60 + 5.
  expect([0, 59.4, 59.6, 125].map(formatPracticeDuration)).toEqual([
    undefined,
    '59 秒',
    '1 分',
    '2 分 5 秒',
  ]);
});
