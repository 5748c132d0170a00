/*
 * Draws one card of the résumé library: a base with its tailored versions beneath it, or a
 * tailored version that stands alone. Opening and deleting are handed up to the page, while
 * reparsing, tailoring, exporting and copying come from `useResumeActions`, which each row calls
 * for its own résumé. Whether the versions are unfolded is the card's own state, and a running
 * export is that of its row.
 */
import { DownOutlined, FileTextOutlined, LoadingOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState } from 'react';
import { canReparse, isParsedResume, isTailoredResume, type Resume } from '#shared/resumes/resume';
import { type ResumeGroup, shortTimeText } from '#shared/resumes/resume-group';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { shortDate } from '#shared/time/local-time';
import { AigcBadge } from '../frame/widgets/aigc-badge';
import { RowMark } from '../frame/widgets/list';
import { MoreMenu } from '../frame/widgets/more-menu';
import { Tag } from '../frame/widgets/tag';
import type { Tone } from '../frame/widgets/tone';
import { PdfAigcHint } from './resume-export';
import { useResumeActions } from './use-resume-actions';

type Badge = readonly [text: TextKey, tone: Tone];

/**
 * Stands in for whatever status `BADGES` lacks, so a résumé that waits and one with a status
 * unknown here look the same.
 */
const PENDING_BADGE: Badge = ['resume.status.pending', 'neutral'];
const BADGES = new Map<string, Badge>([
  ['PARSING', ['resume.status.parsing', 'warning']],
  ['COMPLETED', ['resume.status.done', 'success']],
  ['FAILED', ['resume.status.failed', 'error']],
]);

/**
 * Opening needs just the id. Deleting hands over the group, because the question to ask depends on
 * whether there are versions.
 */
interface RowVerbs {
  onOpen: (resumeId: string) => void;
  onDelete: (group: ResumeGroup) => void;
}

interface ResumeCardProps extends RowVerbs {
  group: ResumeGroup;
  offersJobs: boolean;
  /** Says how many tailored versions there are, even where there is none. */
  countsVersions: boolean;
}

export function ResumeCard(props: ResumeCardProps) {
  const { group, countsVersions, onOpen, onDelete } = props;
  const { resume, tailored } = group;
  // Where `countsVersions` is false there is no button to fold with, so the versions stay visible
  // as they start.
  const [isUnfolded, setUnfolded] = useState(true);
  const verbs = { onOpen, onDelete };
  // False without versions even while `isUnfolded` is true, so that `aria-expanded` doesn't
  // announce an empty list as open.
  const showsVersions = isUnfolded && tailored.length > 0;

  // A version heads its own group when its base is not there, for instance after only the base was
  // deleted. It gets neither a count of versions nor the actions of a base.
  if (isTailoredResume(resume)) {
    return (
      <li className="qv-resume-card">
        <TailoredRow resume={resume} standsAlone {...verbs} />
      </li>
    );
  }
  return (
    <li className="qv-resume-card">
      <BaseRow {...props} />
      {countsVersions && (
        <div className="qv-resume-versions" data-empty={tailored.length === 0}>
          <button
            type="button"
            disabled={tailored.length === 0}
            aria-expanded={showsVersions}
            onClick={() => setUnfolded(!isUnfolded)}
          >
            {t('resume.tailoredCount', { n: tailored.length })}
            {tailored.length > 0 && <DownOutlined aria-hidden />}
          </button>
        </div>
      )}
      {showsVersions && tailored.map((one) => <TailoredRow key={one.id} resume={one} {...verbs} />)}
    </li>
  );
}

function BaseRow({ group, offersJobs, onOpen, onDelete }: ResumeCardProps) {
  const { resume } = group;
  const { reparse, tailorForJob } = useResumeActions(resume);
  const [status, tone] = BADGES.get(resume.parseStatus) ?? PENDING_BADGE;
  // The middle entry is null for a résumé that can't be reparsed, so the menu has to accept gaps
  // among its items.
  const menu = [
    { key: 'detail', label: t('resume.viewDetail'), onClick: () => onOpen(resume.id) },
    canReparse(resume) ? { key: 'reparse', label: t('resume.reparse'), onClick: reparse } : null,
    { key: 'delete', label: t('resume.delete'), danger: true, onClick: () => onDelete(group) },
  ];
  // The type shown is what follows the last dot, in capitals: 'cv.pdf' gives PDF. A name that ends
  // in a dot leaves an empty string, which only `||` and not `??` replaces with FILE.
  return (
    <div className="qv-row qv-resume-base">
      <span className="qv-resume-type" aria-hidden>
        <span>{resume.fileName.split('.').at(-1)?.toUpperCase() || 'FILE'}</span>
      </span>
      <div className="qv-row-text">
        <OpeningName resume={resume} onOpen={onOpen} />
        <div className="qv-row-detail">{shortDate(resume.createdAt)}</div>
      </div>
      <div className="qv-row-end">
        <Tag tone={tone} role="status">
          {resume.parseStatus === 'PARSING' && <LoadingOutlined aria-hidden />}
          {t(status)}
        </Tag>
        {offersJobs && isParsedResume(resume) && (
          <Button size="small" onClick={tailorForJob}>
            {t('resume.tailorForJob')}
          </Button>
        )}
        <MoreMenu label={t('resume.moreActions')} items={menu} />
      </div>
    </div>
  );
}

/**
 * Serves both the versions under a base and a version on its own; `standsAlone` changes just the
 * mark in front and the `data-alone` attribute.
 */
function TailoredRow(props: RowVerbs & { resume: Resume; standsAlone?: boolean }) {
  const { resume, standsAlone, onOpen, onDelete } = props;
  const { exportPdf, copyText, openJob } = useResumeActions(resume);
  const [isExporting, setExporting] = useState(false);
  // A résumé without an update time goes by its creation time. If no text comes of it, the detail
  // line has only the hint.
  const time = shortTimeText(resume.updatedAt ?? resume.createdAt);

  function exportOnce(): void {
    // The button and the menu entry both lead here. The button shows that it is busy, but the menu
    // entry can still be pressed, and this keeps it from starting a second export.
    if (isExporting) return;
    setExporting(true);
    // However the export ends, the flag is cleared, so that another try is possible after a
    // failure.
    void exportPdf().finally(() => setExporting(false));
  }

  // The version is passed as a group without versions. The delete dialog then asks its plain
  // question and deletes this one résumé, not its siblings or its base.
  const remove = () => onDelete({ resume, tailored: [] });
  // The last entry can't be pressed: it is there to say why a version has no reparse entry. The
  // one for the job is disabled when the version has no job target.
  const menu = [
    { key: 'export', label: t('resume.exportPdf'), onClick: exportOnce },
    { key: 'copy', label: t('resume.copyText'), onClick: copyText },
    { key: 'job', label: t('resume.openJobMenu'), disabled: !resume.jobTargetId, onClick: openJob },
    { key: 'delete', label: t('resume.delete'), danger: true, onClick: remove },
    { type: 'divider' as const },
    { key: 'note', label: t('resume.noReparseTailored'), disabled: true },
  ];
  return (
    <div className="qv-row qv-resume-tailored" data-alone={standsAlone}>
      {standsAlone && <RowMark icon={<FileTextOutlined />} size={44} />}
      <div className="qv-row-text">
        <div className="qv-resume-tailored-name">
          <Tag>{t('resume.tailoredTag')}</Tag>
          <AigcBadge />
          <OpeningName resume={resume} onOpen={onOpen} />
        </div>
        <div className="qv-row-detail">
          {joinPresent([time && t('resume.updatedAt', { time }), t('resume.usableHint')])}
        </div>
        <PdfAigcHint />
      </div>
      <div className="qv-row-end">
        <Button size="small" loading={isExporting} onClick={exportOnce}>
          {t('resume.exportPdf')}
        </Button>
        {resume.jobTargetId && (
          <Button size="small" onClick={openJob}>
            {t('resume.openJob')}
          </Button>
        )}
        <MoreMenu label={t('resume.tailoredMore')} items={menu} />
      </div>
    </div>
  );
}

/** As in every list, the name is the button that the whole row presses. */
function OpeningName({ resume, onOpen }: Pick<RowVerbs, 'onOpen'> & { resume: Resume }) {
  return (
    <button
      type="button"
      className="qv-row-title qv-row-open"
      title={resume.fileName}
      onClick={() => onOpen(resume.id)}
    >
      {resume.fileName}
    </button>
  );
}
