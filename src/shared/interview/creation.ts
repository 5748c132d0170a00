import { failureStatus } from '#shared/api/failure-status';
import type {
  CreationReceipt,
  InterviewCreateRequest,
  InterviewRecord,
} from '#shared/api/interview';
import { isRecord } from '#shared/base/is-record';
import { isRandomUuid } from '#shared/base/uuid';
import type { InterviewCreationJournal, PendingCreation } from '#shared/interview/creation-journal';
import {
  type CoreInterview,
  parseCoreInterview,
  parseCreationReceipt,
} from '#shared/interview/creation-receipt';

interface CreationOptions {
  readonly journal: InterviewCreationJournal;
  /** Whether user, token and server are still those of the launch. */
  isCurrent(): boolean;
  newRequestKey(): string;
  post(body: InterviewCreateRequest): Promise<unknown>;
  receipt(requestKey: string): Promise<unknown>;
  /** Nothing comes of a request key once it was closed, however late its request arrives. */
  close(requestKey: string): Promise<unknown>;
  end(interviewId: string): Promise<unknown>;
  /** The core's answer to "what runs?". */
  coreInterview(): Promise<unknown>;
  /** Makes the core refuse every start that comes with the key; not while an interview runs. */
  blockLaunch(requestKey: string): Promise<unknown>;
}

/** What a creation that was cut off has come to. */
type CreationState =
  CreationReceipt['state'] | 'COMPLETED' | 'STARTING' | 'RUNNING' | 'OTHER_ACTIVE';

/**
 * Creates an interview at most once for a launch, whatever is cut off on the way.
 *
 * The key of a creation is written down before the request leaves. Whoever finds it later asks the
 * server what came of it and closes it, so that no interview goes on that nobody sees.
 */
export class InterviewCreationClient {
  readonly #options: CreationOptions;
  #attemptedStart = false;

  constructor(options: CreationOptions) {
    this.#options = options;
  }

  async create(body: InterviewCreateRequest): Promise<InterviewRecord> {
    const { journal, newRequestKey, post } = this.#options;
    this.#checkScope();
    const requestKey = newRequestKey();
    journal.begin(requestKey);
    const interview = await post({ ...body, requestKey }).catch(async (error: unknown) => {
      throw isRejection(error) ? await this.#closed(error) : error;
    });
    if (!isRecord(interview) || !isRandomUuid(interview.id)) {
      throw new Error('INTERVIEW_CREATION_INVALID');
    }
    journal.bind(requestKey, interview.id);
    return interview as unknown as InterviewRecord;
  }

  pending(): PendingCreation | null {
    return this.#options.journal.read();
  }

  /** The key under which an interview was created; the core's start request carries it. */
  requestKey(interviewId: string): string {
    const pending = this.pending();
    if (pending?.interviewId !== interviewId) throw new Error('INTERVIEW_CREATION_INVALID');
    return pending.requestKey;
  }

  /** Gives whether the interview runs in the core, also when the answer to the start was lost. */
  async start(interview: { id: string }, invoke: () => Promise<boolean>): Promise<boolean> {
    this.#checkScope();
    this.requestKey(interview.id);
    this.#attemptedStart = true;
    const started = (await invoke().catch(() => false)) || (await this.#runs(interview.id));
    if (started) this.#acknowledge(interview.id);
    return started;
  }

  /** Whether a failed launch may end its interview: not when the core could be running it. */
  async canCleanup(interviewId: string): Promise<boolean> {
    if (!this.#attemptedStart) return true;
    try {
      const running = await this.#coreInterview();
      return running.kind === 'idle' || running.interviewId !== interviewId;
    } catch {
      return false;
    }
  }

  async end(interviewId: string): Promise<void> {
    await this.#options.end(interviewId);
    this.#acknowledge(interviewId);
  }

  /** Makes room for a new creation: what an earlier launch left is closed, or else put aside. */
  async settle(): Promise<void> {
    const { journal } = this.#options;
    this.#checkScope();
    let pending: PendingCreation | null;
    try {
      pending = journal.read();
    } catch {
      journal.park(this.#keyOfDamaged());
      return;
    }
    if (!pending) return;
    try {
      await this.close();
    } catch (error) {
      const { message } = error as Error;
      if (message === 'INTERVIEW_STILL_ACTIVE') throw new Error('INTERVIEW_PREVIOUS_ACTIVE');
      if (message === 'INTERVIEW_SCOPE_CHANGED') throw error;
      journal.park(pending.requestKey);
    }
  }

  /** Closes what it can of the creations that were put aside; the others wait for the next launch. */
  async drainParked(): Promise<void> {
    const { journal, isCurrent } = this.#options;
    for (const requestKey of journal.parked()) {
      if (!isCurrent()) return;
      try {
        await this.#shut(requestKey);
        journal.unpark(requestKey);
      } catch {
        // It stays parked.
      }
    }
  }

  async close(): Promise<void> {
    const { journal } = this.#options;
    this.#checkScope();
    const pending = journal.read();
    if (!pending) return;
    const { requestKey } = pending;
    await this.#shut(requestKey, (interviewId) => journal.bind(requestKey, interviewId));
    journal.clear(requestKey);
  }

  /** What the pending creation has come to; null when there is none. Dormant: nothing calls it. */
  async inspect(): Promise<{ state: CreationState } | null> {
    const { journal } = this.#options;
    this.#checkScope();
    const pending = journal.read();
    if (!pending) return null;
    const { requestKey } = pending;
    const { state, interview } = await this.#receipt(requestKey);
    if (interview) journal.bind(requestKey, interview.id);
    const running = await this.#inScope(this.#coreInterview());
    if (running.kind !== 'idle') {
      if (running.interviewId !== (interview?.id ?? pending.interviewId)) {
        return { state: 'OTHER_ACTIVE' };
      }
      if (running.kind === 'starting') return { state: 'STARTING' };
      journal.clear(requestKey);
      return { state: 'RUNNING' };
    }
    return { state: interview && interview.status !== 'IN_PROGRESS' ? 'COMPLETED' : state };
  }

  /**
   * Makes a damaged record whole again, from its key and the server's answer.
   * Dormant: nothing calls it.
   */
  async repair(): Promise<void> {
    const { journal } = this.#options;
    this.#checkScope();
    const candidate = journal.repairCandidate();
    await this.#block(candidate.requestKey);
    const { interview } = await this.#receipt(candidate.requestKey);
    journal.restore(candidate, interview?.id ?? null);
  }

  /** Sees to it that nothing comes of a key any more, neither here nor on the server. */
  async #shut(requestKey: string, found: (interviewId: string) => void = () => {}): Promise<void> {
    const { close, end } = this.#options;
    await this.#block(requestKey);
    const reply = await this.#inScope(close(requestKey));
    const { state, interview } = parseCreationReceipt(reply, requestKey);
    if (state === 'NOT_FOUND') throw new Error('INTERVIEW_CREATION_INVALID');
    if (!interview) return;
    found(interview.id);
    if (interview.status === 'IN_PROGRESS') await this.#inScope(end(interview.id));
  }

  /** The rejection, marked `creationClosed` when nothing is left of the creation. */
  async #closed(rejection: unknown): Promise<unknown> {
    try {
      await this.close();
      return Object.assign(rejection as object, { creationClosed: true });
    } catch {
      return rejection;
    }
  }

  async #block(requestKey: string): Promise<void> {
    const isBlocked = await this.#inScope(this.#options.blockLaunch(requestKey));
    if (isBlocked !== true) throw new Error('INTERVIEW_STILL_ACTIVE');
  }

  async #receipt(requestKey: string): Promise<CreationReceipt> {
    const reply = await this.#inScope(this.#options.receipt(requestKey));
    return parseCreationReceipt(reply, requestKey);
  }

  async #coreInterview(): Promise<CoreInterview> {
    return parseCoreInterview(await this.#options.coreInterview());
  }

  async #runs(interviewId: string): Promise<boolean> {
    const running = await this.#coreInterview();
    if (running.kind === 'idle' || running.interviewId !== interviewId) return false;
    if (running.kind === 'starting') throw new Error('INTERVIEW_START_UNKNOWN');
    return true;
  }

  #acknowledge(interviewId: string): void {
    const { journal } = this.#options;
    try {
      const pending = journal.read();
      if (pending?.interviewId === interviewId) journal.clear(pending.requestKey);
    } catch {
      // The next launch settles it.
    }
  }

  #keyOfDamaged(): string | null {
    try {
      return this.#options.journal.repairCandidate().requestKey;
    } catch {
      return null;
    }
  }

  /** An answer counts only for the user and the server that it was asked for. */
  async #inScope<Answer>(answer: Promise<Answer>): Promise<Answer> {
    const given = await answer;
    this.#checkScope();
    return given;
  }

  #checkScope(): void {
    if (!this.#options.isCurrent()) throw new Error('INTERVIEW_SCOPE_CHANGED');
  }
}

/** A 4xx says that the server made no interview; after anything else nobody knows. */
function isRejection(error: unknown): boolean {
  const status = failureStatus(error) ?? 0;
  return status >= 400 && status < 500;
}
