import { clamp } from '#shared/base/clamp';
import { isOpenRequest } from '#shared/questions/text-rules';
import type { TurnConfig } from '#shared/questions/turn-config';
import { followOnAllowanceMs, type Heard } from './heard';
import { joinParts, keysOf, type Trace, type TurnCommand, type TurnPart } from './records';

/** A speech end that is older belongs to something else than the final that arrives now. */
const SPEECH_END_ANCHOR_MAX_MS = 3000;

const FINAL_QUESTION_END = /(?:[？?]|[吗呢][。.！!]?)$/;

type CandidatePath = 'sentence' | 'early';

interface Window {
  kind: 'waiting';
  windowStart: number;
  deadline: number;
}

type Wait =
  /** The last utterance is unfinished. */
  | { kind: 'collecting' }
  | Window
  /** The interviewer goes on. Without a key, no text of that has come yet. */
  | { kind: 'held'; key: string | undefined; until: number };

/** What the parts of the machine share. */
export interface TurnContext {
  readonly cfg: TurnConfig;
  readonly heard: Heard;
  readonly trace: Trace;
}

/** A question that is not committed yet, and how long to wait for more of it. */
export class TurnCandidate {
  parts: TurnPart[];
  path: CandidatePath;
  /** The partial that the early path took, until its final comes. */
  provisionalKey: string | undefined;
  readonly #context: TurnContext;
  #wait: Wait = { kind: 'collecting' };
  /** One hold for each final: a restless interviewer must not put the answer off for ever. */
  #noRepause = false;

  constructor(
    context: TurnContext,
    opening: { parts: TurnPart[]; path: CandidatePath; complete: boolean },
    now: number,
  ) {
    this.#context = context;
    this.parts = opening.parts;
    this.path = opening.path;
    this.#waitAfresh(opening.complete, now);
  }

  get text(): string {
    return joinParts(this.parts);
  }

  get isComplete(): boolean {
    return this.#wait.kind !== 'collecting';
  }

  get announcement(): TurnCommand {
    return { type: 'candidate', keys: keysOf(this.parts), text: this.text };
  }

  has(key: string): boolean {
    return this.parts.some((part) => part.key === key);
  }

  append(part: TurnPart, complete: boolean, now: number): void {
    this.parts.push(part);
    this.#waitAfresh(complete, now);
  }

  /** The final has borne the partial out; the sentence's window counts if it ends sooner. */
  confirmProvisional(final: TurnPart, now: number): void {
    this.parts = this.parts.map((part) => (part.key === final.key ? { ...part, ...final } : part));
    this.provisionalKey = undefined;
    if (this.#wait.kind !== 'waiting' || this.path !== 'early') return;
    const window = this.#windowOn('sentence', now);
    if (window.deadline >= this.#wait.deadline) return;
    this.path = 'sentence';
    this.#wait = window;
  }

  withdrawProvisional(): void {
    this.parts = this.parts.filter(({ key }) => key !== this.provisionalKey);
    if (this.parts.every(({ leadIn, absorbed }) => leadIn && !absorbed)) this.parts = [];
    this.provisionalKey = undefined;
  }

  /** Weak sentences stay only where the server took them for a question or could not say. */
  dropUnconfirmed(): void {
    this.parts = this.parts.filter(
      ({ absorbed, verdict }) => !absorbed || verdict === 'yes' || verdict === 'failed',
    );
  }

  isDue(now: number): boolean {
    return this.#wait.kind === 'waiting' && this.#wait.deadline <= now;
  }

  /** Due, and so sure that the next tick need not be waited for. */
  isSettled(now: number): boolean {
    const { heard, cfg } = this.#context;
    const isTurnOver = heard.turnP !== undefined && heard.turnP >= cfg.smartTurnHigh;
    return isTurnOver && this.provisionalKey === undefined && this.isDue(now);
  }

  /** A new end-of-turn probability makes the running window longer or shorter. */
  resizeWindow(): void {
    if (this.#wait.kind !== 'waiting') return;
    this.#wait.deadline = this.#wait.windowStart + this.#windowLengthOn(this.path);
  }

  holdIfResumed(now: number): void {
    const { heard, cfg, trace } = this.#context;
    const firstTextAt = this.#lastPartFirstTextAt();
    const resumed =
      this.#wait.kind === 'waiting' &&
      this.provisionalKey === undefined &&
      !this.#noRepause &&
      heard.speaking &&
      firstTextAt !== undefined &&
      heard.resumedSince(firstTextAt) &&
      heard.lastPauseMs <= followOnAllowanceMs(cfg);
    if (!resumed) return;
    const key = [...heard.partials.keys()].findLast((open) => {
      const at = heard.firstTextAt.get(open);
      return !this.has(open) && at !== undefined && at >= heard.lastSpeechStartAt;
    });
    this.#wait = { kind: 'held', key, until: now + cfg.confirmMaxMs };
    trace(`candidate held: interviewer resumed (gap=${heard.lastPauseMs})`);
  }

  holdForPartial(key: string, now: number): void {
    if (this.has(key)) return;
    if (this.#wait.kind === 'held') this.#wait.key ??= key;
    else if (this.#wait.kind === 'waiting' && !this.#noRepause) {
      this.#wait = { kind: 'held', key, until: now + this.#context.cfg.confirmMaxMs };
    }
  }

  /** The final of `key` has come and is no part of the question. */
  resolveHold(key: string, now: number): void {
    if (this.#wait.kind !== 'held') return;
    const decides = this.#wait.key === undefined ? !this.has(key) : this.#wait.key === key;
    if (decides) this.#release(now);
  }

  expireHold(now: number): void {
    if (this.#wait.kind !== 'held' || now < this.#wait.until) return;
    const wasOnlyNoise = this.#wait.key === undefined;
    const window = this.#release(now);
    if (!wasOnlyNoise) return;
    window.deadline = now;
    this.#context.trace('candidate hold expired: commit now');
  }

  #release(now: number): Window {
    const window = this.#windowOn(this.path, now);
    this.#wait = window;
    this.#noRepause = true;
    return window;
  }

  #waitAfresh(complete: boolean, now: number): void {
    this.#noRepause = false;
    this.#wait = complete ? this.#windowOn(this.path, now) : { kind: 'collecting' };
    this.holdIfResumed(now);
  }

  #windowOn(path: CandidatePath, now: number): Window {
    const windowStart = this.#anchorOn(path, now);
    return { kind: 'waiting', windowStart, deadline: windowStart + this.#windowLengthOn(path) };
  }

  /** The time that the recogniser took is silence already, and counts when it is surely ours. */
  #anchorOn(path: CandidatePath, now: number): number {
    const { heard } = this.#context;
    const quietMs = now - heard.lastSpeechEndAt;
    const firstTextAt = this.#lastPartFirstTextAt();
    const endedWithThisQuestion =
      path === 'sentence' &&
      this.provisionalKey === undefined &&
      !heard.speaking &&
      quietMs >= 0 &&
      quietMs <= SPEECH_END_ANCHOR_MAX_MS &&
      [...heard.partials.keys()].every((key) => this.has(key)) &&
      firstTextAt !== undefined &&
      firstTextAt >= heard.lastSpeechStartAt;
    return endedWithThisQuestion ? heard.lastSpeechEndAt : now;
  }

  #windowLengthOn(path: CandidatePath): number {
    const { cfg, heard } = this.#context;
    const { turnP } = heard;
    const endsAsQuestion =
      path === 'sentence' &&
      this.provisionalKey === undefined &&
      FINAL_QUESTION_END.test(this.text.trim());
    let lengthMs = path === 'early' ? cfg.earlyConfirmMs : cfg.confirmMs;
    if (turnP !== undefined && turnP >= cfg.smartTurnHigh) lengthMs = cfg.confirmMinMs;
    else if (turnP !== undefined && turnP < cfg.smartTurnLow && !endsAsQuestion) {
      lengthMs = cfg.confirmMaxMs;
    }
    if (path === 'early' || !isOpenRequest(this.text)) return lengthMs;
    return clamp(lengthMs, cfg.openRequestConfirmMs, cfg.confirmMaxMs);
  }

  #lastPartFirstTextAt(): number | undefined {
    const last = this.parts.at(-1);
    return last && this.#context.heard.firstTextAt.get(last.key);
  }
}
