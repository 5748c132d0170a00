import { Select } from 'antd';
import { useState } from 'react';
import { jobStatusText, matchesQuery } from '#shared/jobs/board';
import { JOB_TEXT_MAX } from '#shared/jobs/job-target';
import { NEW_JOB_TARGET_ID } from '#shared/schedule/draft';
import { jobTitle } from '#shared/schedule/round-names';
import { t } from '#shared/text/i18n';
import { Field } from '../../frame/widgets/field';
import { LineButton } from '../round-controls';
import type { RoundForm, RoundFormHost } from './use-round-form';

interface JobFieldProps {
  form: RoundForm;
  host: RoundFormHost;
}

/** One of the user's jobs, or a new one under the name that was searched for. */
export function JobField({ form, host }: JobFieldProps) {
  const { draft, change, edited, ownJob, reading } = form;
  const { jobs = [], rounds = [] } = host;
  const [search, setSearch] = useState('');
  const newName = search.trim().slice(0, JOB_TEXT_MAX.company) || draft.newCompany;
  const isNew = draft.jobTargetId === NEW_JOB_TARGET_ID;
  const isMatched = !isNew && draft.jobTargetId === reading?.found.jobTargetId;

  const offered = jobs
    .filter((job) => job.status !== 'CLOSED' || job.id === draft.jobTargetId)
    .filter((job) => matchesQuery(job, search))
    .map((job) => {
      const n = rounds.filter(({ jobTargetId }) => jobTargetId === job.id).length;
      const booked = n > 0 ? t('schedule.form.existingRounds', { n }) : '';
      return { value: job.id, label: jobTitle(job), hint: jobStatusText(job.status) + booked };
    });
  const newJob = {
    value: NEW_JOB_TARGET_ID,
    label: t(newName ? 'schedule.form.newJobNamed' : 'schedule.form.newJob', { name: newName }),
    hint: t('schedule.form.newJobHint'),
  };

  function chosenText(): string | null {
    if (isNew) {
      const company = draft.newCompany && t('schedule.form.quotedName', { name: draft.newCompany });
      return t('schedule.form.newJobCompany', { company });
    }
    const job = [...jobs, ownJob].find((one) => one?.id === draft.jobTargetId);
    return job ? jobTitle(job) : draft.jobTargetId;
  }

  const unread = (
    <>
      {t('schedule.form.jobsUnread')}{' '}
      <LineButton onClick={host.onReload}>{t('common.retry')}</LineButton>
    </>
  );
  return (
    <Field
      label={t(edited ? 'schedule.position' : 'schedule.form.companyPosition')}
      recognized={form.isFound('jobTargetId')}
      hint={host.jobs || edited ? isMatched && t('schedule.form.matchedJobs') : unread}
    >
      <Select
        disabled={edited !== undefined}
        placeholder={t('schedule.form.jobSearchPlaceholder')}
        showSearch={{ filterOption: false, searchValue: search, onSearch: setSearch }}
        options={[...offered, newJob]}
        optionRender={({ data }) => (
          <>
            {data.label}
            <div className="qv-round-option-hint">{data.hint}</div>
          </>
        )}
        labelRender={chosenText}
        value={draft.jobTargetId}
        onSelect={(jobTargetId: string | null) => {
          change({
            jobTargetId,
            ...(jobTargetId === NEW_JOB_TARGET_ID && { newCompany: newName }),
          });
          setSearch('');
        }}
      />
    </Field>
  );
}
