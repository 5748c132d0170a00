import { rmSync } from 'node:fs';
import * as v from 'valibot';
import { takeTurns } from '#shared/base/in-turn';
import { parseJson } from '#shared/base/parse-json';
import { instantText } from '#shared/base/schemas';
import { readableOf, sanitizeSnapshot } from '#shared/schedule/reminder-snapshot';
import { readPatiently, retryWhileBusy, TWO_SECONDS } from '../files/retry-while-busy';
import { writeFileAtomically } from '../files/write-file-atomically';
import type { Sealer } from '../secrets/sealer';
import { emptyState, type ReminderState } from './reminder-core';

const VERSION = 1;

const SUMMARY = v.object({
  reason: v.fallback(v.picklist(['missed', 'quiet']), 'missed'),
  items: readableOf(
    v.object({ scheduleId: v.string(), title: v.string(), modeLine: v.string(), when: v.string() }),
    50,
  ),
});

const STORED = v.object({
  version: v.literal(VERSION),
  snapshot: v.unknown(),
  fired: readableOf(v.string(), 5000),
  snoozes: readableOf(v.object({ scheduleId: v.string(), fireAt: instantText }), 50),
  queued: readableOf(v.string(), 5000),
  summary: v.fallback(v.nullable(SUMMARY), null),
});

type Encryption = Pick<Sealer, 'encrypt' | 'decrypt'>;

/**
 * Keeps the reminders over a restart. Where somebody applies is their secret, so without the
 * system's encryption nothing is kept. None of its work fails.
 */
export class ScheduleCache {
  readonly #path: string;
  readonly #encryption: Encryption;
  /** So a write that is under way can't bring back a file that was deleted after it. */
  readonly #inTurn = takeTurns();

  constructor(path: string, encryption: Encryption) {
    this.#path = path;
    this.#encryption = encryption;
  }

  async read(nowMs: number): Promise<ReminderState> {
    // What isn't read now is lost with the next write.
    const found = await readPatiently(this.#path).catch(() => undefined);
    const text = found && (await this.#encryption.decrypt(found));
    const stored = v.safeParse(STORED, parseJson(text ?? ''));
    if (!stored.success) return emptyState();
    const { version: _, ...state } = stored.output;
    const snapshot = sanitizeSnapshot(state.snapshot, nowMs);
    return snapshot ? { ...state, snapshot } : emptyState();
  }

  write(state: ReminderState): Promise<void> {
    return this.#inTurn(async () => {
      if (!state.snapshot) return;
      try {
        const bytes = await this.#encryption.encrypt(
          JSON.stringify({ version: VERSION, ...state }),
        );
        if (bytes) await writeFileAtomically(this.#path, bytes, { mode: 0o600 });
      } catch (error) {
        console.warn('[schedule-cache] write failed:', error instanceof Error && error.message);
      }
    });
  }

  delete(): Promise<void> {
    const remove = (path: string) =>
      retryWhileBusy(process.platform, async () => rmSync(path, { force: true }), TWO_SECONDS);
    return this.#inTurn(async () => {
      // A file that stays shows its cards after the next start, with nobody signed in.
      await Promise.allSettled([this.#path, `${this.#path}.tmp`].map(remove));
    });
  }
}
