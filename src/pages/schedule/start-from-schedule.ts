import { App } from 'antd';
import { type NavigateFunction, useNavigate } from 'react-router-dom';
import { failureStatus } from '#shared/api/failure-status';
import { jobTargetErrorText } from '#shared/jobs/errors';
import { type JobPrefill, jobPrefill } from '#shared/jobs/prefill';
import { roundName } from '#shared/schedule/round-names';
import { t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { notifyScheduleChanged } from './schedule-events';

const SET_UP_PAGES = { interview: '/interview-config', practice: '/practice' } as const;

type SessionKind = keyof typeof SET_UP_PAGES;

let lastAsked = 0;
let lastOpened = 0;

/**
 * Opens the page before an interview or a practice, filled from a round and its job. What somebody
 * has begun there for that job is gone on with, unless the page `beginsAnew`. Nothing opens over
 * what was asked for later.
 */
export async function startFromSchedule(
  scheduleId: string,
  kind: SessionKind,
  navigate: NavigateFunction,
  { beginsAnew = false } = {},
): Promise<void> {
  lastAsked += 1;
  const asked = lastAsked;
  const round = await api.getJobSchedule(scheduleId);
  const job = await api.getJobTarget(round.jobTargetId);
  if (asked < lastOpened) return;
  lastOpened = asked;
  const prefill: JobPrefill = {
    ...jobPrefill(job, round.resumeId, round.id),
    round: roundName(round),
  };
  await navigate(SET_UP_PAGES[kind], { state: { jobPrefill: prefill, beginsAnew } });
}

/** The same for a button: a failure is told in a toast. */
export function useStartFromSchedule(): (scheduleId: string, kind: SessionKind) => void {
  const navigate = useNavigate();
  const { message } = App.useApp();
  return (scheduleId, kind) => {
    startFromSchedule(scheduleId, kind, navigate).catch((error: unknown) => {
      message.error(jobTargetErrorText(error, t('schedule.openFailed')));
      // The page still offers a round that has been deleted.
      if (failureStatus(error) === 404) notifyScheduleChanged();
    });
  };
}
