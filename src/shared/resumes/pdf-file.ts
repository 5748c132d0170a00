import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import type { ParsedResume } from './resume';

/** Stands at the foot of every page. */
export const RESUME_PDF_AI_NOTICE = '本简历由用户在 AI 辅助下生成';
export const RESUME_PDF_GENERATOR = t('jobs.resume.pdfFooter');

/** For the title, and for the file name as it is asked for. */
export const RESUME_PDF_TITLE_MAX = 200;
const NAME_MAX = 80;
const FORBIDDEN_IN_NAMES = /[\\/:*?"<>|\0]/g;
const EXTENSION = /\.pdf$/i;

export interface ResumePdfRequest {
  parsedData: ParsedResume;
  title: string;
  fileName: string;
}

export type ResumePdfError =
  | 'FORBIDDEN'
  | 'INVALID_REQUEST'
  | 'RENDER_FAILED'
  | 'LABEL_FAILED'
  | 'INVALID_PATH'
  | 'WRITE_FAILED';

export interface ResumePdfReply {
  saved: boolean;
  /** None where the user has cancelled. */
  error?: ResumePdfError;
}

/** "林知夏-云杉智造-前端工程师.pdf" */
export function pdfFileName(name: string, company: string | undefined, position: string): string {
  const parts = [name, company ?? '', position].map((part) =>
    part.replace(FORBIDDEN_IN_NAMES, '').replace(/\s+/g, ' ').trim(),
  );
  return asPdfName(joinPresent(parts, '-'));
}

/** A name that stays in the folder that the user picks, and can be seen there. */
export function safePdfName(name: string): string {
  const cleaned = name
    .replace(FORBIDDEN_IN_NAMES, '')
    .replace(/[\r\n\t]+/g, ' ')
    .replace(/^[.\s]+/, '')
    .trim();
  return asPdfName(cleaned.replace(EXTENSION, '').trim());
}

export function pdfTitle(fileName: string): string {
  return `${fileName.replace(EXTENSION, '')} · ${RESUME_PDF_GENERATOR}`;
}

function asPdfName(stem: string): string {
  return `${stem.slice(0, NAME_MAX) || t('jobs.tailor.pdfFileName')}.pdf`;
}
