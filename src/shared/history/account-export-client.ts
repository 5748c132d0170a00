import type { Connection } from '#shared/api/connection';
import { isApiFailure } from '#shared/api/failure';
import { isRandomUuid } from '#shared/base/uuid';
import { type ExportCall, exportEndpoints } from '#shared/endpoints/exports';
import {
  type AccountExportRecord,
  demandOfExport,
  exportUnavailable,
  isExportTerminal,
} from './account-export';
import type { AccountExportJournal } from './account-export-journal';

interface AccountExportOptions {
  /** Sends the token of the export's owner. */
  server: Connection;
  requestKey: string;
  jobId?: string | null;
  /** Pages keep one; the core only saves what a page knows of. */
  journal?: AccountExportJournal;
  isCurrent(): boolean;
  /** Only pages can renew a session. They ask again after a failed save, and so hear of it too. */
  onUnauthorized?(): void;
}

/** Follows one request for an export, one call at a time, for the length of one action. */
export class AccountExportClient {
  readonly #options: AccountExportOptions;
  #jobId: string | undefined;
  #isDisposed = false;
  /** Each operation keeps the signal of its start. Cancelling and disposing abort it. */
  #epoch = new AbortController();
  #inFlight: Promise<unknown> | undefined;

  constructor(options: AccountExportOptions) {
    const { requestKey, jobId, journal } = options;
    const areIdsSound = isRandomUuid(requestKey) && (!jobId || isRandomUuid(jobId));
    demandOfExport(areIdsSound, 'EXPORT_PROTOCOL_INVALID');
    const recordedId = journal?.find(requestKey)?.jobId;
    demandOfExport(!journal || !jobId || recordedId === jobId, 'EXPORT_RECEIPT_CONFLICT');
    this.#options = options;
    this.#jobId = recordedId || jobId || undefined;
  }

  /** Creates the job of the request key, or finds it again. */
  async create(): Promise<AccountExportRecord> {
    const { requestKey, journal } = this.#options;
    this.#check(this.#epoch.signal);
    this.#jobId = journal?.begin(requestKey).jobId ?? this.#jobId;
    try {
      return await this.#askAboutJob(exportEndpoints.create(requestKey, this.#jobId));
    } catch (error) {
      const isUnnamed = () => journal?.find(requestKey)?.jobId === null;
      if (exportUnavailable(error) && isUnnamed()) journal?.remove(requestKey, null);
      throw error;
    }
  }

  refresh(): Promise<AccountExportRecord> {
    return this.#jobId ? this.#askAboutJob(exportEndpoints.state(this.#jobId)) : this.create();
  }

  /** Takes the place of whatever is under way. */
  async cancel(): Promise<AccountExportRecord> {
    const epoch = this.#supersede();
    await this.#inFlight?.catch(() => {});
    this.#check(epoch);
    const id = this.#jobId ?? (await this.create()).id;
    this.#check(epoch);
    return this.#askAboutJob(exportEndpoints.cancel(id));
  }

  async download(): Promise<{ bytes: Uint8Array; filename: string }> {
    const epoch = this.#epoch.signal;
    const job = await this.refresh();
    demandOfExport(job.state === 'READY', `EXPORT_NOT_READY_${job.state}`);
    const bytes = await this.#request(exportEndpoints.download(job.id, job.byteSize), epoch);
    return { bytes, filename: job.filename };
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#supersede();
  }

  #supersede(): AbortSignal {
    this.#epoch.abort();
    this.#epoch = new AbortController();
    return this.#epoch.signal;
  }

  #check(epoch: AbortSignal): void {
    const isWanted = !this.#isDisposed && !epoch.aborted && this.#options.isCurrent();
    demandOfExport(isWanted, 'EXPORT_SCOPE_CHANGED');
  }

  async #askAboutJob(call: ExportCall<AccountExportRecord>): Promise<AccountExportRecord> {
    const job = await this.#request(call, this.#epoch.signal);
    this.#remember(job);
    this.#jobId = job.id;
    return job;
  }

  #remember(job: AccountExportRecord): void {
    const { journal, requestKey } = this.#options;
    const isOver = isExportTerminal(job);
    if (!journal || (isOver && !journal.find(requestKey))) return;
    journal.bind(requestKey, job.id);
    if (isOver) journal.remove(requestKey, job.id);
  }

  async #request<Reply>(call: ExportCall<Reply>, epoch: AbortSignal): Promise<Reply> {
    this.#check(epoch);
    demandOfExport(!this.#inFlight, 'EXPORT_REQUEST_IN_PROGRESS');
    const request = this.#exchange(call, epoch).finally(() => {
      this.#inFlight = undefined;
      this.#check(epoch);
    });
    this.#inFlight = request;
    return request.catch((error: unknown) => {
      throw asExportFailure(error);
    });
  }

  async #exchange<Reply>(call: ExportCall<Reply>, epoch: AbortSignal): Promise<Reply> {
    const reply = await this.#options.server.open({ ...call, signal: epoch });
    try {
      // A refusal that comes for an earlier login must not end the present one.
      this.#check(epoch);
      if (reply.status === 401) this.#options.onUnauthorized?.();
      const { ok, status } = reply;
      if (!ok) throw Object.assign(new Error(`EXPORT_HTTP_${status}`), { status });
      return await call.read(reply);
    } finally {
      reply.discard();
    }
  }
}

function asExportFailure(error: unknown): unknown {
  if (isApiFailure(error, 'timeout', 'idle', 'aborted')) return new Error('EXPORT_REQUEST_ABORTED');
  if (isApiFailure(error, 'too-large', 'unreadable')) return new Error('EXPORT_PROTOCOL_INVALID');
  return error;
}
