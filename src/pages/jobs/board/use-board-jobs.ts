/*
 * Reads the job list and lays moves that aren't settled yet over it, so a dropped card changes
 * column before the server has answered.
 */
import { App } from 'antd';
import { useEffect, useEffectEvent, useState } from 'react';
import { dropTarget } from '#shared/jobs/board';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobStatus, JobTarget } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { followJobTargets } from '../../frame/hooks/job-target-refresh';
import { changeJob } from '../change-job';
import { useJobRead } from '../use-job-read';

export interface BoardJobs {
  /** None before the first answer. */
  jobs: JobTarget[] | undefined;
  failed: boolean;
  reload(): Promise<void>;
  /** The card is in its new column at once, and returns if the server doesn't agree. */
  move(jobId: string, to: JobStatus): Promise<void>;
}

type Move = Pick<JobTarget, 'id' | 'status'>;

export function useBoardJobs(isOffered: boolean): BoardJobs {
  const { message } = App.useApp();
  const { data, failed, reload, amend } = useJobRead('all', api.listJobTargets, isOffered);
  // Laid over whatever list arrives meanwhile, which may not know of them yet.
  const [moves, setMoves] = useState<readonly Move[]>([]);
  // Applied in order, so of two moves of one card the later wins. Stays undefined until there is
  // data.
  const jobs = data && moves.reduce(moved, data);

  const readAnew = useEffectEvent(() => void reload());
  useEffect(() => followJobTargets(() => readAnew()), []);

  async function move(id: string, to: JobStatus): Promise<void> {
    const job = jobs?.find((one) => one.id === id);
    // No status comes back for a drop that changes nothing or an unknown job, and then nothing is
    // sent.
    const status = job && dropTarget(job.status, to);
    if (!status) return;
    const wish = { id, status };
    setMoves((all) => [...all, wish]);
    try {
      await changeJob(id, { status });
      amend((list) => moved(list, wish));
    } catch (error) {
      message.error(jobTargetErrorText(error, t('jobs.board.statusFailed')));
    }
    // The wish goes after the reload; removed sooner, it could let an older list show through.
    // After a refusal its removal returns the card.
    await reload();
    // Compares by identity, so a second, equal move of the same card stays.
    setMoves((all) => all.filter((one) => one !== wish));
  }

  return { jobs, failed, reload, move };
}

function moved(jobs: JobTarget[], { id, status }: Move): JobTarget[] {
  return jobs.map((job) => (job.id === id ? { ...job, status } : job));
}
