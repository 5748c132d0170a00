const FINGERPRINT = /^[0-9a-f]{64}$/;

/** Where an installation keeps its id. */
interface FingerprintStorage {
  read(): string;
  write(fingerprint: string): void;
}

type RandomBytes = (count: number) => Uint8Array;

export function isDeviceFingerprint(value: unknown): value is string {
  return typeof value === 'string' && FINGERPRINT.test(value);
}

/** An installation is known by chance alone: nothing of the machine goes into its id. */
export function newDeviceFingerprint(randomBytes: RandomBytes): string {
  return Array.from(randomBytes(32), (byte) => byte.toString(16).padStart(2, '0')).join('');
}

/** The stored id, or a new one when there is none that can be read and used. */
export function loadDeviceFingerprint(
  storage: FingerprintStorage,
  randomBytes: RandomBytes,
): string {
  const stored = readStored(storage);
  if (isDeviceFingerprint(stored)) return stored;
  const made = newDeviceFingerprint(randomBytes);
  try {
    storage.write(made);
  } catch {
    // It serves this run; the next one makes another.
  }
  return made;
}

function readStored(storage: FingerprintStorage): string | undefined {
  try {
    return storage.read().trim();
  } catch {
    return undefined;
  }
}
