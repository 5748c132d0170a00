const FINGERPRINT = /^[0-9a-f]{64}$/;

/** Where an installation keeps its id. */
interface FingerprintStorage {
  /** Nothing when there is none. Fails when there is one that can't be read just now. */
  read(): string | undefined;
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

/** The stored id, or a new one in place of none or of something else. Fails as the reading does. */
export function loadDeviceFingerprint(
  storage: FingerprintStorage,
  randomBytes: RandomBytes,
): string {
  const stored = storage.read()?.trim();
  if (isDeviceFingerprint(stored)) return stored;
  const made = newDeviceFingerprint(randomBytes);
  try {
    storage.write(made);
  } catch {
    // It serves this run; the next one makes another.
  }
  return made;
}
