import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import * as v from 'valibot';
import type { Connection } from '#shared/api/connection';
import { isRefusedForGood } from '#shared/api/failure';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import { type InflightQa, inRoundOrder, savePayload } from '#shared/questions/qa-save';
import { flushFolder } from '../files/flush-folder';
import { writeFileAtomicallySync } from '../files/write-file-atomically';
import type { NativeEndAttribution } from './native-end-coordinator';
import { nativeEndNamespace } from './native-end-journal';

export const InflightRounds = v.array(
  v.object({
    roundNum: v.number(),
    question: v.string(),
    answer: v.string(),
    sourceType: v.fallback(v.picklist(['voice', 'manual']), 'voice'),
  }),
);

const FileSchema = v.object({ v: v.literal(1), rounds: InflightRounds });

/**
 * The answers that an interview couldn't save before its application had to go: one small file for
 * each interview, until the server has them. They go out before the interview's end.
 */
export class UnsentRounds {
  readonly #root: string;

  constructor(root: string) {
    this.#root = root;
  }

  /** They are on the storage device when this returns. */
  keep(whose: NativeEndAttribution, rounds: readonly InflightQa[]): void {
    if (rounds.length === 0) return;
    const path = this.#pathOf(whose);
    writeFileAtomicallySync(path, JSON.stringify({ v: 1, rounds }), { mode: 0o600 });
    flushFolder(join(path, '..'));
  }

  /** Gives whether nothing is left to send. The server doesn't mind a round that it has already. */
  async send(whose: NativeEndAttribution, server: Connection): Promise<boolean> {
    for (const round of inRoundOrder(this.#load(whose))) {
      try {
        await server.send(interviewEndpoints.saveQA(whose.interviewId, savePayload(round)));
      } catch (error) {
        if (!isRefusedForGood(error)) return false;
        console.error(`[Interview] unsent round ${round.roundNum} refused, passed over:`, error);
      }
    }
    rmSync(this.#pathOf(whose), { force: true });
    return true;
  }

  /** A file that can't be read must not hold up the end for ever. */
  #load(whose: NativeEndAttribution): InflightQa[] {
    try {
      return v.parse(FileSchema, JSON.parse(readFileSync(this.#pathOf(whose), 'utf8'))).rounds;
    } catch (error) {
      const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      if (!isMissing) console.error('[Interview] unsent rounds can’t be read:', error);
      return [];
    }
  }

  #pathOf({ apiBase, ownerId, interviewId }: NativeEndAttribution): string {
    return join(
      this.#root,
      nativeEndNamespace(apiBase, ownerId),
      `${interviewId.toLowerCase()}.json`,
    );
  }
}
