/*
 * Keeps one JSON copy of page storage on the disk and rewrites it only when the entries have
 * changed. A save first takes out clear tokens, then compares a hash of the rest with that of the
 * last copy, checks the size, and only then writes and remembers the hash. Saves and removals go
 * through one queue, so none of them sees the remembered hash halfway through another.
 */
import { createHash } from 'node:crypto';
import { readFile, rm } from 'node:fs/promises';
import { takeTurns } from '#shared/base/in-turn';
import { isRecord } from '#shared/base/is-record';
import { writeFileAtomically } from '../files/write-file-atomically';
import { type StorageEntries, withoutClearTokens } from './clear-tokens';

const BACKUP_SCHEMA = 1;
export const BACKUP_FILE_NAME = 'renderer-storage-backup.json';
/**
 * Measured on the whole JSON text in UTF-8 bytes, including the fields around the entries.
 */
export const MAX_BACKUP_BYTES = 10 * 1024 * 1024;

interface StorageBackup {
  schema: typeof BACKUP_SCHEMA;
  appVersion: string;
  /** ISO 8601 in UTC with milliseconds. */
  savedAt: string;
  /** Where the page came from: "file://" in a packaged build. */
  origin: string;
  entries: StorageEntries;
}

type SaveResult = 'unchanged' | 'rejected' | 'written';

/** A page's answer as entries, or nothing when it holds anything but texts. */
export function validateEntries(value: unknown): StorageEntries | undefined {
  // The prototype check keeps out objects such as a Date, which has no entries and would otherwise
  // come out as an empty storage.
  if (!isRecord(value) || !isPlain(value)) return undefined;
  const pairs = Object.entries(value);
  if (!pairs.every((pair): pair is [string, string] => typeof pair[1] === 'string')) {
    return undefined;
  }
  return Object.fromEntries(pairs);
}

function isPlain(value: object): boolean {
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

/** The same for the same keys and values, whatever their order. */
function hashEntries(entries: StorageEntries): string {
  // Hashing pairs as JSON keeps the border between key and value, so { a: "bc" } and { ab: "c" }
  // give different hashes.
  const sorted = Object.entries(entries).sort(([a], [b]) => (a < b ? -1 : 1));
  return createHash('sha256').update(JSON.stringify(sorted)).digest('hex');
}

/**
 * Counts the entries alone, in UTF-8 bytes: { a: "汉" } is one key and 11 bytes, three of them for
 * the character.
 */
export function summarize(entries: StorageEntries): { keys: number; bytes: number } {
  return {
    keys: Object.keys(entries).length,
    bytes: Buffer.byteLength(JSON.stringify(entries)),
  };
}

/** The one writer of a backup file: what is asked of it happens in the order of the calls. */
export class RendererStorageBackupFile {
  readonly filePath: string;
  readonly platform: string;
  readonly #inTurn = takeTurns();
  /**
   * Empty in a new instance, so its first accepted save writes even if the file already holds the
   * same entries.
   */
  #lastHash: string | undefined;

  constructor(filePath: string, platform: string = process.platform) {
    this.filePath = filePath;
    this.platform = platform;
  }

  save(
    entries: StorageEntries,
    meta: { appVersion: string; origin: string; nowMs: number },
  ): Promise<SaveResult> {
    return this.#inTurn(async () => {
      const kept = withoutClearTokens(entries);
      // The version, origin and time are left out of the hash; otherwise the new time alone would
      // force a write on each save.
      const hash = hashEntries(kept);
      if (hash === this.#lastHash) return 'unchanged';

      const backup: StorageBackup = {
        schema: BACKUP_SCHEMA,
        appVersion: meta.appVersion,
        savedAt: new Date(meta.nowMs).toISOString(),
        origin: meta.origin,
        entries: kept,
      };
      const text = JSON.stringify(backup);
      // Returns before the file or the hash is touched, so the last good copy stays and is still
      // known as such.
      if (Buffer.byteLength(text) > MAX_BACKUP_BYTES) return 'rejected';

      const { platform } = this;
      // The mode lets only the owner read and write the file.
      await writeFileAtomically(this.filePath, text, { mode: 0o600, platform });
      // Set only after the write has succeeded. If it throws, the caller gets the error and the
      // next save of the same entries tries again.
      this.#lastHash = hash;
      return 'written';
    });
  }

  remove(): Promise<void> {
    return this.#inTurn(async () => {
      // Forgotten before the file is deleted, so the next save writes even if the deletion fails.
      this.#lastHash = undefined;
      await rm(this.filePath, { force: true });
    });
  }

  /** For tests: the application never reads its copy back. */
  async read(): Promise<StorageBackup | undefined> {
    try {
      return parseBackup(JSON.parse(await readFile(this.filePath, 'utf8')));
    } catch {
      return undefined;
    }
  }
}

/**
 * Checks each field and builds a new object from the known ones, so extra fields in the file are
 * dropped and one wrong field makes the whole file no copy.
 */
function parseBackup(value: unknown): StorageBackup | undefined {
  if (!isRecord(value) || value.schema !== BACKUP_SCHEMA) return undefined;
  const { appVersion, savedAt, origin } = value;
  const entries = validateEntries(value.entries);
  if (typeof appVersion !== 'string' || typeof savedAt !== 'string') return undefined;
  if (typeof origin !== 'string' || !entries) return undefined;
  return { schema: BACKUP_SCHEMA, appVersion, savedAt, origin, entries };
}
