import { randomUUID } from 'node:crypto';
import { isAbsolute } from 'node:path';
import type { BrowserWindow } from 'electron';
import { AIGC_PRODUCER_CODE_ENV } from '#shared/aigc/metadata';
import { isMainFrameOf } from '#shared/app-route';
import { fieldsOf, isRecord } from '#shared/base/is-record';
import {
  RESUME_PDF_TITLE_MAX,
  type ResumePdfError,
  type ResumePdfReply,
  type ResumePdfRequest,
  safePdfName,
} from '#shared/resumes/pdf-file';
import { buildResumeHtml } from '#shared/resumes/printed';
import { messageOf } from '#shared/text/error-message';
import type { Clock } from '#shared/time/clock';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { writeChosenFile } from '../files/write-chosen-file';
import { askWhereToSave } from '../windows/system-dialogs';
import { buildAigcLabel, serializeAigcLabel, writePdfAigcLabel } from './aigc-label';
import { nameGlyphsByCharacters } from './glyph-names';
import { renderPdf } from './print-to-pdf';

const RESUME_PDF_DATA_MAX_BYTES = 200 * 1024;

interface ResumePdfOptions {
  producerCode: string;
  clock: Clock;
}

const failed = (error: ResumePdfError): ResumePdfReply => ({ saved: false, error });

export function answerResumePdf(options: ResumePdfOptions): void {
  answer('export:resume-pdf', {
    read: [parseResumePdfRequest],
    unreadable: failed('INVALID_REQUEST'),
    reply(request, event) {
      const window = getMainWindow();
      if (!window || !isMainFrameOf(event, window)) return failed('FORBIDDEN');
      return exportResume(request, window, options);
    },
  });
}

function parseResumePdfRequest(sent: unknown): ResumePdfRequest | undefined {
  const { parsedData, title, fileName } = fieldsOf(sent);
  if (!isRecord(parsedData) || !isShortText(title) || !isShortText(fileName)) return undefined;
  try {
    const json = JSON.stringify(parsedData);
    if (Buffer.byteLength(json) > RESUME_PDF_DATA_MAX_BYTES) return undefined;
    return { parsedData: JSON.parse(json), title, fileName: safePdfName(fileName) };
  } catch {
    // The bridge carries what JSON can't, such as an object that holds itself.
    return undefined;
  }
}

function isShortText(value: unknown): value is string {
  return typeof value === 'string' && value.length <= RESUME_PDF_TITLE_MAX;
}

async function exportResume(
  { parsedData, title, fileName }: ResumePdfRequest,
  window: BrowserWindow,
  { producerCode, clock }: ResumePdfOptions,
): Promise<ResumePdfReply> {
  let pdf: Uint8Array;
  try {
    pdf = await renderPdf(buildResumeHtml(parsedData, title), clock);
  } catch (error) {
    console.warn('[resume-pdf] render failed:', messageOf(error));
    return failed('RENDER_FAILED');
  }
  try {
    pdf = await labelResumePdf(pdf, producerCode);
  } catch (error) {
    console.error('[resume-pdf] AIGC metadata write failed:', messageOf(error));
    return failed('LABEL_FAILED');
  }
  return window.isDestroyed() ? { saved: false } : saveAs(fileName, pdf, window);
}

function labelResumePdf(pdf: Uint8Array, producer: string): Promise<Uint8Array> {
  if (!producer) {
    console.error(
      `[resume-pdf] ${AIGC_PRODUCER_CODE_ENV} not configured; AIGC ContentProducer left empty`,
    );
  }
  const label = buildAigcLabel({ producer, produceId: randomUUID() });
  return writePdfAigcLabel(pdf, serializeAigcLabel(label), nameGlyphsByCharacters);
}

async function saveAs(
  defaultPath: string,
  pdf: Uint8Array,
  window: BrowserWindow,
): Promise<ResumePdfReply> {
  const filters = [{ name: 'PDF', extensions: ['pdf'] }];
  try {
    const filePath = await askWhereToSave(window, { defaultPath, filters });
    if (!filePath) return { saved: false };
    if (!isAbsolute(filePath)) return failed('INVALID_PATH');
    await writeChosenFile(filePath, pdf);
    return { saved: true };
  } catch {
    return failed('WRITE_FAILED');
  }
}
