import { isRecord } from '#shared/base/is-record';
import {
  type AccountExportRecord,
  demandOfExport,
  parseAccountExport,
} from '#shared/history/account-export';
import { at, type Call, get, post, remove } from '../api/call';
import type { RawReply } from '../api/raw-reply';
import { NO_TIME_LIMIT } from '../api/time-limits';

const RECORD_TIMEOUT_MS = 30_000;
/** A slow line may take many minutes for a large file. Only a line that brings nothing is given up. */
const DOWNLOAD_SILENCE_MS = 60_000;
const MAX_RECORD_BYTES = 16_384;

/** "PK" */
const ZIP_BEGINNING = [0x50, 0x4b];

/** A call with a reader of its own. */
export type ExportCall<Reply> = Call<Reply> & Required<Pick<Call<Reply>, 'read'>>;

const INVALID = 'EXPORT_PROTOCOL_INVALID';

const STRICT = {
  headers: { 'Content-Type': 'application/json', 'Cache-Control': 'no-store' },
  redirect: 'error',
} as const;

/** For `AccountExportClient`, which sends these under the token of its own start. */
export const exportEndpoints = {
  create: (requestKey: string, knownId?: string) =>
    ofJob(post('/user/exports', { requestKey }), knownId),
  state: (id: string) => ofJob(get(at`/user/exports/${id}`), id),
  cancel: (id: string) => ofJob(remove(at`/user/exports/${id}`), id),

  download: (id: string, byteSize: number): ExportCall<Uint8Array> => ({
    ...get(at`/user/exports/${id}/download`, STRICT),
    timeoutMs: NO_TIME_LIMIT,
    idleMs: DOWNLOAD_SILENCE_MS,
    maxBytes: byteSize,
    async read(reply) {
      checkHead(reply, 'application/zip', (length) => length === byteSize);
      const bytes = await reply.bytes();
      const isZip = ZIP_BEGINNING.every((byte, at) => bytes[at] === byte);
      demandOfExport(bytes.length === byteSize && isZip, INVALID);
      return bytes;
    },
  }),
};

function ofJob(call: Call, expectedId: string | undefined): ExportCall<AccountExportRecord> {
  return {
    ...call,
    ...STRICT,
    timeoutMs: RECORD_TIMEOUT_MS,
    maxBytes: MAX_RECORD_BYTES,
    async read(reply) {
      checkHead(reply, 'application/json', (length) => length <= MAX_RECORD_BYTES);
      const envelope = await reply.json({ strict: true });
      demandOfExport(isRecord(envelope) && envelope.code === 0, INVALID);
      return parseAccountExport(envelope.data, expectedId);
    },
  };
}

/** What is wrong by its head needn't be read. */
function checkHead(reply: RawReply, type: string, fits: (length: number) => boolean): void {
  const mediaType = reply.headers.get('Content-Type')?.split(';')[0]?.trim().toLowerCase();
  const length = reply.headers.get('Content-Length');
  const isLengthSound = length === null || (/^\d+$/.test(length) && fits(Number(length)));
  demandOfExport(mediaType === type && reply.hasBody && isLengthSound, INVALID);
}
