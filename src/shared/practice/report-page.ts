/*
 * Prepares what the report page shows around a report: what to do when loading it fails, the line
 * of facts under the title, and the change since an earlier score. Figures that are missing or
 * unreadable become undefined, null or a fallback, so no NaN gets into a text.
 */
import { failureStatus } from '#shared/api/failure-status';
import type { InterviewRecord } from '#shared/api/interview';
import { readScore } from '#shared/interview/score';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { interviewerStyleLabel, practiceTypeLabel } from './config';
import { practiceErrorFromApi } from './errors';
import type { PracticeReportReply, PracticeReportTurn, PracticeSession } from './records';
import { isNoAnswerReport } from './report-view';

/** After these, asking again is no use. */
const TERMINAL_NOTES = new Map<string, TextKey>([
  ['PRACTICE_REPORT_LIMIT', 'practice.reportError.limit'],
  ['PRACTICE_SESSION_ENDED', 'practice.reportError.empty'],
  ['PRACTICE_DISABLED', 'practice.reportError.paused'],
  ['PRACTICE_NOT_FOUND', 'practice.reportError.gone'],
]);

type ReportErrorOutcome =
  { kind: 'terminal'; note: string } | { kind: 'transient' } | { kind: 'failed'; message: string };

export function reportErrorOutcome(error: unknown): ReportErrorOutcome {
  const { code, message } = practiceErrorFromApi(error);
  const note = TERMINAL_NOTES.get(code);
  // Looked up before the status, so a listed code is final even if it comes with 429 or 5xx.
  if (note) return { kind: 'terminal', note: t(note) };
  // 0 stands for a failure without a status; then only the code can make it transient.
  const status = failureStatus(error) ?? 0;
  const passes = code === 'NETWORK' || code === 'CANCELED' || status === 429 || status >= 500;
  if (passes) return { kind: 'transient' };
  return { kind: 'failed', message: message || t('practice.reportError.generic') };
}

/** The line under a report's title: when, what kind, how long, how answered. */
export function reportFacts(
  session: PracticeSession,
  { report, turns }: PracticeReportReply,
  row: InterviewRecord | undefined,
): string {
  const start = new Date(session.startedAt);
  const day = { month: start.getMonth() + 1, day: start.getDate() };
  const planned = session.questionCount ?? 0;
  // Follow-ups aren't counted: three main questions with two follow-ups are 3. If there are none,
  // the planned number is shown.
  const asked = turns.filter(({ followUpIndex }) => followUpIndex === 0).length;
  const duration = formatPracticeDuration(practiceDurationSeconds(row));
  return joinPresent([
    Number.isNaN(start.getTime()) ? '' : t('practice.report.date', day),
    practiceTypeLabel(session.practiceType),
    t('practice.report.styleTag', { style: interviewerStyleLabel(session.interviewerStyle) }),
    isNoAnswerReport(report)
      ? t('practice.report.answeredOfTotal', { answered: 0, n: planned })
      : t('practice.report.questionCount', { n: asked || planned }),
    duration && t('practice.report.duration', { d: duration }),
    practiceAnswerModeLabel(turns),
  ]);
}

function practiceDurationSeconds(row: InterviewRecord | undefined): number | undefined {
  if (!row) return undefined;
  // A row without an end gives NaN here, which the search below passes over.
  const lasted = Math.round((Date.parse(row.endedAt ?? '') - Date.parse(row.startedAt)) / 1000);
  // The recorded duration comes first, and the span from start to end steps in when it is 0 or
  // missing. Neither being positive gives undefined.
  return [row.durationSeconds ?? 0, lasted].find((seconds) => seconds > 0);
}

export function formatPracticeDuration(seconds = 0): string | undefined {
  if (!Number.isFinite(seconds) || seconds <= 0) return undefined;
  // Rounded before it is split, so 59.6 becomes 60 and reads as one minute, not as 60 seconds.
  const whole = Math.round(seconds);
  const [m, s] = [Math.floor(whole / 60), whole % 60];
  if (m === 0) return t('practice.duration.sec', { s });
  return t(s === 0 ? 'practice.duration.min' : 'practice.duration.minSec', { m, s });
}

function practiceAnswerModeLabel(turns: readonly PracticeReportTurn[]): string | undefined {
  // Turns without an input mode, such as skipped ones, decide nothing; if no turn has one, there
  // is no label.
  const modes = new Set(turns.map(({ inputMode }) => inputMode));
  if (modes.has('VOICE'))
    return t(modes.has('TEXT') ? 'practice.mode.mixed' : 'practice.mode.voice');
  return modes.has('TEXT') ? t('practice.mode.typed') : undefined;
}

/** For reports that don't name a previous score: the change since the last one for this position. */
export function previousScoreDelta(
  rows: readonly InterviewRecord[] | undefined,
  sessionId: string,
  overallScore: number,
): number | null {
  const current = rows?.find(({ id }) => id === sessionId);
  if (!rows || !current) return null;
  const startOf = (row: InterviewRecord): number => Date.parse(row.startedAt);
  // NaN marks a row without a readable score. A score of 0 is a real one and stays in the
  // comparison.
  const scoreOf = ({ report }: InterviewRecord): number =>
    readScore(report?.overallScore) ?? Number.NaN;
  const positionOf = (row: InterviewRecord): string => row.position.trim().toLowerCase();
  // "Earlier" is strict, which also keeps the current row out. The filters make a new array, so
  // sorting it newest first leaves the caller's rows in their order.
  const [previous] = rows
    .filter((row) => positionOf(row) === positionOf(current) && startOf(row) < startOf(current))
    .filter((row) => !row.report?.noAnswers && !Number.isNaN(scoreOf(row)))
    .sort((one, other) => startOf(other) - startOf(one));
  // The difference is rounded, not the scores: 81.6 - 70.2 = 11.4 gives 11. NaN covers both a
  // missing predecessor and an overallScore that is no number.
  const delta = previous ? Math.round(overallScore - scoreOf(previous)) : Number.NaN;
  return Number.isNaN(delta) ? null : delta;
}
