import type { Connection } from '#shared/api/connection';
import { dataRecords } from '#shared/api/event-stream';
import { screenshotEndpoints } from '#shared/endpoints/screenshots';
import { hasCode } from '#shared/knowledge/answers/strict';
import { errorMessageOr } from '#shared/text/error-message';
import { removeFileQuietly } from '../files/remove-file-quietly';
import { readPatiently } from '../files/retry-while-busy';
import { type AnalysisFailure, failureOfRecord, failureOfReply } from './analysis-failure';
import type { CaptureContext, Notify } from './capture-context';
import type { Capture } from './capture-region';

interface AnalysesOptions {
  readonly server: (token: string) => Connection;
  /** Refuses a picture that is too large, and tells the floating window of the operation itself. */
  readonly uploadKnowledgeScreenshot: (operationId: string, image: Uint8Array) => Promise<unknown>;
  readonly hasFloatingWindow: () => boolean;
  readonly notify: Notify;
}

/** What the floating window hears of one picture: pieces, and one end at most. */
class AnalysisReport {
  readonly #requestId: string;
  readonly #notify: Notify;
  #hasRecords = false;
  #ended = false;

  constructor(requestId: string, notify: Notify) {
    this.#requestId = requestId;
    this.#notify = notify;
  }

  take(record: Record<string, unknown>): void {
    this.#hasRecords = true;
    if (record.type === 'done') this.#finish(record.qaId);
    else if (record.type === 'error') this.fail(failureOfRecord(record));
    else this.#notify('screenshot:chunk', { ...record, requestId: this.#requestId });
  }

  /** A body without any record was no analysis, but something like the login page of a network. */
  bodyEnded(): void {
    if (this.#hasRecords) this.#finish();
    else this.fail({ message: 'no analysis in the reply' });
  }

  fail(failure: AnalysisFailure): void {
    if (this.#ended) return;
    this.#ended = true;
    const requestId = this.#requestId;
    console.warn(`[Screenshot] SSE error emit · reqId=${requestId}`, failure.message);
    this.#notify('screenshot:error', { requestId, ...failure });
  }

  #finish(qaId?: unknown): void {
    if (this.#ended) return;
    this.#ended = true;
    const requestId = this.#requestId;
    this.#notify('screenshot:done', { requestId, ...(typeof qaId === 'string' && { qaId }) });
  }
}

/** Uploads pictures, and passes the server's analysis of each on to the floating window. */
export class Analyses {
  readonly #options: AnalysesOptions;
  /** Shared by all analyses that have begun since the last abort. */
  #running = new AbortController();

  constructor(options: AnalysesOptions) {
    this.#options = options;
  }

  /** Never fails: the floating window is told instead. The picture's file is gone in every case. */
  async uploadAndAnalyze(
    requestId: string,
    { tempPath, thumbnailBase64 }: Capture,
    context: CaptureContext,
  ): Promise<void> {
    const { server, uploadKnowledgeScreenshot, hasFloatingWindow, notify } = this.#options;
    const { token, interviewId } = context;
    const { signal } = this.#running;
    const isWanted = (): boolean => context.isCurrent() && !signal.aborted;
    const report = new AnalysisReport(requestId, (name, ...args) => {
      if (isWanted()) notify(name, ...args);
    });

    try {
      // The file goes before the upload, so that quitting in the middle of it leaves none.
      const image = await readPatiently(tempPath).finally(() => removeFileQuietly(tempPath));
      if (!isWanted() || !hasFloatingWindow()) return;
      if (context.knowledge) {
        await uploadKnowledgeScreenshot(requestId, image);
        return;
      }

      console.log(
        `[Screenshot] uploadAndAnalyze start · reqId=${requestId} ` +
          `interviewId=${interviewId} size=${image.byteLength}`,
      );
      const thumbnail = Buffer.from(thumbnailBase64, 'base64');
      const call = screenshotEndpoints.analyze({ image, thumbnail, interviewId }, signal);
      const reply = await server(token).open(call);
      if (!reply.ok) return report.fail(await failureOfReply(reply));
      for await (const record of dataRecords(reply)) report.take(record);
      report.bodyEnded();
    } catch (error) {
      if (!isWanted()) return;
      console.error('[Screenshot] uploadAndAnalyze exception:', error);
      // The picture may have arrived. The floating window knows the operation, and looks into it.
      if (hasCode(error, 'KNOWLEDGE_SCREENSHOT_RECOVERY_REQUIRED')) return;
      report.fail({ message: errorMessageOr(error, 'upload failed') });
    }
  }

  /** Silently: their rows stay as they are. */
  abortAll(): void {
    this.#running.abort();
    this.#running = new AbortController();
  }
}
