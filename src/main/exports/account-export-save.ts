import { randomUUID } from 'node:crypto';
import { open, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { sendUntilAnswered } from '#shared/api/repeat';
import { demandOfExport } from '#shared/history/account-export';
import type { AccountExportClient } from '#shared/history/account-export-client';
import { retryWhileBusy, TWO_SECONDS } from '../files/retry-while-busy';
import { systemClock } from '../time/system-clock';
import {
  type AccountExportTempJournal,
  isPlainAbsolutePath,
  temporaryName,
} from './account-export-temp';

interface SaveOptions {
  client: AccountExportClient;
  journal: AccountExportTempJournal;
  isCurrent(): boolean;
  /** Gives nothing when the user would rather not save. */
  choosePath(filename: string): Promise<string | undefined>;
}

/** The file appears whole or not at all, and only while the server still stands by it. */
export async function saveAccountExportFile(options: SaveOptions): Promise<{ saved: boolean }> {
  const { client, journal, isCurrent, choosePath } = options;
  const check = (): void => demandOfExport(isCurrent(), 'EXPORT_SCOPE_CHANGED');

  // The client makes the same check before and after each of its requests.
  const job = await client.refresh();
  demandOfExport(job.state === 'READY', 'EXPORT_NOT_READY');
  const checkUnchanged = (filename: string | null, byteSize: number | null): void =>
    demandOfExport(filename === job.filename && byteSize === job.byteSize, 'EXPORT_FILE_CHANGED');

  const destination = await choosePath(job.filename);
  check();
  if (destination === undefined) return { saved: false };
  demandOfExport(isPlainAbsolutePath(destination), 'EXPORT_DESTINATION_INVALID');

  const { bytes, filename } = await client.download();
  checkUnchanged(filename, bytes.length);

  const id = randomUUID();
  const temporary = join(dirname(destination), temporaryName(id));
  const file = await open(temporary, 'wx', 0o600);
  try {
    try {
      check();
      await journal.remember(id, temporary, await file.stat({ bigint: true }));
      check();
      await file.writeFile(bytes);
      await file.sync();
    } finally {
      await file.close();
    }
    // A job that is no longer ready has neither a name nor a size. Minutes of downloading are not
    // thrown away for one request that fails.
    const latest = await sendUntilAnswered(systemClock, () => client.refresh());
    checkUnchanged(latest.filename, latest.byteSize);
    const takeName = async (): Promise<void> => {
      // Its user may sign out while a scanner holds the file.
      check();
      await rename(temporary, destination);
    };
    await retryWhileBusy(process.platform, takeName, TWO_SECONDS);
    return { saved: true };
  } finally {
    // The record of a file that won't go stays, for the next start.
    await rm(temporary, { force: true })
      .then(() => journal.forget(id))
      .catch(() => {});
  }
}
