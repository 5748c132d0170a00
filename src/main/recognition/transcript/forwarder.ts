import type { AudioSourceSpan } from '#shared/audio/audio-source-ledger';
import type { SttChannel } from '#shared/audio/channel';
import { clamp } from '#shared/base/clamp';
import {
  type LanePartial,
  type LaneResult,
  type LaneSentence,
  MAX_TRACED_TEXT,
  type SttLaneEvent,
} from '#shared/recognition/lane-event';
import type { GapMarkEvent, TranscriptEvent } from '#shared/recognition/transcript-event';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { EchoPrefixCutter } from './echo-prefix';
import { EchoReferences } from './echo-references';
import { closingEvent, durationMsOf, partialEvent, sentenceEvent } from './events';
import { type HeldSentence, HeldSentences } from './held-sentences';
import { sumTranscriptStats } from './stats';

const ECHO_WINDOW_MS = 3000;
const ECHO_THRESHOLD = 0.7;

/** Whatever is asked for, the candidate waits no longer for their own words. */
const MAX_STAGING_MS = 2000;
const MAX_REFERENCE_HOLD_MS = 3000;
const MAX_QUARANTINE_MS = 2000;

/** With measurements of where the microphone's audio came from. Without them nothing is held back. */
export interface SourceEvidenceOptions {
  /** How long a partial of the candidate waits before it is shown. */
  pendingPartialMs?: number;
  /** How long a sentence may wait for the interviewer's, of which it may be the echo. */
  pendingReferenceMs?: number;
  /** How long a sentence waits whose speaker isn't known. */
  quarantineUnknownReferenceMs?: number;
  qualifyEchoPrefix?(spans: AudioSourceSpan[]): boolean;
  allowMePartial?(partial: LanePartial): boolean;
  allowMeSentence?(sentence: LaneSentence): boolean;
}

interface TranscriptForwarderOptions extends SourceEvidenceOptions {
  clock: Clock;
  emit(event: TranscriptEvent): void;
  log?(line: string): void;
  echoWindowMs?: number;
  echoThreshold?: number;
}

function boundedMs(asked: number | undefined, maxMs: number, otherwise = 0): number {
  if (asked === undefined || !Number.isFinite(asked)) return otherwise;
  return clamp(asked, 0, maxMs);
}

/** Evidence that fails confirms nothing. */
function confirms<Result>(check: ((result: Result) => boolean) | undefined, result: Result) {
  try {
    return !check || check(result);
  } catch {
    return false;
  }
}

const isOversized = ({ text }: LaneResult) => text.length > MAX_TRACED_TEXT;

/** Makes the transcript of both lanes' events, and keeps the interviewer's echo out of "me". */
export class TranscriptForwarder {
  readonly stats = sumTranscriptStats([]);

  readonly #options: TranscriptForwarderOptions;
  readonly #startedAt: number;
  readonly #cutter: EchoPrefixCutter | undefined;
  readonly #held: HeldSentences;
  readonly #stagingTimer: Timer;
  #echo: EchoReferences;
  /** The candidate's latest partial, which may still turn out to be echo. */
  #liveLine: { partial: LanePartial; atMs: number } | undefined;
  #staged: { partial: LanePartial; atMs: number } | undefined;
  #isDisposed = false;

  constructor(options: TranscriptForwarderOptions) {
    const { clock, echoWindowMs = ECHO_WINDOW_MS, echoThreshold = ECHO_THRESHOLD } = options;
    this.#options = options;
    this.#startedAt = clock.now();
    this.#echo = new EchoReferences(echoWindowMs, echoThreshold);
    this.#cutter = options.qualifyEchoPrefix && new EchoPrefixCutter(options.qualifyEchoPrefix);
    this.#held = new HeldSentences(clock, (held) => this.#emit(this.#expire(held)));
    this.#stagingTimer = new Timer(clock);
  }

  handle(channel: SttChannel, event: SttLaneEvent): void {
    if (this.#isDisposed || event.type === 'usage' || event.type === 'state') return;
    const atMs = this.#nowMs();
    if (event.type === 'gap') this.#emit(this.#gapMark(event.seconds, atMs));
    else if (channel === 'interviewer') this.#onInterviewer(event, atMs);
    else if (this.#held.hasExpired(event.sentenceKey)) return;
    else if (event.type === 'partial') this.#onMePartial(this.#cut(event, atMs), atMs);
    else this.#onMeSentence(event, atMs);
  }

  /** Publishes or gives up everything that is still held back. */
  flush(): void {
    this.#releaseStaged();
    for (const held of this.#held.all()) this.#emit(this.#expire(held));
  }

  /** Nothing is emitted from now on; `emit` and the evidence may call it too. */
  dispose(): void {
    this.#isDisposed = true;
    this.#unstage();
    this.#held.clear();
    this.#liveLine = undefined;
  }

  #onInterviewer(result: LaneResult, atMs: number): void {
    this.#cutter?.note(result, atMs);
    this.#echo.note(result, atMs);
    if (result.type === 'partial') this.#emit(partialEvent('interviewer', result, atMs));
    else this.#publish('interviewer', result, atMs);
    if (result.type === 'partial' || result.text.trim()) this.#closeLiveLineIfEcho(atMs);
    if (result.type === 'sentence') this.#resolveHeld(result);
  }

  #onMePartial(partial: LanePartial, atMs: number): void {
    if (this.#isDisposed || this.#held.get(partial.sentenceKey)) return;
    if (this.#staged?.partial.sentenceKey !== partial.sentenceKey) this.#unstage();
    this.#liveLine = { partial, atMs };
    if (this.#closeLiveLineIfEcho(atMs) || this.#isDisposed) return;

    const stagingMs = boundedMs(this.#options.pendingPartialMs, MAX_STAGING_MS);
    if (stagingMs === 0) {
      if (this.#isAllowed(partial)) this.#emit(partialEvent('me', partial, atMs));
    } else if (isOversized(partial)) this.#unstage();
    else {
      if (!this.#staged) this.#stagingTimer.set(stagingMs, () => this.#releaseStaged());
      this.#staged = { partial, atMs };
    }
  }

  #releaseStaged(): void {
    const staged = this.#staged;
    this.#unstage();
    if (!staged) return;
    const key = staged.partial.sentenceKey;
    if (this.#held.hasExpired(key) || this.#held.get(key)) return;
    const nowMs = this.#nowMs();
    const partial = this.#cut(staged.partial, nowMs);
    if (!this.#isAllowed(partial)) return;
    const mayBeEcho =
      this.#echo.isEcho(partial, nowMs) ||
      this.#echo.keyGrownBy(partial, nowMs) !== undefined ||
      this.#echo.beginsSentence(partial, nowMs);
    if (mayBeEcho) this.#closeLine(key, staged.atMs);
    else this.#emit(partialEvent('me', partial, staged.atMs));
  }

  #closeLiveLineIfEcho(atMs: number): boolean {
    const line = this.#liveLine;
    if (!line || atMs - line.atMs > this.#echo.windowMs) return false;
    const staged = this.#staged;
    if (this.#cutter && staged?.partial.sentenceKey === line.partial.sentenceKey) {
      // The interviewer's text has grown since, and may account for more of the line.
      line.partial = staged.partial = this.#cut(staged.partial, atMs);
    }
    const { text, sentenceKey } = line.partial;
    if (!text.trim() || !this.#echo.isEcho(line.partial, atMs)) return false;
    this.#closeLine(sentenceKey, atMs);
    return true;
  }

  #onMeSentence(whole: LaneSentence, atMs: number): void {
    if (this.#holdUnknownReference(whole, atMs)) return;
    const sentence = this.#cut(whole, atMs);
    if (this.#holdUnconfirmedVoice(sentence, atMs) || this.#isDisposed) return;

    const { sentenceKey: key, text } = sentence;
    if (this.#staged?.partial.sentenceKey === key) this.#unstage();
    const held = this.#held.get(key);
    if (held && isOversized(sentence)) {
      this.#emit(this.#expire(held));
      return;
    }
    if (held?.doubt.kind === 'reference') {
      held.sentence = sentence;
      return;
    }
    if (held) this.#held.release(held);
    if (this.#holdForReference(sentence, atMs)) return;

    this.#forgetLine(key);
    const isEcho = text.trim() !== '' && this.#echo.isEcho(sentence, atMs);
    if (isEcho) {
      this.stats.echoDropped++;
      this.#options.log?.(
        `[stt:transcript] me sentence dropped as echo (${this.stats.echoDropped})`,
      );
    }
    this.#publish('me', isEcho ? { ...sentence, text: '' } : sentence, atMs);
  }

  #holdUnknownReference(sentence: LaneSentence, atMs: number): boolean {
    const holdMs = boundedMs(this.#options.quarantineUnknownReferenceMs, MAX_QUARANTINE_MS);
    if (holdMs === 0 || sentence.sourceTime !== 'estimated') return false;
    if (!this.#cutter?.leavesUnknownTail(sentence, atMs)) return false;
    this.#hold({ sentence, atMs, doubt: { kind: 'unknown-reference' } }, holdMs);
    return true;
  }

  #holdUnconfirmedVoice(sentence: LaneSentence, atMs: number): boolean {
    const { allowMeSentence, quarantineUnknownReferenceMs: askedMs } = this.#options;
    if (!allowMeSentence || !sentence.text.trim()) return false;
    if (this.#echo.isEcho(sentence, atMs) || confirms(allowMeSentence, sentence)) return false;
    const kept = isOversized(sentence) ? { ...sentence, text: '' } : sentence;
    const holdMs = boundedMs(askedMs, MAX_QUARANTINE_MS, MAX_QUARANTINE_MS);
    const held = this.#hold({ sentence: kept, atMs, doubt: { kind: 'unconfirmed-voice' } }, holdMs);
    if (held && kept !== sentence) this.#emit(this.#expire(held, false));
    return true;
  }

  #holdForReference(sentence: LaneSentence, atMs: number): boolean {
    const holdMs = boundedMs(this.#options.pendingReferenceMs, MAX_REFERENCE_HOLD_MS);
    const referenceKey = holdMs > 0 ? this.#echo.keyGrownBy(sentence, atMs) : undefined;
    if (referenceKey === undefined || this.#echo.isEcho(sentence, atMs)) return false;
    this.#hold({ sentence, atMs, doubt: { kind: 'reference', referenceKey } }, holdMs);
    return true;
  }

  /** While a sentence is held its line is closed, so that no doubtful words stand on the screen. */
  #hold(wanted: HeldSentence, holdMs: number): HeldSentence | undefined {
    const key = wanted.sentence.sentenceKey;
    if (this.#held.get(key)) return this.#held.hold(wanted, holdMs);
    const { surplus } = this.#held;
    const mark = surplus && this.#expire(surplus, wanted.doubt.kind === 'reference');
    if (this.#isDisposed) return undefined;
    const held = this.#held.hold(wanted, holdMs);
    this.#emit(mark);
    this.#closeLine(key, wanted.atMs);
    return held;
  }

  #resolveHeld(said: LaneSentence): void {
    for (const held of this.#held.all()) {
      const { sentence, atMs, doubt } = held;
      if (doubt.kind === 'unconfirmed-voice' && this.#echo.isEcho(sentence, atMs)) {
        if (this.#held.release(held)) this.#onMeSentence(sentence, atMs);
      } else if (doubt.kind === 'reference' && doubt.referenceKey === said.sentenceKey) {
        const usual = this.#echo;
        this.#echo = usual.only(said, atMs);
        try {
          if (this.#held.release(held)) this.#onMeSentence(sentence, atMs);
        } finally {
          this.#echo = usual;
        }
      }
    }
  }

  /** Publishes the sentence if its voice has been confirmed by now; else gives the mark for it. */
  #expire(held: HeldSentence, asksAgain = true): GapMarkEvent | undefined {
    if (!this.#held.release(held)) return undefined;
    const { sentence, atMs, doubt } = held;
    const mayPass = asksAgain && doubt.kind === 'unconfirmed-voice';
    if (mayPass && confirms(this.#options.allowMeSentence, sentence)) {
      this.#onMeSentence(sentence, atMs);
      return undefined;
    }
    this.#held.markExpired(sentence.sentenceKey);
    const mark = this.#gapMark(durationMsOf(sentence) / 1000, atMs);
    return doubt.kind === 'reference' ? mark : { ...mark, reason: 'unconfirmed-speaker' };
  }

  #publish(speaker: SttChannel, sentence: LaneSentence, atMs: number): void {
    this.#emit(sentenceEvent(speaker, sentence, atMs));
    if (!sentence.text.trim()) return;
    this.stats.sentences[speaker]++;
    if (sentence.recovered) this.stats.recovered++;
  }

  #gapMark(seconds: number, atMs: number): GapMarkEvent {
    this.stats.gapSeconds += seconds;
    return { type: 'mark', kind: 'gap', seconds, atMs };
  }

  #closeLine(key: string, atMs: number): void {
    this.#forgetLine(key);
    this.#emit(closingEvent(key, atMs));
  }

  #forgetLine(key: string): void {
    if (this.#staged?.partial.sentenceKey === key) this.#unstage();
    if (this.#liveLine?.partial.sentenceKey === key) this.#liveLine = undefined;
  }

  #unstage(): void {
    this.#staged = undefined;
    this.#stagingTimer.clear();
  }

  #isAllowed(partial: LanePartial): boolean {
    return !partial.text.trim() || confirms(this.#options.allowMePartial, partial);
  }

  #cut<Result extends LaneResult>(result: Result, atMs: number): Result {
    return this.#cutter?.withoutEchoPrefix(result, atMs) ?? result;
  }

  #emit(event: TranscriptEvent | undefined): void {
    if (event && !this.#isDisposed) this.#options.emit(event);
  }

  #nowMs(): number {
    return this.#options.clock.now() - this.#startedAt;
  }
}
