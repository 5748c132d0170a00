/*
 * Asks before a résumé is deleted and then carries the deletion out, one request after another. A
 * résumé with tailored versions gets a choice between deleting everything and deleting only the
 * base; any other gets a plain confirmation. Once the requests have ended, well or badly, the
 * dialog closes, and job targets are announced as changed if a tailored version was involved.
 */
import { App } from 'antd';
import { useState } from 'react';
import { isTailoredResume } from '#shared/resumes/resume';
import { deleteOrder, type ResumeGroup } from '#shared/resumes/resume-group';
import { t } from '#shared/text/i18n';
import { notifyJobTargetsChanged } from '../frame/hooks/job-target-refresh';
import { useOpening } from '../frame/hooks/use-opening';
import { useSignedInId, whileSignedIn } from '../frame/hooks/use-signed-in-id';
import { ConfirmDialog } from '../frame/widgets/dialog';
import { OptionRows } from '../frame/widgets/option-rows';
import { deleteResume, readResumesAnew } from './resume-list';

interface DeleteResumeDialogProps {
  /** The résumé in question with its versions; none closes the dialog. */
  group: ResumeGroup | null;
  onClose: () => void;
}

export function DeleteResumeDialog({ group, onClose }: DeleteResumeDialogProps) {
  // The question is drawn from this subject, because `group` is null as soon as the dialog is to
  // close. A new key mounts a new question, which puts `extent` back to 'all' and `busy` to false.
  const { subject, key } = useOpening(group);
  return subject && <Question key={key} {...subject} open={group !== null} onClose={onClose} />;
}

function Question(props: ResumeGroup & { open: boolean; onClose: () => void }) {
  const { resume, tailored, open, onClose } = props;
  const { message } = App.useApp();
  // Asked again after the requests, so that the outcome isn't announced to somebody who has signed
  // in meanwhile.
  const isTheirs = whileSignedIn(useSignedInId());
  const [extent, setExtent] = useState<'all' | 'base'>('all');
  const [busy, setBusy] = useState(false);
  const hasVersions = tailored.length > 0;
  const isTailored = isTailoredResume(resume);

  async function remove(): Promise<void> {
    const versionIds = tailored.map(({ id }) => id);
    setBusy(true);
    try {
      // A refused request throws out of the loop and leaves the rest alone. With two versions of
      // which the second is refused, the first is gone and the base stays.
      for (const id of deleteOrder(resume.id, versionIds, extent === 'all')) await deleteResume(id);
      if (isTheirs()) message.success(t('resume.deleted'));
    } catch {
      const failure = hasVersions ? 'resume.deleteFailedRefresh' : 'resume.deleteFailed';
      if (isTheirs()) message.error(t(failure));
      // Some of them may be gone.
      void readResumesAnew();
    }
    // This runs after a failure too, since some versions may have been deleted before it.
    if (hasVersions || isTailored) notifyJobTargetsChanged();
    onClose();
  }

  const { fileName } = resume;
  const n = tailored.length;
  const dialog = {
    open,
    busy,
    danger: true,
    confirmLabel: t('resume.delete'),
    onConfirm: () => void remove(),
    onCancel: onClose,
  };
  if (!hasVersions) {
    return (
      <ConfirmDialog
        {...dialog}
        title={t(isTailored ? 'resume.deleteTailoredTitle' : 'resume.deleteOk')}
      >
        {t(isTailored ? 'resume.deleteTailoredContent' : 'resume.deleteContent', { fileName })}
      </ConfirmDialog>
    );
  }
  const title = t('resume.deleteBaseTitle', { fileName });
  const withVersions = (
    <span className="qv-resume-danger">{t('resume.deleteWithTailored', { n })}</span>
  );
  return (
    <ConfirmDialog {...dialog} title={title}>
      <p className="qv-resume-delete-note">{t('resume.deleteBaseNote', { n })}</p>
      <OptionRows
        stacked
        aria-label={title}
        disabled={busy}
        value={extent}
        onChange={setExtent}
        options={[
          { value: 'all', label: withVersions },
          { value: 'base', label: t('resume.deleteBaseOnly') },
        ]}
      />
    </ConfirmDialog>
  );
}
