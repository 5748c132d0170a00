/*
 * Runs the dialog that adds a job, in one or two steps: a text or picture is recognized and then
 * reviewed, while a link form is saved directly. AddJobDialog decides whether there is anything to
 * show, and Steps lays out the current step. The entry and the running action live in useAddJob;
 * the fields report edits through change. Closing goes through useDiscardQuestion, which is told
 * whether something unsaved is held.
 */
import { Button, Input } from 'antd';
import { JOB_TEXT_MAX, type JobTarget } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import { useOpening } from '../../frame/hooks/use-opening';
import { Dialog } from '../../frame/widgets/dialog';
import { useDiscardQuestion } from '../../frame/widgets/discard-question';
import { Fields } from '../../frame/widgets/field';
import { Note } from '../../frame/widgets/note';
import { Segments } from '../../frame/widgets/segments';
import { LinkFields, ReviewFields } from './job-fields';
import { JobImageDrop } from './job-image-drop';
import { type Purpose, useAddJob } from './use-add-job';
import './add-job-dialog.css';

/** An advertisement holds more than its description. */
const PASTE_MAX = 2 * JOB_TEXT_MAX.jdContent;

/**
 * Pairs each mode with the key of its label. The const assertion keeps the literal types, so the
 * mode chosen in the segments is typed as one of these three.
 */
const MODES = [
  ['paste', 'jobs.add.tabPaste'],
  ['image', 'jobs.add.tabImage'],
  ['link', 'jobs.add.tabLink'],
] as const;

interface AddJobDialogProps {
  /** None closes the dialog. */
  purpose: Purpose | null;
  /** Offers only the link form. */
  manualOnly?: boolean;
  /**
   * Called by way of the discard question, not straight from the cancel button.
   */
  onClose: () => void;
  onCreated: (job: JobTarget) => void;
}

/** Adds a job from a text, a picture or a link. What stands there goes when it is closed. */
export function AddJobDialog(props: AddJobDialogProps) {
  // The subject is kept apart from the purpose, so Steps can still be rendered with open set to
  // false. A changed key mounts Steps anew, which discards its state.
  const { subject, key } = useOpening(props.purpose);
  return subject && <Steps key={key} {...props} purpose={subject} open={props.purpose !== null} />;
}

function Steps(props: AddJobDialogProps & { purpose: Purpose; open: boolean }) {
  const { purpose, open, manualOnly = false, onClose, onCreated } = props;
  // The hook is handed onCreated, so reporting the new job is its task and not that of the buttons
  // here.
  const job = useAddJob(purpose, open, onCreated);
  const { entry, change, doing, holdsUnsaved } = job;
  const { requestClose, questions } = useDiscardQuestion({ open, holdsUnsaved, onClose });
  const { review } = entry;
  // With manualOnly the mode stored in the entry is ignored, not overwritten.
  const mode = manualOnly ? 'link' : entry.mode;
  // The form that is ready to be saved, if there is one. A review comes first, then the link form;
  // in paste and image mode it is null, which means that recognition has to come first.
  const form = review ?? (mode === 'link' ? entry.link : null);
  // Either action blocks the buttons and the mode switch, but the dialog itself is told it is busy
  // only while saving.
  const busy = doing !== null;

  // The main button follows the same test as its label. In paste mode without a review, form is
  // null and the text is recognized; once a review is there, the same button saves it. The
  // previous button sets the review back to null, which returns to the input step.
  function goOn(): void {
    if (form) job.save(form);
    else if (mode === 'paste') job.recognizeText();
    else job.recognizeImage();
  }

  const inputHint = manualOnly ? 'jobs.add.linkHint' : 'jobs.add.hint';
  // Seen only while there is no form, as the button otherwise reads as saving.
  const recognizeLabel = busy ? 'jobs.add.recognizing' : 'jobs.add.recognize';
  return (
    <Dialog
      open={open}
      busy={doing === 'saving'}
      onClose={requestClose}
      width={review ? 640 : 560}
      title={t(review ? 'jobs.add.reviewTitle' : 'jobs.add.title')}
      subtitle={t(review ? 'jobs.add.reviewHint' : inputHint)}
      footer={
        <>
          <Button disabled={busy} onClick={review ? () => change({ review: null }) : requestClose}>
            {t(review ? 'jobs.add.prev' : 'common.cancel')}
          </Button>
          <Button type="primary" loading={busy} onClick={goOn}>
            {t(form ? 'jobs.add.saveToWish' : recognizeLabel)}
          </Button>
        </>
      }
    >
      {review ? (
        <ReviewFields form={review} onChange={(review) => change({ review })} />
      ) : (
        <Fields>
          {!manualOnly && (
            <Segments
              block
              aria-label={t('jobs.add.title')}
              disabled={busy}
              value={mode}
              onChange={(mode) => change({ mode })}
              options={MODES.map(([value, label]) => ({ value, label: t(label) }))}
            />
          )}
          <div className="qv-add-job-input">
            {mode === 'paste' && (
              <PasteBox text={entry.text} onChange={(text) => change({ text })} />
            )}
            {mode === 'image' && (
              <JobImageDrop image={entry.image} onChange={(image) => change({ image })} />
            )}
            {mode === 'link' && (
              <LinkFields form={entry.link} onChange={(link) => change({ link })} />
            )}
          </div>
        </Fields>
      )}
      {questions}
    </Dialog>
  );
}

/**
 * The field accepts twice the length of a description, while the line below counts against the
 * single length. A long advertisement can therefore show a count above the maximum and still be
 * typed.
 */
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
