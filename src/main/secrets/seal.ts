import { safeStorage } from 'electron';
import { SEALED_PREFIX } from '#shared/sealed-secret';
import { answer } from '../ipc/answer';

/**
 * Seals a page's secrets with the encryption of the operating system, so that only this user of
 * this machine can open them. Where the system offers none, a page is told so and keeps its
 * secrets in memory.
 */
export function registerSecretIPC(): void {
  answer('secret:seal', (_event, secret) => seal(secret));
  answer('secret:open', (_event, sealed) => open(sealed));
}

async function seal(secret: unknown): Promise<string | undefined> {
  if (typeof secret !== 'string' || secret === '') return undefined;
  try {
    if (!(await hasEncryption())) return undefined;
    const sealed = await safeStorage.encryptStringAsync(secret);
    return SEALED_PREFIX + sealed.toString('base64');
  } catch {
    return undefined;
  }
}

async function open(sealed: unknown): Promise<string | undefined> {
  if (typeof sealed !== 'string' || !sealed.startsWith(SEALED_PREFIX)) return undefined;
  try {
    if (!(await hasEncryption())) return undefined;
    const bytes = Buffer.from(sealed.slice(SEALED_PREFIX.length), 'base64');
    return (await safeStorage.decryptStringAsync(bytes)).result;
  } catch {
    // Sealed on another machine, or the system's key is gone: the user signs in again.
    return undefined;
  }
}

async function hasEncryption(): Promise<boolean> {
  // Without a keyring, Linux "encrypts" with a password that everybody knows.
  if (process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text') {
    return false;
  }
  return safeStorage.isAsyncEncryptionAvailable();
}
