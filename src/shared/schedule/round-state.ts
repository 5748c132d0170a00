/*
 * Puts a round's status, result and end time into one state, and that state into words.
 * `roundState` is the coarse answer; `roundStateText` names the finer cases first and leaves the
 * rest to it. `statusBadge` goes by the status instead and tells no outcome. Time comes in as
 * `nowMs`, so a round changes its state without being saved.
 */
import { t } from '#shared/text/i18n';
import { isCalledOff, needsResult, type Round, type ScheduleResult } from './round';

type RoundState = 'passed' | 'failed' | 'cancelled' | 'awaiting' | 'booked';

interface StatusBadge {
  text: string;
  tone: 'booked' | 'done' | 'muted';
}

export const RESULT_TEXTS: Readonly<Record<ScheduleResult, string>> = {
  PENDING: t('schedule.status.awaiting'),
  PASSED: t('schedule.status.passed'),
  FAILED: t('schedule.status.failed'),
  WITHDRAWN: t('schedule.status.withdrawn'),
};

/**
 * The result is looked at before the status, so a cancelled round that was marked as passed is
 * still "passed".
 */
export function roundState(round: Round, nowMs: number): RoundState {
  if (round.result === 'PASSED') return 'passed';
  if (round.result === 'FAILED' || round.result === 'WITHDRAWN') return 'failed';
  if (isCalledOff(round) || round.status === 'NO_SHOW') return 'cancelled';
  return needsResult(round, nowMs) ? 'awaiting' : 'booked';
}

/** The state, in the most exact word that there is for it. */
export function roundStateText(round: Round, nowMs: number): string {
  // These three come first because `roundState` folds them into "failed" and "cancelled".
  if (round.result === 'WITHDRAWN') return RESULT_TEXTS.WITHDRAWN;
  if (round.status === 'NO_SHOW') return t('schedule.status.noShow');
  if (round.status === 'RESCHEDULED') return t('schedule.status.rescheduled');
  // Each `RoundState` is also the end of a text key, so a new state needs its own
  // `schedule.status` text.
  return t(`schedule.status.${roundState(round, nowMs)}`);
}

/** Whether the round takes or took place, whatever came of it. */
export function statusBadge(round: Round, nowMs: number): StatusBadge {
  switch (round.status) {
    case 'SCHEDULED':
      return needsResult(round, nowMs)
        ? { text: t('schedule.status.needResult'), tone: 'muted' }
        : { text: t('schedule.status.booked'), tone: 'booked' };
    case 'DONE':
      return { text: t('schedule.status.done'), tone: 'done' };
    case 'CANCELLED':
      return { text: t('schedule.status.cancelled'), tone: 'muted' };
    case 'RESCHEDULED':
      return { text: t('schedule.status.rescheduled'), tone: 'muted' };
    default:
      return { text: t('schedule.status.noShow'), tone: 'muted' };
  }
}
