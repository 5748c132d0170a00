import { SAMPLES_PER_MS } from '#shared/audio/units';
import { fieldsOf } from '#shared/base/is-record';
import { MAX_TRACED_WORDS, type WordStart } from '#shared/recognition/lane-event';
import { textOf } from '../word-starts';
import type { SessionEvents } from './session';
import { numberIn } from './socket';
import {
  MAX_WORD_TEXT,
  type StreamBWord,
  sliceStreamBWordStarts,
  WORD_OFFSET_MS,
} from './stream-b-word-starts';

const SENTENCE = /^[^。？！?!]*[。？！?!]+[”’」』）)"']*/;
const ONLY_MARKS = /^[。？！?!，,、；;\s]*$/;

/** The last raised characters by which the cut is found again, and how far it may have moved. */
const ANCHOR_CHARS = 3;
const ANCHOR_WINDOW = 6;

/** People say four or five syllables in a second. A Latin word has one for about three letters. */
const SYLLABLE_MS = 200;
const SYLLABLE = /\p{L}\p{Ll}{1,2}|[^\s\p{P}]/gu;

const isContentChar = (char: string) => !/[\s\p{P}]/u.test(char);
const contentOf = (text: string) => [...text].filter(isContentChar);
const spokenMs = (word: string) => (word.match(SYLLABLE)?.length ?? 0) * SYLLABLE_MS;

/** Where a connection's audio lies in the session's stream. */
interface AudioSpan {
  readonly startSample: number;
  readonly writtenSamples: number;
}

/**
 * How many content characters have been raised, after the provider may have rewritten them: the
 * cut follows the last raised characters rather than staying at the old count.
 */
function reanchored(content: readonly string[], raised: number, anchor: readonly string[]): number {
  const count = Math.min(raised, content.length);
  for (let length = count > 0 ? anchor.length : 0; length > 0; length--) {
    const wanted = anchor.slice(-length).join('');
    const endsAt = (end: number) =>
      end >= length &&
      end <= content.length &&
      content.slice(end - length, end).join('') === wanted;
    for (let distance = 0; distance <= ANCHOR_WINDOW; distance++) {
      const end = [count - distance, count + distance].find(endsAt);
      if (end !== undefined) return end;
    }
  }
  return count;
}

function readWords(words: unknown): StreamBWord[] {
  const list = (value: unknown) => (Array.isArray(value) ? value.map(fieldsOf) : []);
  return list(words).map(({ cw, bg }) => ({
    text: list(cw)
      .map(({ w }) => w ?? '')
      .join(''),
    bg: numberIn(bg) ?? null,
  }));
}

/**
 * The text of one connection. Stream-b sends numbered segments, which it may replace later, and
 * knows no sentences: one is cut off wherever the text gains a final mark.
 */
export class StreamBText {
  /** Whether the connection has recognised anything. */
  gotText = false;
  /** Where the last word seen lies in the connection's audio. Its end is an estimate. */
  lastWord: { beginMs: number; endMs: number } | undefined;
  /** How much audio had been written when the last words came. */
  writtenAtLastTextMs = 0;

  readonly #keyPrefix: string;
  readonly #audio: AudioSpan;
  readonly #events: Pick<SessionEvents, 'onPartial' | 'onSentence'>;
  readonly #segments = new Map<number, StreamBWord[]>();
  #tracesWords = true;
  #raisedCount = 0;
  #anchor: string[] = [];
  #sentenceIndex = 0;
  #partial: { text: string; beginMs: number } | undefined;

  constructor(
    keyPrefix: string,
    audio: AudioSpan,
    events: Pick<SessionEvents, 'onPartial' | 'onSentence'>,
  ) {
    this.#keyPrefix = keyPrefix;
    this.#audio = audio;
    this.#events = events;
  }

  applyResult(result: Record<string, unknown>): void {
    const number = numberIn(result.sn);
    if (number === undefined) return;
    if (result.pgs === 'rpl' && Array.isArray(result.rg) && result.rg.length === 2) {
      const [first, last] = result.rg;
      for (const old of this.#segments.keys()) {
        if (old >= Number(first) && old <= Number(last)) this.#segments.delete(old);
      }
    }
    this.#setSegment(number, readWords(result.ws));

    let tail = this.#unraisedTail();
    for (let match = SENTENCE.exec(tail); match; match = SENTENCE.exec(tail)) {
      const text = match[0].trim();
      const wordStarts = this.#wordStarts(text);
      const content = contentOf(text);
      this.#raisedCount += content.length;
      this.#anchor = [...this.#anchor, ...content].slice(-ANCHOR_CHARS);
      tail = tail.slice(match[0].length);
      if (!ONLY_MARKS.test(text)) this.#closeSentence(text, wordStarts, false);
      // The listener ended the connection, which has raised the rest.
      if (this.#segments.size === 0) return;
    }
    this.#raisePartial(tail.trim());
  }

  /** At the connection's end: raises what is left, and closes the open partial in any case. */
  flushTail(abnormal: boolean): void {
    const tail = this.#unraisedTail().trim();
    const wordStarts = this.#wordStarts(tail);
    this.#segments.clear();
    if (tail) this.#closeSentence(tail, wordStarts, abnormal);
    else if (this.#partial)
      this.#closeSentence(abnormal ? this.#partial.text : '', undefined, abnormal);
  }

  #setSegment(number: number, words: StreamBWord[]): void {
    this.#segments.set(number, words);
    if (words.length > 0) this.writtenAtLastTextMs = this.#audio.writtenSamples / SAMPLES_PER_MS;
    for (const { text, bg } of words) {
      if (bg === null || bg <= 0) continue;
      const beginMs = bg * WORD_OFFSET_MS;
      this.lastWord = { beginMs, endMs: beginMs + spokenMs(text) };
    }
    const all = this.#words();
    if (all.length > MAX_TRACED_WORDS || textOf(all).length > MAX_WORD_TEXT) {
      this.#tracesWords = false;
    }
  }

  #words(): StreamBWord[] {
    return [...this.#segments].sort(([a], [b]) => a - b).flatMap(([, words]) => words);
  }

  #unraisedTail(): string {
    const chars = [...textOf(this.#words())];
    this.#raisedCount = reanchored(chars.filter(isContentChar), this.#raisedCount, this.#anchor);
    const positions = chars.flatMap((char, at) => (isContentChar(char) ? at : []));
    return chars.slice(positions[this.#raisedCount] ?? chars.length).join('');
  }

  #wordStarts(text: string): WordStart[] | undefined {
    if (!this.#tracesWords) return undefined;
    const { startSample, writtenSamples } = this.#audio;
    const tail = this.#unraisedTail();
    return sliceStreamBWordStarts(this.#words(), text, tail, startSample, writtenSamples);
  }

  /** Results have no times: the end of the audio written so far has to do. */
  #positionMs(): number {
    return Math.round((this.#audio.startSample + this.#audio.writtenSamples) / SAMPLES_PER_MS);
  }

  #raisePartial(text: string): void {
    if (!text || this.#partial?.text === text) return;
    this.gotText = true;
    this.#partial = { text, beginMs: this.#partial?.beginMs ?? this.#positionMs() };
    this.#events.onPartial({
      type: 'partial',
      sentenceKey: this.#keyPrefix + this.#sentenceIndex,
      ...this.#partial,
      sourceTime: 'estimated',
      wordStarts: this.#wordStarts(text),
    });
  }

  #closeSentence(text: string, wordStarts: WordStart[] | undefined, recovered: boolean): void {
    const endMs = this.#positionMs();
    const beginMs = this.#partial?.beginMs ?? endMs;
    this.#partial = undefined;
    this.gotText = true;
    this.#events.onSentence({
      type: 'sentence',
      sentenceKey: this.#keyPrefix + this.#sentenceIndex++,
      text,
      beginMs,
      endMs,
      sourceTime: 'estimated',
      wordStarts,
      ...(recovered && { recovered }),
    });
  }
}
