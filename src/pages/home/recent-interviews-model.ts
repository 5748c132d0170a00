/*
 * Turns an interview record into the ready-to-print texts of one row, so the component that draws
 * it needs no rules for missing data. recentRow fills in the plain fields and leaves the date and
 * the score to its two helpers.
 */
import type { InterviewRecord } from '#shared/api/interview';
import { formatScore, type ScoreTier, scoreTier } from '#shared/interview/score';
import { t } from '#shared/text/i18n';

export interface RecentRow {
  id: string;
  /** Stands for the company in place of its logo. */
  initial: string;
  company: string;
  position: string;
  round: string;
  date: string;
  /**
   * Undefined means not scored; a score without a tier is a first practice.
   */
  score: { text: string; tier?: ScoreTier } | undefined;
}

export function recentRow(interview: InterviewRecord): RecentRow {
  const { id, company, position, round, startedAt } = interview;
  // Destructuring a string takes a whole code point, so a character outside the basic plane isn't
  // cut in half. With neither name it is empty.
  const [initial = ''] = company || position;
  return {
    id,
    initial,
    company: company || t('home.recent.noCompany'),
    position,
    round,
    date: dateText(startedAt),
    score: scoreOf(interview),
  };
}

function dateText(startedAt: string): string {
  const started = new Date(startedAt);
  // An unreadable date would otherwise print as "Invalid Date".
  return Number.isNaN(started.getTime()) ? '' : started.toLocaleDateString('zh-CN');
}

function scoreOf({ report, isFirstPractice }: InterviewRecord): RecentRow['score'] {
  const score = report?.overallScore;
  // Loose equality catches a missing report as well as a null score, yet lets 0 through.
  if (score == null) return undefined;
  // A first practice is there to be done, not to be judged.
  if (isFirstPractice) return { text: t('practice.report.firstTag') };
  return { text: t('home.recent.score', { score: formatScore(score) }), tier: scoreTier(score) };
}
