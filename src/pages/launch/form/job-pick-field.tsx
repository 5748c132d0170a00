/*
 * Lets the user pick one of their jobs and hands it, read in full, to the form around it. The
 * query supplies the entries of the list; a pick goes to `useJobPick`, which fetches that job by
 * its id and calls `onPick` when the reply is there. The shown value belongs to the parent, so it
 * changes only once the parent has taken the job. Clearing needs no request, and the last entry
 * leads to the jobs page instead of picking anything.
 */
import { CheckOutlined, PlusOutlined } from '@ant-design/icons';
import { useQuery } from '@tanstack/react-query';
import { App, Select } from 'antd';
import { useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { jobStatusText } from '#shared/jobs/board';
import type { JobTarget } from '#shared/jobs/job-target';
import { pickableJobs } from '#shared/jobs/pick-job';
import { jobOptionLabel } from '#shared/jobs/prefill';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { api } from '../../frame/api/api';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { Field } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { Tag } from '../../frame/widgets/tag';
import './form.css';

/** An entry of the list, so that the arrow keys reach it too. */
const ADD_JOB = 'add a job';

type JobName = Pick<JobTarget, 'position' | 'company'>;
/**
 * `status` and `tailoredCount` are optional because an entry made from `fallback` has no more than
 * an id and names.
 */
type ListedJob = JobName &
  Pick<JobTarget, 'id'> &
  Partial<Pick<JobTarget, 'status' | 'tailoredCount'>>;

interface JobPickFieldProps {
  /** The id of the picked job. */
  value: string | null;
  /** What it is called, in case the list lacks it. */
  fallback: JobName | null;
  /** What the pick has filled in. */
  summary: string | null;
  disabled: boolean;
  onPick(job: JobTarget): void;
  onClear(): void;
}

/** Fills a form from one of the user's jobs. It isn't there for somebody who has none. */
export function JobPickField({
  value,
  fallback,
  summary,
  disabled,
  onPick,
  onClear,
}: JobPickFieldProps) {
  const navigate = useNavigate();
  // `all` is an empty list while the first reply is awaited and also when it failed, so the code
  // below needs no case of its own for either.
  const { data: all = [] } = useQuery({
    queryKey: ['account', 'job-target', 'pickable'],
    queryFn: api.listJobTargets,
    // The field is a convenience: a reply that is no list mustn't take the form with it.
    select: (jobs) => (Array.isArray(jobs) ? jobs : []),
    staleTime: 0,
  });
  const { fetching, select } = useJobPick(onPick, onClear);
  const jobs: ListedJob[] = pickableJobs(all);
  // The picked job needs an entry, or the select would have no label for its id. It may be absent
  // from the pickable jobs and still be in the full list, which is therefore tried before
  // `fallback`. The empty `position` stands before the spread so that it holds when `fallback` is
  // null and gives way when it isn't.
  if (value && !jobs.some(({ id }) => id === value)) {
    jobs.unshift(all.find(({ id }) => id === value) ?? { position: '', ...fallback, id: value });
  }
  // Reached with an empty list only when nothing is picked, as the step above adds an entry for a
  // picked job. A form that already has its job thus keeps the field while the list loads or after
  // it fails.
  if (jobs.length === 0) return null;

  const pickedStatus = jobStatusText(jobs.find(({ id }) => id === value)?.status);
  // The entry for adding carries no `job`, which is how `optionRender` tells it from the others.
  // Choosing it navigates without calling `select`, so the current pick isn't touched.
  const addJob = t('interview.jobPick.addJob');
  return (
    <Field
      label={t('interview.jobPick.title')}
      note={t('interview.jobPick.desc')}
      hint={
        value &&
        summary && (
          <span className="qv-job-pick-summary" role="status">
            <CheckOutlined aria-hidden /> {summary}
          </span>
        )
      }
    >
      <Select<string | null, { value: string; label: string; job?: ListedJob; className?: string }>
        value={value}
        placeholder={t('interview.jobPick.none')}
        allowClear
        disabled={disabled}
        loading={fetching}
        virtual={false}
        listHeight={320}
        options={[
          ...jobs.map((job) => ({ value: job.id, label: nameOf(job), job })),
          { value: ADD_JOB, label: addJob, className: 'qv-job-pick-add' },
        ]}
        optionRender={({ data: { job } }) =>
          job ? (
            <JobOption job={job} />
          ) : (
            <span>
              <PlusOutlined aria-hidden /> {addJob}
            </span>
          )
        }
        labelRender={({ label }) => (
          <>
            {label} {pickedStatus && <Tag>{pickedStatus}</Tag>}
          </>
        )}
        onChange={(id) => (id === ADD_JOB ? navigate('/jobs') : select(id))}
      />
    </Field>
  );
}

/** A picked job is read whole. Of several quick picks only the last one counts. */
function useJobPick(onPick: (job: JobTarget) => void, onClear: () => void) {
  const { message } = App.useApp();
  const scope = useAsyncViewScope('job-pick-field');
  const [fetching, setFetching] = useState(false);

  async function select(id: string | null): Promise<void> {
    // Begun before the check for an empty id, so that clearing counts as the latest choice too:
    // pick a job, clear the field while it loads, and the late reply is dropped instead of filling
    // the form again.
    const isLatest = scope.begin('pick');
    // For a cleared field this is false, which also ends the spinner of a pick that was overtaken;
    // that one returns before it would do so itself.
    setFetching(Boolean(id));
    if (!id) return onClear();
    // A failed read becomes undefined and ends in the error message. Neither callback is called
    // then, so the form keeps the job it had.
    const job = await api.getJobTarget(id).catch(() => undefined);
    // Must come before the spinner is turned off: by now it belongs to the newer pick, which may
    // still be loading.
    if (!isLatest()) return;
    setFetching(false);
    if (job) onPick(job);
    else void message.error(t('interview.jobPick.loadFailed'));
  }
  return { fetching, select };
}

/**
 * A count of 0 and a missing count both show the note that there is no tailored resume.
 */
function JobOption({ job }: { job: ListedJob }) {
  const { title, sub } = jobOptionLabel(job, jobStatusText(job.status));
  return (
    <div className="qv-job-pick-option">
      <div>
        <strong>{title}</strong>
        <small>{sub}</small>
      </div>
      {job.tailoredCount ? (
        <Tag tone="info">{t('interview.jobPick.hasTailored')}</Tag>
      ) : (
        <Note>{t('interview.jobPick.noTailored')}</Note>
      )}
    </div>
  );
}

function nameOf({ company, position }: JobName): string {
  return joinPresent([company, position]);
}
