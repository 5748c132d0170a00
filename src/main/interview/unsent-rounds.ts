import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { basename, join } from 'node:path';
import * as v from 'valibot';
import type { Connection } from '#shared/api/connection';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import { holdsUpEnd, type LateAnswers, sendLateAnswers } from '#shared/interview/late-answers';
import { type InflightQa, savePayload } from '#shared/questions/qa-save';
import { flushFolder } from '../files/flush-folder';
import { writeFileAtomicallySync } from '../files/write-file-atomically';
import type { EndOwner, NativeEndAttribution } from './native-end-coordinator';
import { nativeEndNamespace } from './native-end-journal';

export const InflightRounds = v.array(
  v.object({
    roundNum: v.number(),
    question: v.string(),
    answer: v.string(),
    sourceType: v.fallback(v.picklist(['voice', 'manual']), 'voice'),
  }),
);

const FileSchema = v.object({
  v: v.literal(1),
  rounds: InflightRounds,
  failures: v.optional(v.number(), 0),
});

const SUFFIX = '.json';

/** The server takes an answer after the end, too, and until then it refuses the next interview. */
const TRIES_BEFORE_END = 3;

/**
 * The answers that an interview couldn't save before its window had to go: one small file for each
 * interview, until the server has them. They go out before the interview's end.
 */
export class UnsentRounds {
  readonly #root: string;

  constructor(root: string) {
    this.#root = root;
  }

  /** They are on the storage device when this returns. */
  keep(whose: NativeEndAttribution, rounds: readonly InflightQa[]): void {
    if (rounds.length > 0) this.#write(whose, { answers: rounds, failures: 0 });
  }

  /** Tries each once, and gives whether the interview's end may follow. Never fails. */
  async send(whose: NativeEndAttribution, server: Connection): Promise<boolean> {
    const late = this.#load(whose);
    const left = await sendLateAnswers(late, (round) =>
      server.send(interviewEndpoints.saveQA(whose.interviewId, savePayload(round))),
    );
    try {
      if (left.answers.length > 0) this.#write(whose, left);
      else rmSync(this.#pathOf(whose), { force: true });
    } catch (error) {
      console.error('[Interview] unsent rounds can’t be changed, and go out again:', error);
    }
    return !holdsUpEnd(left, TRIES_BEFORE_END);
  }

  /** The interviews of a user that have some left. */
  interviewsOf(user: EndOwner): string[] {
    try {
      const names = readdirSync(this.#folderOf(user));
      return names.filter((name) => name.endsWith(SUFFIX)).map((name) => basename(name, SUFFIX));
    } catch {
      return [];
    }
  }

  #write(whose: NativeEndAttribution, { answers, failures }: LateAnswers<InflightQa>): void {
    const content = JSON.stringify({ v: 1, rounds: answers, failures });
    writeFileAtomicallySync(this.#pathOf(whose), content, { mode: 0o600 });
    flushFolder(this.#folderOf(whose));
  }

  /** A file that can't be read must not hold up the end for ever. */
  #load(whose: NativeEndAttribution): LateAnswers<InflightQa> {
    try {
      const file: unknown = JSON.parse(readFileSync(this.#pathOf(whose), 'utf8'));
      const { rounds, failures } = v.parse(FileSchema, file);
      return { answers: rounds, failures };
    } catch (error) {
      const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      if (!isMissing) console.error('[Interview] unsent rounds can’t be read:', error);
      return { answers: [], failures: 0 };
    }
  }

  #pathOf(whose: NativeEndAttribution): string {
    return join(this.#folderOf(whose), `${whose.interviewId.toLowerCase()}${SUFFIX}`);
  }

  #folderOf({ apiBase, ownerId }: EndOwner): string {
    return join(this.#root, nativeEndNamespace(apiBase, ownerId));
  }
}
