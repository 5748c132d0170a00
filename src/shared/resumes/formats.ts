/*
 * Settles which résumé files may be picked or dropped, and which text a failed upload shows. A
 * server's reply becomes a ResumeFormats once, and the file dialog, the name check and the
 * question about images all work from that value. The limit in bytes is only carried along: the
 * checks here look at names alone.
 */
import { failureStatus } from '#shared/api/failure-status';
import { isRecord } from '#shared/base/is-record';
import { type TextKey, t } from '#shared/text/i18n';

export const MIB = 1024 * 1024;
const RESUME_DEFAULT_MAX_BYTES = 5 * MIB;
/** A file travels whole, as text inside one request. */
const LARGEST_MAX_BYTES = 50 * MIB;

/**
 * Formats are offered in this order. A "jpeg" is missing because formatOf turns it into "jpg"
 * before the comparison.
 */
const LOCAL_FORMATS = ['pdf', 'docx', 'doc', 'jpg', 'png'] as const;

/** The files that the server reads as résumés. */
export interface ResumeFormats {
  readonly formats: readonly (typeof LOCAL_FORMATS)[number][];
  readonly maxBytes: number;
}

interface ResumeDrop {
  names: readonly string[];
  hasDirectory: boolean;
}

/** What every server reads. */
export const RESUME_FALLBACK_FORMATS: ResumeFormats = {
  formats: ['pdf', 'docx'],
  maxBytes: RESUME_DEFAULT_MAX_BYTES,
};

/**
 * The key type is unknown so that an errorCode of any kind can be looked up without a check.
 */
const UPLOAD_ERRORS = new Map<unknown, TextKey>([
  ['RESUME_FORMAT_UNSUPPORTED', 'resume.formatUnsupported'],
  ['RESUME_PARSE_FAILED', 'resume.parseFailedRetry'],
  ['RESUME_PARSE_BUSY', 'resume.parseBusy'],
]);

export function parseResumeFormats(data: unknown): ResumeFormats {
  if (!isRecord(data) || !Array.isArray(data.formats)) return RESUME_FALLBACK_FORMATS;
  const listed = data.formats.flatMap((name) => (typeof name === 'string' ? formatOf(name) : []));
  // Filtering our own list, not the server's, sets the order and drops duplicates and unknown
  // names: JPEG, txt, DOCX, PDF gives pdf, docx, jpg.
  const formats = LOCAL_FORMATS.filter((format) => listed.includes(format));
  // A reply without pdf and docx is dropped whole, its limit included.
  if (!formats.includes('pdf') && !formats.includes('docx')) return RESUME_FALLBACK_FORMATS;
  const { maxBytes } = data;
  const isSize = typeof maxBytes === 'number' && Number.isSafeInteger(maxBytes) && maxBytes > 0;
  return {
    formats,
    maxBytes: isSize ? Math.min(maxBytes, LARGEST_MAX_BYTES) : RESUME_DEFAULT_MAX_BYTES,
  };
}

function formatOf(extension: string): string {
  return extension.toLowerCase().replace(/^jpeg$/, 'jpg');
}

export function resumeDialogExtensions({ formats }: ResumeFormats): string[] {
  // Both spellings are needed, since one format stands for files ending in .jpg and in .jpeg.
  return formats.flatMap((format) => (format === 'jpg' ? ['jpg', 'jpeg'] : format));
}

export function resumeFileAllowed(fileName: string, formats: ResumeFormats): boolean {
  const name = fileName.toLowerCase();
  // The dot is part of the comparison, so a file called just "pdf" is refused.
  return resumeDialogExtensions(formats).some((extension) => name.endsWith(`.${extension}`));
}

export function resumeAcceptsImages({ formats }: ResumeFormats): boolean {
  return formats.includes('jpg') || formats.includes('png');
}

/**
 * A caller that leaves out the formats gets pdf and docx only.
 */
export function isResumeDropOk(drop: ResumeDrop, formats = RESUME_FALLBACK_FORMATS): boolean {
  const [name = '', ...more] = drop.names;
  return !drop.hasDirectory && more.length === 0 && resumeFileAllowed(name, formats);
}

/** An older server takes "capabilities" for the id of a résumé, and refuses it as such. */
export function capabilityMissing(failure: unknown): boolean {
  const status = failureStatus(failure);
  return status === 404 || status === 400;
}

export function resumeUploadErrorText(failure: unknown, fallback: string): string {
  // A failure that is no record gives false and an unknown code gives undefined; both lead to the
  // fallback.
  const known = isRecord(failure) && UPLOAD_ERRORS.get(failure.errorCode);
  return known ? t(known) : fallback;
}

export function reparseErrorText(failure: unknown): string {
  const isImage = isRecord(failure) && failure.errorCode === 'RESUME_REPARSE_UNAVAILABLE';
  return t(isImage ? 'resume.reparseImageUnavailable' : 'resume.reparseFailed');
}
