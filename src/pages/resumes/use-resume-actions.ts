/*
 * Gives the handlers for one résumé. Two of them only go to the jobs page, with navigation state
 * that says what to open there. The others reparse, copy or export, and end in a message.
 * Exporting first puts together the request, for which the job may have to be read.
 */
import { App } from 'antd';
import { useNavigate } from 'react-router-dom';
import type { JobsPageState } from '#shared/jobs/page-state';
import { text } from '#shared/resumes/fields';
import { reparseErrorText } from '#shared/resumes/formats';
import { pdfFileName, RESUME_PDF_GENERATOR, type ResumePdfRequest } from '#shared/resumes/pdf-file';
import { resumePlainText } from '#shared/resumes/plain-text';
import type { Resume } from '#shared/resumes/resume';
import { t } from '#shared/text/i18n';
import { ifInTime } from '#shared/time/clock';
import { api } from '../frame/api/api';
import { useSignedInId, whileSignedIn } from '../frame/hooks/use-signed-in-id';
import { pageClock } from '../frame/time/page-clock';
import { copyResumeText, exportResumePdf } from './resume-export';
import { reparseResume } from './resume-list';

/** What is printed is there already, and needn't wait long for the name of its file. */
const JOB_NAME_LIMIT_MS = 2000;

/** What can be done with a résumé without a question first. Each tells the user how it went. */
export function useResumeActions(resume: Resume) {
  const { message } = App.useApp();
  const navigate = useNavigate();
  // Asked again after the reparse, so that its outcome isn't told to somebody who has signed in
  // meanwhile.
  const isTheirs = whileSignedIn(useSignedInId());
  const goToJobs = (state: JobsPageState): void => void navigate('/jobs', { state });

  return {
    tailorForJob: () => goToJobs({ addJobForResumeId: resume.id }),

    openJob(): void {
      // Does nothing for a résumé without a job.
      if (resume.jobTargetId) goToJobs({ openJobId: resume.jobTargetId });
    },

    async reparse(): Promise<void> {
      try {
        await reparseResume(resume.id);
        if (isTheirs()) message.info(t('resume.reparseSubmitted'));
      } catch (error) {
        // The error ends here, so callers needn't catch anything.
        if (isTheirs()) message.error(reparseErrorText(error));
      }
    },

    async copyText(): Promise<void> {
      const plain = resumePlainText(resume.parsedData);
      // With no text to copy the clipboard isn't touched.
      if (!plain) message.info(t('resume.emptyContent'));
      else if (await copyResumeText(plain)) message.success(t('resume.copied'));
      else message.error(t('resume.copyFailed'));
    },

    async exportPdf(): Promise<void> {
      // The request is complete before the export starts, so a slow job name delays it by up to
      // the two seconds of the limit.
      const outcome = await exportResumePdf(await pdfRequest(resume));
      // An outcome other than these two is passed over in silence.
      if (outcome === 'saved') message.success(t('resume.pdfExported'));
      if (outcome === 'failed') message.error(t('resume.pdfFailed'));
    },
  };
}

/** The file is named after the job, as long as that can still be read, and soon. */
async function pdfRequest({
  parsedData,
  fileName,
  jobTargetId,
}: Resume): Promise<ResumePdfRequest> {
  // With no job in hand, the company is left out and the résumé's own file name takes the place of
  // the position.
  const job = jobTargetId
    ? await ifInTime(pageClock, JOB_NAME_LIMIT_MS, api.getJobTarget(jobTargetId))
    : undefined;
  const name = text(parsedData?.basic?.name);
  // A résumé that has no parsed data still gives a request, with empty data and the general title
  // in place of a name.
  return {
    parsedData: parsedData ?? {},
    title: `${name || t('resume.pdfFileName')} · ${RESUME_PDF_GENERATOR}`,
    fileName: pdfFileName(name, job?.company, job?.position ?? fileName),
  };
}
