import { App } from 'antd';
import { useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobSourceType, JobTarget } from '#shared/jobs/job-target';
import {
  EMPTY_LINK_FORM,
  type JobExtraction,
  type NewJobForm,
  newJobFault,
  newJobFormFromExtraction,
  newJobRequest,
} from '#shared/jobs/new-job';
import { t } from '#shared/text/i18n';
import { addJob } from '../../frame/api/add-job';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { useIsShown } from '../../frame/hooks/use-is-shown';
import { useLatest } from '../../frame/hooks/use-latest';
import { type FormName, useKeptForm, useRecalledForm } from '../../frame/session/form-memory';

export interface JobImage {
  file: File;
  name: string;
}

/** What a job is being added for: the board, or the tailoring of this résumé. */
export type Purpose = 'board' | { resumeId: string };

/** What stands in the dialog: one input for each way to add a job, and what was read from it. */
interface JobEntry {
  readonly mode: 'paste' | 'image' | 'link';
  readonly text: string;
  readonly image: JobImage | null;
  readonly link: NewJobForm;
  readonly review: NewJobForm | null;
}

const EMPTY: JobEntry = {
  mode: 'paste',
  text: '',
  image: null,
  link: EMPTY_LINK_FORM,
  review: null,
};

/** A new job outlives a login that expires, but not the closing of its dialog. */
export const NEW_JOB_FORM: FormName<{ purpose: Purpose; entry: JobEntry }> = 'new job';

/** One opening of the dialog. */
export function useAddJob(purpose: Purpose, open: boolean, onCreated: (job: JobTarget) => void) {
  const { message } = App.useApp();
  const [entry, setEntry] = useState(useRecalledForm(NEW_JOB_FORM)?.state.entry ?? EMPTY);
  const [doing, setDoing] = useState<'reading' | 'saving' | null>(null);
  const isShown = useIsShown(open);
  const latest = useLatest(entry);
  const change = (fields: Partial<JobEntry>): void => setEntry((now) => ({ ...now, ...fields }));

  const { text, image, link, review } = entry;
  const holdsUnsaved = Boolean(
    text.trim() || image || review || JSON.stringify(link) !== JSON.stringify(EMPTY_LINK_FORM),
  );
  const kept = open && holdsUnsaved ? { purpose, entry } : undefined;
  const forget = useKeptForm(NEW_JOB_FORM, kept, { holdsUnsaved });

  async function recognize(source: JobSourceType, asked: Promise<JobExtraction>): Promise<void> {
    // Another text or picture may stand there by the time of the reply.
    const isWanted = (): boolean => isShown() && latest().text === text && latest().image === image;
    setDoing('reading');
    try {
      const found = await asked;
      if (isWanted()) change({ review: newJobFormFromExtraction(found, source) });
    } catch (error) {
      if (isWanted()) message.error(jobTargetErrorText(error, t('jobs.add.notRecognized')));
    }
    setDoing(null);
  }

  async function create(form: NewJobForm): Promise<void> {
    setDoing('saving');
    try {
      const job = await addJob(newJobRequest(form));
      forget();
      message.success(t('jobs.add.savedToWish'));
      notifyJobTargetsChanged();
      // Who has left the page finds the job on the board, and is left to what they do now.
      if (isShown()) onCreated(job);
    } catch (error) {
      message.error(jobTargetErrorText(error, t('jobs.saveFailed')));
      setDoing(null);
    }
  }

  return {
    entry,
    change,
    holdsUnsaved,
    doing,

    recognizeText(): void {
      if (text.trim()) void recognize('PASTE', api.extractJobFromText(text));
      else message.warning(t('jobs.add.pasteFirst'));
    },

    recognizeImage(): void {
      if (image) void recognize('SCREENSHOT', api.extractJobFromImage(image.file, image.name));
      else message.warning(t('jobs.add.imageFirst'));
    },

    save(form: NewJobForm): void {
      const fault = newJobFault(form);
      if (fault) message.warning(t(fault));
      else void create(form);
    },
  };
}
