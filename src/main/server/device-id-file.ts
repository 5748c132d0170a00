import { randomBytes } from 'node:crypto';
import { loadDeviceFingerprint, newDeviceFingerprint } from '#shared/api/device-fingerprint';
import { readTextIfThere } from '../files/read-text-if-there';
import { retryWhileBusySync, TWO_SECONDS } from '../files/retry-while-busy';
import { writeFileAtomicallySync } from '../files/write-file-atomically';

/** `device-id` on the disk. */
export class DeviceIdFile {
  readonly #path: string;
  readonly #platform: string;
  #known: string | undefined;
  /** Serves while the file is there and can't be read. It is never written down. */
  #makeshift: string | undefined;

  constructor(path: string, platform: string) {
    this.#path = path;
    this.#platform = platform;
  }

  /** Never fails. A file that could not be read is tried again each time, without waiting for it. */
  id(): string {
    try {
      if (this.#makeshift) this.#load();
      else retryWhileBusySync(this.#platform, () => this.#load());
    } catch (error) {
      if (!this.#makeshift)
        console.error('[device-id] failed to read, another id serves until then', error);
    }
    if (this.#known) return this.#known;
    this.#makeshift ??= newDeviceFingerprint(randomBytes);
    return this.#makeshift;
  }

  #load(): void {
    const options = { mode: 0o600, platform: this.#platform, patience: TWO_SECONDS };
    this.#known ??= loadDeviceFingerprint(
      {
        read: () => readTextIfThere(this.#path),
        write: (id) => writeFileAtomicallySync(this.#path, id, options),
      },
      randomBytes,
    );
  }
}
