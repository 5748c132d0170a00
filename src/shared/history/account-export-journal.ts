import * as v from 'valibot';
import {
  keysWithPrefix,
  type PageStorage,
  removeStored,
  tryToStore,
} from '#shared/base/page-storage';
import { parseJson } from '#shared/base/parse-json';
import { parseUrl } from '#shared/base/parse-url';
import { isLowerCaseRandomUuid } from '#shared/base/uuid';
import { demandOfExport } from './account-export';

const MAX_RECEIPTS = 50;
const MAX_STORAGE_ITEMS = 10_000;
const MAX_RECEIPT_CHARS = 256;
const MAX_OWNER_CHARS = 100;

const StoredReceipt = v.strictObject({
  v: v.literal(1),
  jobId: v.nullable(v.custom<string>(isLowerCaseRandomUuid)),
});

export interface AccountExportReceipt {
  requestKey: string;
  /** Null until the server has named the job. */
  jobId: string | null;
}

/**
 * Keeps each request for an export from before it leaves until its job is over, so that one whose
 * reply was lost is found again. It repairs nothing: rather fail than lose track of an export.
 */
export interface AccountExportJournal {
  load(): AccountExportReceipt[];
  find(requestKey: string): AccountExportReceipt | undefined;
  begin(requestKey: string): AccountExportReceipt;
  bind(requestKey: string, jobId: string): void;
  remove(requestKey: string, jobId: string | null): void;
}

export function accountExportJournal(
  storage: PageStorage,
  apiBase: string,
  ownerId: string,
): AccountExportJournal {
  const prefix = `quorvel-account-export-v1:${scopeOf(apiBase, ownerId)}:`;

  function find(requestKey: string): AccountExportReceipt | undefined {
    demandOfExport(isLowerCaseRandomUuid(requestKey), 'EXPORT_RECEIPT_INVALID');
    const text = storage.getItem(prefix + requestKey);
    if (text === null) return undefined;
    const stored = text.length <= MAX_RECEIPT_CHARS ? parseJson(text) : undefined;
    demandOfExport(v.is(StoredReceipt, stored), 'EXPORT_RECEIPT_INVALID');
    return { requestKey, jobId: stored.jobId };
  }

  function write(requestKey: string, jobId: string | null): AccountExportReceipt {
    const isKept = tryToStore(storage, prefix + requestKey, JSON.stringify({ v: 1, jobId }));
    demandOfExport(isKept, 'EXPORT_JOURNAL_UNAVAILABLE');
    return { requestKey, jobId };
  }

  function load(): AccountExportReceipt[] {
    demandOfExport(storage.length <= MAX_STORAGE_ITEMS, 'EXPORT_RECOVERY_REQUIRED');
    const keys = keysWithPrefix(storage, prefix).sort();
    const receipts = keys.flatMap((key) => find(key.slice(prefix.length)) ?? []);
    demandOfExport(receipts.length <= MAX_RECEIPTS, 'EXPORT_RECOVERY_REQUIRED');
    return receipts;
  }

  return {
    load,
    find,

    begin(requestKey) {
      const earlier = find(requestKey);
      if (earlier) return earlier;
      demandOfExport(load().length < MAX_RECEIPTS, 'EXPORT_RECOVERY_REQUIRED');
      return write(requestKey, null);
    },

    bind(requestKey, jobId) {
      const bound = find(requestKey)?.jobId;
      demandOfExport(isLowerCaseRandomUuid(jobId), 'EXPORT_RECEIPT_INVALID');
      demandOfExport(bound === null || bound === jobId, 'EXPORT_RECEIPT_CONFLICT');
      write(requestKey, jobId);
    },

    remove(requestKey, jobId) {
      const receipt = find(requestKey);
      if (!receipt) return;
      demandOfExport(receipt.jobId === jobId, 'EXPORT_RECEIPT_CONFLICT');
      removeStored(storage, prefix + requestKey);
      demandOfExport(!find(requestKey), 'EXPORT_JOURNAL_UNAVAILABLE');
    },
  };
}

function scopeOf(apiBase: string, ownerId: string): string {
  const url = parseUrl(apiBase);
  demandOfExport(url !== undefined, 'EXPORT_SCOPE_INVALID');
  const isPlainWeb =
    /^https?:$/.test(url.protocol) && !(url.username || url.password || url.search || url.hash);
  const isOwner = ownerId !== '' && ownerId.length <= MAX_OWNER_CHARS;
  demandOfExport(isPlainWeb && isOwner, 'EXPORT_SCOPE_INVALID');
  return encodeURIComponent(JSON.stringify([url.href.replace(/\/$/, ''), ownerId]));
}
