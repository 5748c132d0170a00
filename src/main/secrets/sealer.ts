import type { SafeStorage } from 'electron';
import { isSealed, SEALED_PREFIX } from '#shared/session/sealed-secret';

export type SystemEncryption = Pick<
  SafeStorage,
  | 'isAsyncEncryptionAvailable'
  | 'getSelectedStorageBackend'
  | 'encryptStringAsync'
  | 'decryptStringAsync'
>;

/**
 * Seals texts with the encryption of the operating system, so that only this user of this machine
 * can open them. Both ways give nothing where the system can't do it.
 */
export class Sealer {
  readonly #system: SystemEncryption;
  readonly #platform: string;

  constructor(system: SystemEncryption, platform: string) {
    this.#system = system;
    this.#platform = platform;
  }

  async seal(secret: string): Promise<string | undefined> {
    const sealed = secret === '' ? undefined : await this.encrypt(secret);
    return sealed && SEALED_PREFIX + sealed.toString('base64');
  }

  async open(sealed: string): Promise<string | undefined> {
    if (!isSealed(sealed)) return undefined;
    return this.decrypt(Buffer.from(sealed.slice(SEALED_PREFIX.length), 'base64'));
  }

  /** The bare bytes, for a file. */
  async encrypt(text: string): Promise<Buffer | undefined> {
    try {
      return (await this.#isAvailable()) ? await this.#system.encryptStringAsync(text) : undefined;
    } catch {
      return undefined;
    }
  }

  async decrypt(bytes: Buffer): Promise<string | undefined> {
    try {
      if (!(await this.#isAvailable())) return undefined;
      return (await this.#system.decryptStringAsync(bytes)).result;
    } catch {
      // Sealed on another machine, or the system's key is gone.
      return undefined;
    }
  }

  async #isAvailable(): Promise<boolean> {
    // Without a keyring, Linux "encrypts" with a password that everybody knows.
    if (this.#platform === 'linux' && this.#system.getSelectedStorageBackend() === 'basic_text') {
      return false;
    }
    return this.#system.isAsyncEncryptionAvailable();
  }
}
