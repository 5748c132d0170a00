import { type Clock, every, TIMED_OUT, within } from '#shared/time/clock';
import { type RendererStorageBackupFile, summarize, validateEntries } from './backup-file';

const INTERVAL_MS = 60_000;
const BUDGET_MS = 3000;

/** Runs inside a page and gives every key of its storage with its value. */
export const SNAPSHOT_SCRIPT = `(() => {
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

export interface BackupOptions {
  file: RendererStorageBackupFile;
  /** The candidates, the preferred one first. */
  listSources(): readonly SnapshotSource[];
  isRendererPage(address: string): boolean;
  appVersion: string;
  log(line: string): void;
  clock: Clock;
}

export class BackupScheduler {
  readonly #options: BackupOptions;
  #stop: (() => void) | undefined;

  constructor(options: BackupOptions) {
    this.#options = options;
  }

  start(): void {
    this.#stop ??= every(this.#options.clock, INTERVAL_MS, () => void this.capture('interval'));
  }

  stop(): void {
    this.#stop?.();
    this.#stop = undefined;
  }

  /** Asks the pages for their storage and saves the first answer. Never fails. */
  async capture(reason: CaptureReason, budgetMs = BUDGET_MS): Promise<CaptureResult> {
    const { clock, log } = this.#options;
    const deadlineMs = clock.now() + budgetMs;
    try {
      const pages = this.#appPages();
      if (pages.length === 0) return 'no-source';
      for (const { source, address } of pages) {
        const leftMs = deadlineMs - clock.now();
        if (leftMs <= 0) break;
        const answer = await within(clock, leftMs, snapshotOf(source));
        if (answer === NO_ANSWER || answer === TIMED_OUT) continue;
        return await this.#save(reason, answer, address);
      }
      log(`[storage-backup] ${reason}: no window answered in time`);
      return 'failed';
    } catch (error) {
      log(`[storage-backup] ${reason}: write failed (${codeOf(error)})`);
      return 'failed';
    }
  }

  async clear(): Promise<void> {
    try {
      await this.#options.file.remove();
    } catch (error) {
      this.#options.log(`[storage-backup] clear failed (${codeOf(error)})`);
    }
  }

  #appPages(): { source: SnapshotSource; address: string }[] {
    const { listSources, isRendererPage } = this.#options;
    return listSources()
      .filter((source) => !source.isDestroyed())
      .map((source) => ({ source, address: source.getURL() }))
      .filter(({ address }) => isRendererPage(address));
  }

  async #save(reason: CaptureReason, answer: unknown, address: string): Promise<CaptureResult> {
    const { file, appVersion, clock, log } = this.#options;
    const entries = validateEntries(answer);
    if (!entries) {
      log(`[storage-backup] ${reason}: snapshot rejected (invalid shape)`);
      return 'rejected';
    }
    const result = await file.save(entries, {
      appVersion,
      origin: originOf(address),
      nowMs: clock.now(),
    });
    if (result !== 'unchanged') {
      const { keys, bytes } = summarize(entries);
      log(`[storage-backup] ${reason}: ${result} (${keys} keys, ${bytes} bytes)`);
    }
    return result;
  }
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
