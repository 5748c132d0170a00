/*
 * Encrypts strings with AES-256-GCM under one key, which is read from a file or made at the first
 * use and then kept in memory. The result is nonce, tag and ciphertext in one buffer, which
 * decryption cuts apart by the same two lengths.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { needReady } from '../ready';
import { standInFile } from '../run';
import { strict } from '../strict';

const NONCE_BYTES = 12;
const TAG_BYTES = 16;

let available = true;
let key: Buffer | undefined;

/** The operating system's key chain, in a file of its own. */
function keyOfThisUser(): Buffer {
  needReady('safeStorage');
  // Asked before the cached key is returned, so switching encryption off also works after the key
  // was loaded.
  if (!available) throw new Error('Encryption is not available.');
  if (key) return key;
  const path = standInFile('key-chain');
  try {
    key = readFileSync(path);
  } catch {
    // AES-256 takes a key of 32 bytes. It is written down so that a later run can read what this
    // one encrypts.
    key = randomBytes(32);
    writeFileSync(path, key, { mode: 0o600 });
  }
  return key;
}

function encryptString(text: string): Buffer {
  // GCM must not meet the same nonce twice under one key, so each text gets a new one and carries
  // it along.
  const nonce = randomBytes(NONCE_BYTES);
  const cipher = createCipheriv('aes-256-gcm', keyOfThisUser(), nonce);
  const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
  return Buffer.concat([nonce, cipher.getAuthTag(), sealed]);
}

function decryptString(encrypted: Buffer): string {
  // Fetched outside the try, so that "not available" keeps its own message.
  const userKey = keyOfThisUser();
  try {
    const sealedAt = NONCE_BYTES + TAG_BYTES;
    const decipher = createDecipheriv('aes-256-gcm', userKey, encrypted.subarray(0, NONCE_BYTES));
    decipher.setAuthTag(encrypted.subarray(NONCE_BYTES, sealedAt));
    // final() throws if the tag doesn't match, so altered bytes or another key end in the catch
    // and not in garbled text.
    const text = Buffer.concat([decipher.update(encrypted.subarray(sealedAt)), decipher.final()]);
    return text.toString('utf8');
  } catch {
    throw new Error('Error while decrypting the ciphertext provided to safeStorage.decryptString.');
  }
}

export const safeStorage = strict('safeStorage', {
  isAsyncEncryptionAvailable: async (): Promise<boolean> => available,
  getSelectedStorageBackend: () => (available ? 'gnome_libsecret' : 'basic_text'),
  encryptStringAsync: async (text: string) => encryptString(text),
  decryptStringAsync: async (encrypted: Buffer) => ({
    result: decryptString(encrypted),
    shouldReEncrypt: false,
  }),
});

export const safeStorageControls = {
  /** A system without a key chain, or one whose key chain stays locked. */
  setEncryptionAvailable(on: boolean): void {
    available = on;
  },
};
