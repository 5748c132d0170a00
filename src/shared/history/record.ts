import type { InterviewRecord } from '#shared/api/interview';
import { isReviewPending } from '#shared/interview/review-prompt';
import { formatScore, readScore } from '#shared/interview/score';
import { t } from '#shared/text/i18n';

/** How a stored interview is named and where it opens, wherever it is listed. */

const PRACTICE_ROUND_LEAD = /^(?:模拟面试|模拟练习)\s*·\s*/;

type ScoreCell =
  | { kind: 'score'; score: number; text: string }
  | { kind: 'first-practice' }
  | { kind: 'review-pending' }
  | { kind: 'none'; text: string };

export function historyRecordRoute(
  record: Pick<InterviewRecord, 'id' | 'mode' | 'status'>,
): string {
  const { id, mode, status } = record;
  if (mode !== 'PRACTICE') return `/history/${id}`;
  return status === 'IN_PROGRESS' ? `/practice/session/${id}` : `/practice/report/${id}`;
}

/** A practice counts out of 100, a live interview out of ten. */
function historyScoreText({ mode }: Pick<InterviewRecord, 'mode'>, score: number): string {
  return mode === 'PRACTICE' ? String(Math.round(score)) : formatScore(score);
}

/** A practice has a tag that says what it is, so its round needn't. */
export function historyRoundLabel({
  mode,
  round,
}: Pick<InterviewRecord, 'mode' | 'round'>): string {
  return (mode === 'PRACTICE' && round.replace(PRACTICE_ROUND_LEAD, '')) || round;
}

export function scoreCell(record: InterviewRecord): ScoreCell {
  const { mode, status, report, isFirstPractice, _count } = record;
  const isPractice = mode === 'PRACTICE';
  if (isPractice && report?.noAnswers) return { kind: 'none', text: t('history.noAnswers') };
  const score = readScore(report?.overallScore);
  if (score !== null) {
    if (isPractice && isFirstPractice) return { kind: 'first-practice' };
    return { kind: 'score', score, text: historyScoreText(record, score) };
  }
  const facts = { mode, status, qaCount: _count?.qaRecords ?? 0, hasReport: Boolean(report) };
  if (isReviewPending(facts)) return { kind: 'review-pending' };
  return { kind: 'none', text: isPractice ? '—' : '···' };
}

/** How long it took, or why that can't be said. */
export function statusText(record: Pick<InterviewRecord, 'status' | 'durationSeconds'>): string {
  switch (record.status) {
    case 'IN_PROGRESS':
      return t('history.status.active');
    case 'CANCELLED':
      return t('history.status.cancelled');
    case 'COMPLETED': {
      const n = Math.floor((record.durationSeconds ?? 0) / 60);
      return n < 1 ? t('history.status.underMinute') : t('history.status.minutes', { n });
    }
    default:
      return t('history.status.unknown');
  }
}
