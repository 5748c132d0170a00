import { App } from 'antd';
import { useLayoutEffect } from 'react';
import { type NavigateFunction, useLocation, useNavigate } from 'react-router-dom';
import { failureStatus } from '#shared/api/failure-status';
import { jobTargetErrorText } from '#shared/jobs/errors';
import { type JobPrefill, jobPrefill } from '#shared/jobs/prefill';
import { roundName } from '#shared/schedule/round-names';
import { t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { notifyScheduleChanged } from './schedule-events';

const SET_UP_PAGES = { interview: '/interview-config', practice: '/practice' } as const;

type SessionKind = keyof typeof SET_UP_PAGES;

/** What was asked for last, until it opens. */
let awaited: string | undefined;
let pagesLeft = 0;

/** For a host of the main window: notes when somebody turns to another page. */
export function useNotingPagesLeft(): void {
  const { pathname } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the path says when a page goes.
  useLayoutEffect(
    () => () => {
      pagesLeft += 1;
    },
    [pathname],
  );
}

/**
 * Opens the page before an interview or a practice, filled from a round and its job. What somebody
 * has begun there for that job is gone on with. Nothing opens once something else has been asked for,
 * or for a button whose page has been left. A reminder's window may have just been opened, and turn
 * to a page by itself.
 */
export async function startFromSchedule(
  scheduleId: string,
  kind: SessionKind,
  navigate: NavigateFunction,
  { fromReminder = false } = {},
): Promise<void> {
  const page = pagesLeft;
  // Whoever presses again and again gets what comes first.
  const asked = [kind, scheduleId, fromReminder].join(' ');
  awaited = asked;
  const round = await api.getJobSchedule(scheduleId);
  const job = await api.getJobTarget(round.jobTargetId);
  if (asked !== awaited || (page !== pagesLeft && !fromReminder)) return;
  awaited = undefined;
  const prefill: JobPrefill = {
    ...jobPrefill(job, round.resumeId, round.id),
    round: roundName(round),
  };
  await navigate(SET_UP_PAGES[kind], { state: { jobPrefill: prefill, fromReminder } });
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
