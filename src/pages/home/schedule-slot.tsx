/*
 * Fills the schedule's place on home with one of three things: an error card, the summary of the
 * schedule, or a reminder of a job event. HomeScheduleSlot chooses from the flags of useHome. The
 * summary is computed from props on each render, whereas the reminder fetches the jobs itself and
 * records in localStorage what it has announced. Most clicks lead to /jobs, with router state
 * saying what to open there.
 */
import { BellOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { readStored, tryToStore } from '#shared/base/page-storage';
import type { JobTarget } from '#shared/jobs/job-target';
import { dueReminders, jobReminderKey, reminderText } from '#shared/jobs/reminder';
import { next7DaysUpcomingCount, nextSchedule } from '#shared/schedule/agenda';
import { conflictSummary } from '#shared/schedule/conflicts';
import type { SchedulePanelIntent } from '#shared/schedule/intent';
import { asksForResult } from '#shared/schedule/round';
import { type TextKey, t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { pageClock } from '../frame/time/page-clock';
import { Banner } from '../frame/widgets/banner';
import { LoadErrorCard } from '../frame/widgets/load-error-card';
import type { ScheduleData } from '../schedule/index';
import type { Home } from './use-home';

/** The schedule in three figures; where there is none, the next event of a job. */
export function HomeScheduleSlot(home: Home) {
  const { scheduleVisible, scheduleFailed, schedule, jobsVisible, nowMs, retrySchedule } = home;
  // Tested before visibility, so a failure shows even when it isn't known whether there is a
  // schedule.
  if (scheduleFailed) {
    return <LoadErrorCard compact title={t('schedule.loadFailed')} onRetry={retrySchedule} />;
  }
  // A visible schedule that hasn't arrived leaves the slot empty; the job reminder doesn't step in
  // meanwhile.
  if (scheduleVisible) return schedule && <HomeScheduleSummary {...schedule} nowMs={nowMs} />;
  return jobsVisible && <HomeJobReminderCard nowMs={nowMs} />;
}

function HomeScheduleSummary({
  schedules,
  conflicts,
  pending,
  nowMs,
}: ScheduleData & { nowMs: number }) {
  // The pending list wins when it has entries. Only if it is empty are the rounds searched for
  // ones that ask for a result at this moment.
  const waiting =
    pending.length > 0 ? pending : schedules.filter((round) => asksForResult(round, nowMs));
  // With no result to fill in and no round ahead the summary disappears altogether, conflicts
  // included.
  if (waiting.length === 0 && !nextSchedule(schedules, nowMs)) return null;
  // The clash card appears from a count of 1; the first day only fills its text.
  const { count, firstDay } = conflictSummary(schedules, conflicts, nowMs);
  return (
    <div className="qv-home-summary">
      <SummaryCard
        text={t('schedule.home.next7Count', { n: next7DaysUpcomingCount(schedules, nowMs) })}
        action="schedule.home.viewSchedule"
      />
      {waiting[0] && (
        <SummaryCard
          text={t('schedule.home.pendingCount', { n: waiting.length })}
          action="schedule.agenda.fill"
          intent={{ openScheduleId: waiting[0].id }}
        />
      )}
      {count > 0 && (
        <SummaryCard
          text={t('schedule.home.clash', { day: firstDay ?? '', count })}
          action="schedule.home.adjust"
          isTrouble
        />
      )}
    </div>
  );
}

/**
 * The text is already translated, while the action is a key that SummaryCard translates.
 */
interface SummaryCardProps {
  text: string;
  action: TextKey;
  /** With nothing to open, it leads to the schedule itself, also if the board was open last. */
  intent?: SchedulePanelIntent;
  isTrouble?: boolean;
}

/**
 * The default intent is an empty object, not a missing one, so the state sent to /jobs holds a
 * scheduleIntent in either case.
 */
function SummaryCard({ text, action, intent = {}, isTrouble }: SummaryCardProps) {
  const navigate = useNavigate();
  return (
    <button
      type="button"
      className="qv-card qv-home-line"
      data-trouble={isTrouble}
      onClick={() => navigate('/jobs', { state: { scheduleIntent: intent } })}
    >
      <strong>{text}</strong>
      <span>{t(action)} →</span>
    </button>
  );
}

/** Each event is announced once. */
function HomeJobReminderCard({ nowMs }: { nowMs: number }) {
  const navigate = useNavigate();
  // Undefined both before an event is found and after the banner is closed.
  const [job, setJob] = useState<JobTarget>();

  // Runs once per mount. The event is marked as seen when it is shown, not when it is closed, so
  // leaving the banner open doesn't bring it back on the next visit.
  useEffect(() => {
    // Cleared on unmount. An answer that comes later is dropped before it is marked, so an event
    // nobody saw can still be announced next time.
    let isWanted = true;
    void findDueJob().then((due) => {
      if (!due || !isWanted) return;
      tryToStore(localStorage, jobReminderKey(due), '1');
      setJob(due);
    });
    return () => {
      isWanted = false;
    };
  }, []);

  if (!job) return null;
  return (
    <Banner
      icon={<BellOutlined />}
      title={reminderText(job, nowMs)}
      action={
        <Button size="small" onClick={() => navigate('/jobs', { state: { openJobId: job.id } })}>
          {t('jobs.reminder.prepare')}
        </Button>
      }
      closeLabel={t('jobs.reminder.close')}
      onClose={() => setJob(undefined)}
    />
  );
}

/**
 * Any failure counts as nothing due: a reminder is an extra, and home shows no error for it.
 */
async function findDueJob(): Promise<JobTarget | undefined> {
  try {
    // The value must match the one stored when the banner is shown.
    const isSeen = (key: string): boolean => readStored(localStorage, key) === '1';
    // Takes only the first due event. The others stay unmarked and can have their turn on a later
    // visit.
    return dueReminders(await api.listJobTargets(), isSeen, pageClock.now())[0];
  } catch {
    return undefined;
  }
}
