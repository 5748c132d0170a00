import { readScore } from '#shared/interview/score';
import type { PracticeReportReply } from './records';

/** Scores are told as one of five bands, each with what would lead to the next. */
const BANDS = [
  { upTo: 30, comment: '先把每题答完整，多说两句' },
  { upTo: 50, comment: '有方向，下一步讲出具体做法' },
  { upTo: 70, comment: '做法清楚，再补数据和取舍' },
  { upTo: 85, comment: '已经不错，补上验证和复盘' },
  { upTo: Number.POSITIVE_INFINITY, comment: '很扎实' },
];

export const SCORE_BAND_SEGMENTS = BANDS.length - 1;

export type ResultHeadline =
  /** A report from before there were bands. */
  | { kind: 'legacy' }
  | { kind: 'first'; band: number; comment: string }
  | { kind: 'scored'; band: number; comment: string; delta: number | null };

/** From 1 to 5. */
export function practiceScoreBand(score: number): number {
  return BANDS.findIndex(({ upTo }) => score <= upTo) + 1;
}

/** How many segments of a band bar are filled. */
export function scoreBandFill(score: number | null): number | null {
  return score !== null && Number.isFinite(score) ? practiceScoreBand(score) - 1 : null;
}

export function practiceResultHeadline(
  overallScore: number,
  reply: Pick<PracticeReportReply, 'isFirstPractice' | 'overallBand' | 'previousScore'>,
): ResultHeadline {
  const { isFirstPractice, overallBand = 0, previousScore } = reply;
  const knowsBand = overallBand >= 1 && overallBand <= BANDS.length;
  if (!knowsBand && typeof isFirstPractice !== 'boolean') return { kind: 'legacy' };

  const band = knowsBand ? overallBand : practiceScoreBand(overallScore);
  const comment = BANDS[Math.round(band) - 1]?.comment ?? '';
  if (isFirstPractice) return { kind: 'first', band, comment };
  const delta = Math.round(overallScore) - Math.round(readScore(previousScore) ?? Number.NaN);
  return { kind: 'scored', band, comment, delta: Number.isFinite(delta) ? delta : null };
}
