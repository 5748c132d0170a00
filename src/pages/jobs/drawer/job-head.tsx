/*
 * Lets the user set a job's status, open its application link in the browser and read a short hint
 * on where it stands. A picked status shows at once and covers the job's own until the update has
 * settled; the hint keeps following the job itself.
 */
import { App, Button, Select } from 'antd';
import { useState } from 'react';
import { jobStatusText } from '#shared/jobs/board';
import { BOARD_STATUSES, type JobTarget } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { monthDay } from '#shared/time/local-time';
import { tryCore } from '../../frame/bridge';
import { StatusName } from '../status-name';
import type { UpdateJob } from './use-job';

/** Where the application stands, and the way to the page at which it is handed in. */
export function JobHead({ job, update }: { job: JobTarget; update: UpdateJob }) {
  const { message } = App.useApp();
  const { applyUrl } = job;
  /** On its way to the server, which may be slow. */
  const [chosen, setChosen] = useState<Pick<JobTarget, 'status'>>();

  // The object made here marks this one choice. If A is picked and then B, the end of A's update
  // finds B's object and leaves it, so the select does not jump back. Where an update settles
  // without changing the job, the old status shows again.
  async function choose(status: JobTarget['status']): Promise<void> {
    const change = { status };
    setChosen(change);
    await update(change);
    setChosen((now) => (now === change ? undefined : now));
  }

  async function openInBrowser(url: string): Promise<void> {
    const reply = await tryCore('app:open-link', url);
    if (!reply?.ok) message.error(t('jobs.openBrowserFailed'));
  }

  return (
    <div className="qv-job-head">
      <Select
        aria-label={t('jobs.detail.status')}
        virtual={false}
        value={chosen?.status ?? job.status}
        onChange={choose}
        options={BOARD_STATUSES.map((value) => ({ value, label: <StatusName status={value} /> }))}
      />
      {applyUrl && (
        <Button onClick={() => void openInBrowser(applyUrl)}>{t('jobs.detail.apply')}</Button>
      )}
      <span className="qv-job-aside">{hintOf(job)}</span>
    </div>
  );
}

/**
 * The order decides: a WISHLIST job gets the apply hint even if it has a next event, and the last
 * status change is named just when no event is set.
 */
function hintOf({ status, statusChangedAt, nextEventAt, nextEventNote }: JobTarget): string {
  if (status === 'WISHLIST') return t('jobs.detail.applyHint');
  if (!nextEventAt) return joinPresent([jobStatusText(status), monthDay(statusChangedAt)]);
  const event = { date: monthDay(nextEventAt), note: nextEventNote ?? '' };
  return t('jobs.detail.nextEvent', event).trim();
}
