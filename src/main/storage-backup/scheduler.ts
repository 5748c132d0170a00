import { type Clock, every, TIMED_OUT, within } from '#shared/time/clock';
import { type RendererStorageBackupFile, summarize, validateEntries } from './backup-file';

const INTERVAL_MS = 60_000;
const BUDGET_MS = 3000;

/** Runs inside a page and gives every key of its storage with its value. */
const SNAPSHOT_SCRIPT = `(() => {
  const entries = {};
  for (let at = 0; at < localStorage.length; at++) {
    const key = localStorage.key(at);
    const value = key === null ? null : localStorage.getItem(key);
    if (value !== null) entries[key] = value;
  }
  return entries;
})()`;

export type CaptureReason = 'interval' | 'load' | 'quit' | 'update-install' | 'update-downloaded';

export type CaptureResult = 'no-source' | 'rejected' | 'failed' | 'unchanged' | 'written';

/** A window's page, as far as a capture needs it. */
export interface SnapshotSource {
  isDestroyed(): boolean;
  getURL(): string;
  executeJavaScript(script: string): Promise<unknown>;
}

interface BackupOptions {
  file: RendererStorageBackupFile;
  /** The candidates, the preferred one first. */
  listSources(): readonly SnapshotSource[];
  isRendererPage(address: string): boolean;
  appVersion: string;
  log(line: string): void;
  clock: Clock;
}

export interface BackupScheduler {
  /** Asks the pages for their storage and saves the first answer. Never fails. */
  capture(reason: CaptureReason, budgetMs?: number): Promise<CaptureResult>;
  start(): void;
  stop(): void;
  /** Removes the copy. Never fails. */
  clear(): Promise<void>;
}

export function createBackupScheduler(options: BackupOptions): BackupScheduler {
  const { file, listSources, isRendererPage, appVersion, log, clock } = options;
  let endInterval: (() => void) | undefined;

  async function capture(reason: CaptureReason, budgetMs = BUDGET_MS): Promise<CaptureResult> {
    const deadlineMs = clock.now() + budgetMs;
    try {
      const pages = appPages();
      if (pages.length === 0) return 'no-source';
      for (const { source, address } of pages) {
        const leftMs = deadlineMs - clock.now();
        if (leftMs <= 0) break;
        const answer = await within(clock, leftMs, snapshotOf(source));
        if (answer === NO_ANSWER || answer === TIMED_OUT) continue;
        return await save(reason, answer, address);
      }
      log(`[storage-backup] ${reason}: no window answered in time`);
      return 'failed';
    } catch (error) {
      log(`[storage-backup] ${reason}: write failed (${codeOf(error)})`);
      return 'failed';
    }
  }

  function appPages(): { source: SnapshotSource; address: string }[] {
    return listSources()
      .filter((source) => !source.isDestroyed())
      .map((source) => ({ source, address: source.getURL() }))
      .filter(({ address }) => isRendererPage(address));
  }

  async function save(
    reason: CaptureReason,
    answer: unknown,
    address: string,
  ): Promise<CaptureResult> {
    const entries = validateEntries(answer);
    if (!entries) {
      log(`[storage-backup] ${reason}: snapshot rejected (invalid shape)`);
      return 'rejected';
    }
    const origin = originOf(address);
    const result = await file.save(entries, { appVersion, origin, nowMs: clock.now() });
    if (result !== 'unchanged') {
      const { keys, bytes } = summarize(entries);
      log(`[storage-backup] ${reason}: ${result} (${keys} keys, ${bytes} bytes)`);
    }
    return result;
  }

  return {
    capture,
    start() {
      endInterval ??= every(clock, INTERVAL_MS, () => void capture('interval'));
    },
    stop() {
      endInterval?.();
      endInterval = undefined;
    },
    async clear() {
      try {
        await file.remove();
      } catch (error) {
        log(`[storage-backup] clear failed (${codeOf(error)})`);
      }
    },
  };
}

const NO_ANSWER = Symbol('no answer');

async function snapshotOf(source: SnapshotSource): Promise<unknown> {
  try {
    return await source.executeJavaScript(SNAPSHOT_SCRIPT);
  } catch {
    return NO_ANSWER;
  }
}

/** Pages from files have no origin of their own. */
function originOf(address: string): string {
  return address.startsWith('file:') ? 'file://' : new URL(address).origin;
}

function codeOf(error: unknown): string {
  const code = (error as NodeJS.ErrnoException | undefined)?.code;
  return code === undefined ? 'unknown' : String(code);
}
