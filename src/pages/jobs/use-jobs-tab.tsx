/*
 * Keeps which view of the jobs page is open, and builds the switcher that both views show. The
 * first tab comes from local storage and from whether a schedule form was left open; later ones
 * come from the switcher or from turnToSchedule.
 */
import { useEffect, useId, useRef, useState } from 'react';
import { readStored, tryToStore } from '#shared/base/page-storage';
import { weekUpcomingCount } from '#shared/schedule/agenda';
import { t } from '#shared/text/i18n';
import { useNow } from '../frame/hooks/use-now';
import { useRecalledForm } from '../frame/session/form-memory';
import { Switcher } from '../frame/widgets/switcher';
import { ROUND_FORM, useJobSchedules } from '../schedule/index';

const JOBS_TAB_KEY = 'qv:jobs-tab';

type JobsTab = 'board' | 'schedule';

/** Which of its two views the jobs page shows. Only what people choose themselves is remembered. */
export function useJobsTab(offersSchedule: boolean) {
  const hasOpenRound = useRecalledForm(ROUND_FORM)?.state !== undefined;
  // Worked out on the first render only. Board needs a stored 'board' and no open round; a first
  // visit, with nothing stored, starts on the schedule.
  const [tab, setTab] = useState<JobsTab>(() =>
    readStored(localStorage, JOBS_TAB_KEY) === 'board' && !hasOpenRound ? 'board' : 'schedule',
  );
  const n = weekUpcomingCount(useJobSchedules(offersSchedule).data?.schedules ?? [], useNow());
  const id = useId();
  const hasJustChosen = useRef(false);

  // Each view draws the switcher anew, and the keyboard would lose its place.
  useEffect(() => {
    // The effect runs after every render, so the flag limits the focus to the one that follows a
    // choice.
    if (!hasJustChosen.current) return;
    hasJustChosen.current = false;
    document.getElementById(id)?.querySelector<HTMLElement>(':checked')?.focus();
  });

  function choose(chosen: JobsTab): void {
    hasJustChosen.current = true;
    setTab(chosen);
    tryToStore(localStorage, JOBS_TAB_KEY, chosen);
  }

  const count = n > 0 ? t('jobs.board.thisWeek', { n }) : undefined;
  return {
    showsSchedule: offersSchedule && tab === 'schedule',
    // Goes past choose, so it neither overwrites the remembered tab nor moves the focus.
    turnToSchedule: (): void => setTab('schedule'),
    switcher: offersSchedule && (
      <Switcher
        id={id}
        aria-label={t('jobs.board.viewLabel')}
        options={[
          { value: 'board', label: t('jobs.board.tabBoard') },
          { value: 'schedule', label: t('jobs.board.tabSchedule'), count },
        ]}
        value={tab}
        onChange={choose}
      />
    ),
  };
}
