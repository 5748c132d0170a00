/*
 * Draws the top of the tailoring panel: a select for changing between a job's versions, and a row
 * with the file name and state of the one in hand. Both take a version as final when its
 * finalizedAt is set, or by the finalized flag in the job's own list. Neither keeps state: a
 * choice goes out through onPick.
 */
import { FileTextOutlined } from '@ant-design/icons';
import { Select } from 'antd';
import type { JobTargetDetail } from '#shared/jobs/job-target';
import type { TailoredResume } from '#shared/jobs/tailor';
import type { TailorReview } from '#shared/jobs/tailor-review';
import { shortTimeText } from '#shared/resumes/resume-group';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { AigcBadge } from '../../frame/widgets/aigc-badge';
import { Field } from '../../frame/widgets/field';
import { RowMark } from '../../frame/widgets/list';
import { Tag } from '../../frame/widgets/tag';

/**
 * Shared by the select and the tag, so that both name a state alike.
 */
const stateText = (isFinal: boolean): string =>
  t(isFinal ? 'jobs.tailor.final' : 'jobs.tailor.draft');

interface VersionSwitcherProps {
  job: JobTargetDetail;
  selectedId: string;
  shown: TailoredResume | undefined;
  onPick: (versionId: string) => void;
}

/** There only where there is a choice. */
export function VersionSwitcher({ job, selectedId, shown, onPick }: VersionSwitcherProps) {
  const options = job.tailored.map(({ id, fileName, finalized, createdAt }) => ({
    value: id,
    label: joinPresent([fileName, stateText(finalized), shortTimeText(createdAt)]),
  }));
  // One that was just made is shown before the job has been read anew.
  if (shown && !options.some(({ value }) => value === shown.id)) {
    // With one version listed and another just made, this gives two options, so the select appears
    // at once. The label goes without a time until the job's list has the version.
    const label = joinPresent([shown.fileName, stateText(Boolean(shown.tailor.finalizedAt))]);
    options.unshift({ value: shown.id, label });
  }
  if (options.length < 2) return null;
  return (
    <Field label={t('jobs.tailor.versions')}>
      <Select value={selectedId} onChange={onPick} options={options} />
    </Field>
  );
}

export function VersionHead({ job, review }: { job: JobTargetDetail; review: TailorReview }) {
  const { fileName, tailor } = review.version;
  const isFinal = Boolean(tailor.finalizedAt);
  return (
    <div className="qv-tailor-head">
      <RowMark icon={<FileTextOutlined />} />
      <div className="qv-row-text">
        <div className="qv-row-title" title={fileName}>
          {fileName}
        </div>
        {isFinal && <div className="qv-job-aside">{finalLine(job, review)}</div>}
      </div>
      <AigcBadge />
      <Tag tone={isFinal ? 'success' : 'neutral'}>{stateText(isFinal)}</Tag>
    </div>
  );
}

/**
 * Shown only for a final version. Being reopened outranks the rest; otherwise the line tells
 * whether this is the job's default résumé, followed by the time it was finalized.
 */
function finalLine(job: JobTargetDetail, { version, reopened }: TailorReview): string {
  if (reopened) return t('jobs.tailor.editingNote');
  const state =
    job.defaultResumeId === version.id ? 'jobs.tailor.setAsInterview' : 'jobs.tailor.final';
  return joinPresent([t(state), shortTimeText(version.tailor.finalizedAt)]);
}
