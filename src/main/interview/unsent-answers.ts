import { readdirSync, readFileSync, rmSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import * as v from 'valibot';
import { type Call, get } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isKeptBack, isRefusedForGood } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { isRestarting } from '#shared/api/repeat';
import { type Clock, ifInTime } from '#shared/time/clock';
import { flushFolder } from '../files/flush-folder';
import { removeFileQuietly } from '../files/remove-file-quietly';
import {
  A_MOMENT,
  isBusy,
  type Patience,
  retryWhileBusySync,
  TWO_SECONDS,
} from '../files/retry-while-busy';
import { writeFileAtomicallySync } from '../files/write-file-atomically';
import { nativeEndNamespace } from './native-end-journal';
import { askBriefly } from './short-reply';

/** An interview or a practice of somebody. */
export interface OwnedSession {
  readonly interviewId: string;
  readonly ownerId: string;
}

interface UnsentAnswersOptions<Answer> {
  readonly root: string;
  readonly apiBase: string;
  readonly clock: Clock;
  readonly answer: v.GenericSchema<unknown, Answer>;
  save(interviewId: string, answer: Answer): Call;
  /** So long an answer may be stuck before the end passes it. */
  readonly waitWhileStuckMs: number;
}

interface LateAnswers<Answer> {
  readonly answers: readonly Answer[];
  /** Every try since then has found them stuck. Only memory knows: each run begins anew. */
  readonly stuckSinceMs?: number | undefined;
}

interface SentAnswers {
  /** The server has got one just now. */
  readonly saved: boolean;
  /** Why the end has to wait: for another login, or for trouble that passes. */
  readonly trouble?: 'rejected' | 'transient' | undefined;
}

const SUFFIX = '.json';

/** Somebody may wait for the end, but a slow server counts, too. */
const LOOK_MS = 4000;

/**
 * Whether the answer itself may be what is in the way: a firewall may never let one through that has code
 * in it. A dead line and a server that restarts are in the way of everything.
 */
const isStuck = (error: unknown): boolean =>
  isKeptBack(error) || ((failureStatus(error) ?? 0) >= 500 && !isRestarting(error));

/** In an outage the answer fails like everything else, and gets through after it. */
async function isOutage(server: Connection, clock: Clock): Promise<boolean> {
  const profile = await ifInTime(clock, LOOK_MS, askBriefly(server, get('/user/profile')));
  return !profile?.data;
}

/**
 * The answers that a page couldn't save before it had to go: one small file for each session, until the
 * server has them.
 */
export class UnsentAnswers<Answer> {
  readonly #options: UnsentAnswersOptions<Answer>;
  /** What the disk didn't take, by the path of its file. */
  readonly #volatile = new Map<string, LateAnswers<Answer>>();
  /** What it took in this run: a fresh file is the one that Windows holds most. */
  readonly #written = new Map<string, LateAnswers<Answer>>();

  constructor(options: UnsentAnswersOptions<Answer>) {
    this.#options = options;
  }

  get #File() {
    const rounds = v.array(this.#options.answer);
    return v.object({ v: v.literal(1), rounds });
  }

  /** In place of what was kept before. They are on the storage device when this returns. */
  keep(session: OwnedSession, answers: readonly Answer[], patience?: Patience): void {
    this.#write(session, { answers }, patience);
  }

  /** Writes what only memory holds of a session, for there may be no later. */
  writeHeld(session: OwnedSession): void {
    const held = this.#volatile.get(this.#pathOf(session));
    if (held) this.#write(session, held, TWO_SECONDS);
  }

  of(session: OwnedSession): readonly Answer[] {
    return this.#load(session)?.answers ?? [];
  }

  /**
   * Tries each once. All go out at once, since a launch may wait for them. What is kept meanwhile
   * follows if it `isDue`. An end that comes too soon would lose what is left, so it passes only what
   * this very try has found stuck. Never fails.
   */
  async send(
    session: OwnedSession,
    server: Connection,
    { isRepeated = false, isDue = (): boolean => true } = {},
  ): Promise<SentAnswers> {
    const { clock, waitWhileStuckMs } = this.#options;
    const late = this.#load(session);
    if (!late) {
      // The file stays. An end after which its answers would come too late waits for one more try.
      const isWorthWaiting = waitWhileStuckMs > 0 && !isRepeated;
      return { saved: false, trouble: isWorthWaiting ? 'transient' : undefined };
    }
    const save = (answer: Answer): Promise<unknown> =>
      server.send(this.#options.save(session.interviewId, answer)).then(
        () => undefined,
        (error: unknown) => error,
      );
    const errors = await Promise.all(late.answers.map(save));
    const troubles = errors.filter((error) => error && !isRefusedForGood(error));
    const mayBeStuck = waitWhileStuckMs > 0 && troubles.length > 0 && troubles.every(isStuck);
    const areStuck = mayBeStuck && !(await isOutage(server, clock));
    // Meanwhile the page may have handed over more, or its candidate have gone on with them.
    const now = this.#load(session);
    if (!now || JSON.stringify(now.answers) !== JSON.stringify(late.answers)) {
      return isDue() ? this.send(session, server, { isRepeated, isDue }) : { saved: false };
    }

    for (const error of errors.filter(isRefusedForGood)) {
      console.error(`Late answer refused (${failureStatus(error)}), passed over`);
    }
    const answers = late.answers.filter((_, at) => troubles.includes(errors[at]));
    const nowMs = clock.now();
    const { stuckSinceMs = nowMs } = now;
    this.#write(session, { answers, stuckSinceMs: areStuck ? stuckSinceMs : undefined });

    const saved = errors.includes(undefined);
    const stuckMs = areStuck ? Math.max(0, nowMs - stuckSinceMs) : 0;
    if (answers.length === 0 || stuckMs >= waitWhileStuckMs) return { saved };
    const isSignedOut = errors.some((error) => failureStatus(error) === 401);
    return { saved, trouble: isSignedOut ? 'rejected' : 'transient' };
  }

  /** The sessions of a user that have some left. */
  sessionsOf(ownerId: string): string[] {
    const folder = this.#folderOf(ownerId);
    const held = [...this.#volatile]
      .filter(([path, { answers }]) => dirname(path) === folder && answers.length > 0)
      .map(([path]) => basename(path));
    const names = new Set([...held, ...filesIn(folder)]);
    return [...names].map((name) => basename(name, SUFFIX));
  }

  #write(session: OwnedSession, late: LateAnswers<Answer>, patience = A_MOMENT): void {
    const path = this.#pathOf(session);
    this.#volatile.delete(path);
    this.#written.delete(path);
    try {
      if (late.answers.length > 0) {
        const content = JSON.stringify({ v: 1, rounds: late.answers });
        writeFileAtomicallySync(path, content, { mode: 0o600, patience });
        flushFolder(this.#folderOf(session.ownerId));
        this.#written.set(path, late);
      } else {
        rmSync(path, { force: true });
        // A write that failed may have left the words there.
        removeFileQuietly(`${path}.tmp`);
      }
    } catch (error) {
      console.error('Unsent answers can’t be written, and live in memory:', error);
      this.#volatile.set(path, late);
    }
  }

  /** Gives nothing while Windows holds the file. A damaged one must not hold up the end for ever. */
  #load(session: OwnedSession): LateAnswers<Answer> | undefined {
    const path = this.#pathOf(session);
    const held = this.#volatile.get(path) ?? this.#written.get(path);
    if (held) return held;
    try {
      const text = retryWhileBusySync(process.platform, () => readFileSync(path, 'utf8'));
      return { answers: v.parse(this.#File, JSON.parse(text)).rounds };
    } catch (error) {
      const isMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
      if (!isMissing) console.error('Unsent answers can’t be read:', error);
      return isBusy(error, process.platform) ? undefined : { answers: [] };
    }
  }

  #pathOf({ interviewId, ownerId }: OwnedSession): string {
    return join(this.#folderOf(ownerId), `${interviewId.toLowerCase()}${SUFFIX}`);
  }

  #folderOf(ownerId: string): string {
    const { root, apiBase } = this.#options;
    return join(root, nativeEndNamespace(apiBase, ownerId));
  }
}

function filesIn(folder: string): string[] {
  try {
    return readdirSync(folder).filter((name) => name.endsWith(SUFFIX));
  } catch {
    return [];
  }
}
