/*
 * Shows how an application's status has changed and lets the user edit the job's note, its
 * description and its next event. The three texts and the time are bound to the saved-text hook,
 * which gets a key, the value at hand, a function that reads the job anew from the server and one
 * that saves through update. Where scheduled rounds are passed in, they replace the next event and
 * its fields are not mounted.
 */
import { Input } from 'antd';
import dayjs from 'dayjs';
import type { ReactNode } from 'react';
import { jobStatusText } from '#shared/jobs/board';
import {
  hasDescription,
  JOB_TEXT_MAX,
  type JobStatusEvent,
  type JobTarget,
  type JobTargetDetail,
} from '#shared/jobs/job-target';
import { shortTimeText } from '#shared/resumes/resume-group';
import { t } from '#shared/text/i18n';
import { typedInstant } from '#shared/time/typed-time';
import { api } from '../../frame/api/api';
import { useSavedText } from '../../frame/hooks/use-saved-text';
import { DateField } from '../../frame/widgets/date-field';
import { Field, FieldRow, Fields } from '../../frame/widgets/field';
import { StatusName } from '../status-name';
import { Panel } from './panel';
import type { UpdateJob } from './use-job';

interface JobRecordPanelProps {
  job: JobTargetDetail;
  update: UpdateJob;
  /** The job's scheduled rounds, which take the place of its one next event. */
  rounds?: ReactNode;
  /** At the very end. */
  children: ReactNode;
}

/** What has happened to an application, and what the candidate notes of it. */
export function JobRecordPanel({ job, update, rounds, children }: JobRecordPanelProps) {
  const note = useJobText(job, 'note', update);
  const description = useJobText(job, 'jdContent', update);
  // The events are shown in reverse of their stored order; toReversed makes a copy, so the job's
  // own array keeps its order. A rounds value of false or undefined counts as none and brings the
  // next event field back.
  return (
    <Panel>
      {rounds}
      <section className="qv-job-section">
        <h3>{t(rounds ? 'jobs.record.progress' : 'jobs.record.statusChanges')}</h3>
        <ul className="qv-job-rows">
          {job.events.toReversed().map((event) => (
            <li key={`${event.at} ${event.toStatus}`}>
              <div>
                <StatusName status={event.toStatus}>{changeText(event)}</StatusName>
              </div>
              <span className="qv-job-aside">{shortTimeText(event.at)}</span>
            </li>
          ))}
        </ul>
      </section>
      <Fields>
        {!rounds && <NextEventField job={job} update={update} />}
        <Field label={t('jobs.record.note')}>
          <Input.TextArea autoSize={{ minRows: 3, maxRows: 8 }} {...note} />
        </Field>
        <Field label={t(hasDescription(job) ? 'jobs.jd' : 'jobs.record.jdNeeded')}>
          <Input.TextArea autoSize={{ minRows: 5, maxRows: 14 }} {...description} />
        </Field>
        {children}
      </Fields>
    </Panel>
  );
}

function NextEventField({ job, update }: { job: JobTarget; update: UpdateJob }) {
  const note = useJobText(job, 'nextEventNote', update);
  // Formats both the job at hand and the one read anew, so the two can be compared as the same
  // kind of text, down to the minute.
  const shown = ({ nextEventAt }: JobTarget) =>
    nextEventAt && dayjs(nextEventAt).format('YYYY-MM-DD HH:mm');
  const { onChange, ...time } = useSavedText(
    `job ${job.id} nextEventAt`,
    shown(job),
    async () => shown(await api.getJobTarget(job.id)),
    async (typed, tell, check) => {
      // Null clears the event and is passed on as null. Text that gives no instant yields false
      // without calling update, so the stored time is left as it is.
      const nextEventAt = typed && typedInstant(typed);
      const isUnread = typed !== null && !nextEventAt;
      return !isUnread && update({ nextEventAt }, t('jobs.saved'), tell, check);
    },
    { onlyWhole: true },
  );

  // The date field reports a bare value, while the hook's onChange takes the shape of an input
  // event, hence the wrapping.
  return (
    <Field label={t('jobs.record.nextEvent')} hint={t('jobs.record.nextEventHint')}>
      {(control) => (
        <FieldRow>
          <DateField
            {...control}
            kind="dateTime"
            {...time}
            onChange={(value) => onChange({ target: { value } })}
          />
          <Input
            aria-label={t('jobs.record.nextEventPlaceholder')}
            placeholder={t('jobs.record.nextEventPlaceholder')}
            {...note}
          />
        </FieldRow>
      )}
    </Field>
  );
}

function useJobText(
  job: JobTarget,
  name: 'note' | 'jdContent' | 'nextEventNote',
  update: UpdateJob,
) {
  // The key joins job and field, as in "job 7 note" and "job 7 jdContent", which keeps the texts
  // of one job, and of two jobs, apart. The same name picks the value to show, the value read anew
  // and the property to save.
  const field = useSavedText(
    `job ${job.id} ${name}`,
    job[name],
    async () => (await api.getJobTarget(job.id))[name],
    (text, tell, check) => update({ [name]: text }, t('jobs.saved'), tell, check),
  );
  // The result is spread straight onto an input, so the length limit travels with it.
  return { ...field, maxLength: JOB_TEXT_MAX[name] };
}

function changeText({ fromStatus, toStatus }: JobStatusEvent): string {
  // An event without a fromStatus is the job's entry and gets the "joined" text; the others read
  // as old status, arrow, new status.
  const status = jobStatusText(toStatus);
  return fromStatus
    ? `${jobStatusText(fromStatus)} → ${status}`
    : t('jobs.record.joined', { status });
}
