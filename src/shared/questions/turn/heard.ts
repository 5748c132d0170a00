import { DEFAULT_HYSTERESIS_CONFIG } from '#shared/audio/hysteresis';
import { isComplete, isOpenRequest, questionScore } from '#shared/questions/text-rules';
import type { TurnConfig } from '#shared/questions/turn-config';

const MAX_FIRST_TEXT_KEYS = 200;

/** A partial that is older than the speech end by more lacks the last words. */
const PARTIAL_EDGE_TOLERANCE_MS = 150;

const ENDS_MID_SENTENCE = /[，,、；;：:]$/;

interface OpenPartial {
  key: string;
  text: string;
  at: number;
}

/** The longest pause within one turn, as the speech edges report it: both of them come late. */
export const followOnAllowanceMs = (cfg: TurnConfig): number =>
  cfg.confirmMs + DEFAULT_HYSTERESIS_CONFIG.onMs + cfg.interviewerOffMs;

/** What has been heard of the interviewer so far: speech edges, open partials, and their times. */
export class Heard {
  speaking = false;
  lastSpeechStartAt = Number.NEGATIVE_INFINITY;
  lastSpeechEndAt = Number.NEGATIVE_INFINITY;
  /** The end of the stretch of speech before the latest one. */
  prevEndAtStart = Number.NEGATIVE_INFINITY;
  lastTextAt = Number.NEGATIVE_INFINITY;
  /** How likely it is that the interviewer has finished the turn. */
  turnP: number | undefined;
  readonly firstTextAt = new Map<string, number>();
  /** The utterances whose final has not come. */
  readonly partials = new Map<string, OpenPartial>();

  /** The pause before the latest speech start; endless before the first speech end. */
  get lastPauseMs(): number {
    return this.lastSpeechStartAt - this.prevEndAtStart;
  }

  speechStart(now: number): void {
    this.prevEndAtStart = this.lastSpeechEndAt;
    this.lastSpeechStartAt = now;
    this.speaking = true;
    this.turnP = undefined;
  }

  speechEnd(now: number): void {
    this.speaking = false;
    this.lastSpeechEndAt = now;
  }

  /** True for the first text of an utterance. */
  noteText(key: string, now: number): boolean {
    if (this.firstTextAt.has(key)) return false;
    this.firstTextAt.set(key, now);
    const [oldest = key] = this.firstTextAt.keys();
    if (this.firstTextAt.size > MAX_FIRST_TEXT_KEYS) this.firstTextAt.delete(oldest);
    return true;
  }

  /** Whether the interviewer paused and spoke again after the first text at `firstTextAt`. */
  resumedSince(firstTextAt: number): boolean {
    return this.lastSpeechStartAt > firstTextAt && Number.isFinite(this.prevEndAtStart);
  }

  /** Finds the utterance whose text came first, among those that `fits` accepts. */
  earliest(keys: Iterable<string>, fits: (key: string, firstAt: number) => boolean) {
    let found: { key: string; at: number } | undefined;
    for (const key of keys) {
      const at = this.firstTextAt.get(key);
      if (at !== undefined && fits(key, at) && (!found || at < found.at)) found = { key, at };
    }
    return found?.key;
  }

  /** The newest partial, once the interviewer has been quiet long enough to go by it. */
  partialInSilence(cfg: TurnConfig, now: number): OpenPartial | undefined {
    const quietMs = now - this.lastSpeechEndAt;
    if (this.speaking || !Number.isFinite(quietMs) || quietMs < cfg.earlySilenceMs) {
      return undefined;
    }
    let latest: OpenPartial | undefined;
    for (const partial of this.partials.values()) {
      if (!latest || partial.at >= latest.at) latest = partial;
    }
    return latest;
  }

  /** Whether a partial may stand in for its final. An open request usually goes on. */
  isEarlyQuestion(partial: OpenPartial, cfg: TurnConfig, now: number): boolean {
    const { text } = partial;
    return (
      questionScore(text).level === 'STRONG' &&
      (isComplete(text) || this.#isSettled(partial, cfg, now)) &&
      !isOpenRequest(text)
    );
  }

  #isSettled({ text, at }: OpenPartial, cfg: TurnConfig, now: number): boolean {
    const trimmed = text.trim();
    return (
      !ENDS_MID_SENTENCE.test(trimmed) &&
      at >= this.lastSpeechEndAt - PARTIAL_EDGE_TOLERANCE_MS &&
      (this.turnP === undefined || this.turnP >= cfg.smartTurnLow) &&
      now - at >= cfg.partialSettleMs &&
      isComplete(`${trimmed}。`)
    );
  }
}
