import * as v from 'valibot';
import { isRandomUuid } from '#shared/base/uuid';

/** The server packs all data of an account into a ZIP. This is how it tells of that job. */

const MAX_ZIP_BYTES = 128 * 1024 * 1024;
const FILE_NAME = /^quorvel-data-[a-f\d]{8}-\d{4}-?\d{2}-?\d{2}\.zip$/;

const Timestamp = v.pipe(
  v.string(),
  v.regex(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/),
  v.check((time) => Number.isFinite(Date.parse(time))),
);

const JOB = {
  protocolVersion: v.literal(1),
  id: v.custom<string>(isRandomUuid),
  createdAt: Timestamp,
  expiresAt: Timestamp,
};
const WITHOUT_FILE = { ...JOB, byteSize: v.null(), filename: v.null() };

const Job = v.pipe(
  v.variant('state', [
    v.object({
      ...JOB,
      state: v.literal('READY'),
      byteSize: v.pipe(v.number(), v.safeInteger(), v.minValue(1), v.maxValue(MAX_ZIP_BYTES)),
      filename: v.pipe(v.string(), v.regex(FILE_NAME)),
      failureCode: v.null(),
    }),
    v.object({
      ...WITHOUT_FILE,
      state: v.picklist(['QUEUED', 'PROCESSING', 'EXPIRED']),
      failureCode: v.null(),
    }),
    v.object({
      ...WITHOUT_FILE,
      state: v.literal('REVOKED'),
      failureCode: v.nullable(v.literal('SOURCE_CHANGED')),
    }),
    v.object({
      ...WITHOUT_FILE,
      state: v.literal('FAILED'),
      failureCode: v.picklist(['BUILD_FAILED', 'OBJECT_MISMATCH', 'LEASE_EXHAUSTED']),
    }),
  ]),
  v.check(({ createdAt, expiresAt }) => Date.parse(expiresAt) > Date.parse(createdAt)),
);

export type AccountExportRecord = v.InferOutput<typeof Job>;
export type AccountExportState = AccountExportRecord['state'];

/** What the page hands to the core, which alone can write the file. */
export interface AccountExportSaveRequest {
  requestKey: string;
  /** Empty while it isn't known: the request key finds the job then. */
  jobId: string;
  token: string;
}

/** Every failure of an export is an error whose message is such a code. */
type ExportCode = `EXPORT_${string}`;

export function demandOfExport(isSound: boolean, code: ExportCode): asserts isSound {
  if (!isSound) throw new Error(code);
}

export function parseAccountExport(data: unknown, expectedId?: string): AccountExportRecord {
  const result = v.safeParse(Job, data);
  demandOfExport(result.success, 'EXPORT_PROTOCOL_INVALID');
  demandOfExport(!expectedId || result.output.id === expectedId, 'EXPORT_PROTOCOL_INVALID');
  return result.output;
}

/** Nothing can be had of such a job any more. */
export function isExportTerminal({ state }: AccountExportRecord): boolean {
  return state === 'FAILED' || state === 'REVOKED' || state === 'EXPIRED';
}

/** The server doesn't offer exports at the moment. */
export function exportUnavailable(failure: unknown): boolean {
  return failure instanceof Error && failure.message === 'EXPORT_HTTP_503';
}
