import { randomUUID } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseJson } from '#shared/base/parse-json';
import { type InstallFunnelState, parseFunnelState } from '#shared/statistics/consent';
import { isInstallId } from '#shared/statistics/install-events';
import { removeFileQuietly } from '../files/remove-file-quietly';
import { writeFileAtomicallySync } from '../files/write-file-atomically';

/**
 * `install-funnel.json` and `install-id` on the disk. Every change is one synchronous step, so that
 * reports that overlap lose nothing of each other's. Nothing here fails or says a word.
 */
export class FunnelFiles {
  readonly #folder: string;
  readonly #statePath: string;
  readonly #idPath: string;

  constructor(userDataDir: string) {
    this.#folder = userDataDir;
    this.#statePath = join(userDataDir, 'install-funnel.json');
    this.#idPath = join(userDataDir, 'install-id');
  }

  get state(): InstallFunnelState {
    return parseFunnelState(parseJson(readQuietly(this.#statePath) ?? ''));
  }

  change(patch: Partial<InstallFunnelState>): void {
    writeQuietly(this.#statePath, JSON.stringify({ ...this.state, ...patch }));
  }

  /** Before the preferences are loaded: a new installation is told by having none. */
  notePromptVariant(): void {
    if (this.state.promptVariant !== null) return;
    const hasRun = [this.#statePath, join(this.#folder, 'prefs.json')].some(existsSync);
    this.change({ promptVariant: hasRun ? 'upgrade' : 'new' });
  }

  get installId(): string | undefined {
    const id = readQuietly(this.#idPath)?.trim();
    return id !== undefined && isInstallId(id) ? id : undefined;
  }

  /** Nothing when a new one can't be kept. */
  ensureInstallId(): string | undefined {
    if (!this.installId) writeQuietly(this.#idPath, randomUUID());
    return this.installId;
  }

  forgetInstallId(): void {
    removeFileQuietly(this.#idPath);
  }
}

export function readQuietly(path: string): string | undefined {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return undefined;
  }
}

function writeQuietly(path: string, text: string): void {
  try {
    writeFileAtomicallySync(path, text);
  } catch {
    // At worst a question is asked again, or an event is sent twice.
  }
}
