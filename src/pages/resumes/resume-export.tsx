import { copyAiGenerated } from '#shared/aigc/clipboard';
import { RESUME_PDF_AI_NOTICE, type ResumePdfRequest } from '#shared/resumes/pdf-file';
import { t } from '#shared/text/i18n';
import { tryCore } from '../frame/bridge';
import { Note } from '../frame/widgets/note';

/** Has the core print a résumé and ask the user where to save it. Never fails. */
export async function exportResumePdf(
  request: ResumePdfRequest,
): Promise<'saved' | 'cancelled' | 'failed'> {
  const reply = await tryCore('export:resume-pdf', request);
  if (!reply || reply.error) return 'failed';
  return reply.saved ? 'saved' : 'cancelled';
}

export function copyResumeText(text: string): Promise<boolean> {
  return copyAiGenerated(text, (marked) => navigator.clipboard.writeText(marked));
}

/** Nobody should first learn from an employer what stands at the foot of their résumé. */
export function PdfAigcHint() {
  return <Note>{t('resume.pdfAiHint', { notice: RESUME_PDF_AI_NOTICE })}</Note>;
}
