import { Button, Input } from 'antd';
import { useState } from 'react';
import { JOB_TEXT_MAX, type JobTarget } from '#shared/jobs/job-target';
import { EMPTY_LINK_FORM } from '#shared/jobs/new-job';
import { type TextKey, t } from '#shared/text/i18n';
import { useUnsavedForm } from '../../frame/before-quit';
import { useOpening } from '../../frame/hooks/use-opening';
import { Dialog } from '../../frame/widgets/dialog';
import { Fields } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { Segments } from '../../frame/widgets/segments';
import { LinkFields, ReviewFields } from './job-fields';
import { JobImageDrop } from './job-image-drop';
import { type JobImage, useAddJob } from './use-add-job';
import './add-job-dialog.css';

/** An advertisement holds more than its description. */
const PASTE_MAX = 2 * JOB_TEXT_MAX.jdContent;

type Mode = 'paste' | 'image' | 'link';

const MODES: readonly [Mode, TextKey][] = [
  ['paste', 'jobs.add.tabPaste'],
  ['image', 'jobs.add.tabImage'],
  ['link', 'jobs.add.tabLink'],
];

interface AddJobDialogProps {
  open: boolean;
  /** Offers only the link form. */
  manualOnly?: boolean;
  onClose: () => void;
  onCreated: (job: JobTarget) => void;
}

/** Adds a job from a text, a picture or a link. Each opening begins empty. */
export function AddJobDialog(props: AddJobDialogProps) {
  const { subject, key } = useOpening(props.open || null);
  return subject && <Steps key={key} {...props} />;
}

function Steps({ open, manualOnly = false, onClose, onCreated }: AddJobDialogProps) {
  const { review, setReview, busy, recognizeText, recognizeImage, save } = useAddJob(
    open,
    onCreated,
  );
  const [chosenMode, setMode] = useState<Mode>('paste');
  const [text, setText] = useState('');
  const [image, setImage] = useState<JobImage | null>(null);
  const [link, setLink] = useState(EMPTY_LINK_FORM);
  const mode = manualOnly ? 'link' : chosenMode;
  const form = review ?? (mode === 'link' ? link : null);
  const holdsUnsaved = Boolean(review || image || text.trim()) || link !== EMPTY_LINK_FORM;
  useUnsavedForm(open && holdsUnsaved);

  function goOn(): void {
    if (form) save(form);
    else if (mode === 'paste') recognizeText(text);
    else recognizeImage(image);
  }

  const inputHint = manualOnly ? 'jobs.add.linkHint' : 'jobs.add.hint';
  const recognizeLabel = busy ? 'jobs.add.recognizing' : 'jobs.add.recognize';
  return (
    <Dialog
      open={open}
      onClose={onClose}
      width={review ? 640 : 560}
      title={t(review ? 'jobs.add.reviewTitle' : 'jobs.add.title')}
      subtitle={t(review ? 'jobs.add.reviewHint' : inputHint)}
      footer={
        <>
          <Button disabled={busy} onClick={review ? () => setReview(null) : onClose}>
            {t(review ? 'jobs.add.prev' : 'common.cancel')}
          </Button>
          <Button type="primary" loading={busy} onClick={goOn}>
            {t(form ? 'jobs.add.saveToWish' : recognizeLabel)}
          </Button>
        </>
      }
    >
      {review ? (
        <ReviewFields form={review} onChange={setReview} />
      ) : (
        <Fields>
          {!manualOnly && (
            <Segments<Mode>
              block
              aria-label={t('jobs.add.title')}
              disabled={busy}
              value={mode}
              onChange={setMode}
              options={MODES.map(([value, label]) => ({ value, label: t(label) }))}
            />
          )}
          <div className="qv-add-job-input">
            {mode === 'paste' && <PasteBox text={text} onChange={setText} />}
            {mode === 'image' && <JobImageDrop image={image} onChange={setImage} />}
            {mode === 'link' && <LinkFields form={link} onChange={setLink} />}
          </div>
        </Fields>
      )}
    </Dialog>
  );
}

function PasteBox({ text, onChange }: { text: string; onChange: (text: string) => void }) {
  return (
    <>
      <Input.TextArea
        autoFocus
        aria-label={t('jobs.jd')}
        placeholder={t('jobs.add.jdPlaceholder')}
        maxLength={PASTE_MAX}
        value={text}
        onChange={({ target }) => onChange(target.value)}
      />
      <Note>{t('jobs.add.jdHelp', { n: text.length, max: JOB_TEXT_MAX.jdContent })}</Note>
    </>
  );
}
