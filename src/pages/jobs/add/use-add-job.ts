import { App } from 'antd';
import { useState } from 'react';
import { jobTargetErrorText } from '#shared/jobs/errors';
import type { JobSourceType, JobTarget } from '#shared/jobs/job-target';
import {
  type JobExtraction,
  type NewJobForm,
  newJobFault,
  newJobFormFromExtraction,
  newJobRequest,
} from '#shared/jobs/new-job';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';
import { notifyJobTargetsChanged } from '../../frame/hooks/job-target-refresh';
import { useIsShown } from '../../frame/hooks/use-is-shown';

export interface JobImage {
  file: File;
  name: string;
}

/** The requests of one opening of the dialog, and the form that a recognition has filled. */
export function useAddJob(open: boolean, onCreated: (job: JobTarget) => void) {
  const { message } = App.useApp();
  const [review, setReview] = useState<NewJobForm | null>(null);
  const [busy, setBusy] = useState(false);
  const isShown = useIsShown(open);

  async function recognize(source: JobSourceType, asked: Promise<JobExtraction>): Promise<void> {
    setBusy(true);
    try {
      const found = await asked;
      if (isShown()) setReview(newJobFormFromExtraction(found, source));
    } catch (error) {
      if (isShown()) message.error(jobTargetErrorText(error, t('jobs.add.notRecognized')));
    }
    setBusy(false);
  }

  async function create(form: NewJobForm): Promise<void> {
    setBusy(true);
    try {
      const job = await api.createJobTarget(newJobRequest(form));
      message.success(t('jobs.add.savedToWish'));
      notifyJobTargetsChanged();
      // Who has closed the dialog finds the job on the board, and is left to what they do now.
      if (isShown()) onCreated(job);
    } catch (error) {
      message.error(jobTargetErrorText(error, t('jobs.saveFailed')));
      setBusy(false);
    }
  }

  return {
    review,
    setReview,
    busy,

    recognizeText(text: string): void {
      if (text.trim()) void recognize('PASTE', api.extractJobFromText(text));
      else message.warning(t('jobs.add.pasteFirst'));
    },

    recognizeImage(image: JobImage | null): void {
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
