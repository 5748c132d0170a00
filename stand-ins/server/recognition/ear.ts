import { peakOf } from '#shared/audio/samples';
import { bestMatch, energy, likeness } from './matching';
import { type Line, repertoire } from './repertoire';

const SAMPLES_PER_MS = 16;
const STEP = 100 * SAMPLES_PER_MS;
/** What it takes to tell one place of the recordings from all others, and to confirm a syllable. */
const SEARCH_WINDOW = 2 * STEP;
const PEAK_REACH = 15 * SAMPLES_PER_MS;
/** A place that is found late still gives the syllables just before it. */
const LOOK_BACK = 4 * STEP;

/** Well above keep-alive noise, and below the faintest echo that a recogniser would make out. */
const AUDIBLE_RMS = 100;
const STILL_FOLLOWS = 0.6;
const IS_SAME_SOUND = 0.8;

/** A client that is held up in the middle of a sentence sends noise this faint, for at most so long. */
const FILLER_PEAK = 30;
const LONGEST_FILLER = 30 * STEP;

/** Its times are those of the stream that the ear has been sent. */
export interface HeardWord {
  readonly text: string;
  readonly marks: string;
  readonly beginMs: number;
  readonly endMs: number;
}

/** What a provider makes of the audio of one stream. */
export type Hearing = Pick<Ear, 'hear' | 'finish' | 'receivedMs' | 'silentMs'>;

/**
 * Recognises the repertoire in one stream of 16 kHz audio. It follows the sound itself: silence and
 * strange sounds give no words, audio that was lost is missed, and what is sent twice is heard twice.
 */
export class Ear {
  /** The newest part of the stream. */
  #kept = new Int16Array();
  #received = 0;
  #judged = 0;
  /** The line that is being said, and where it would begin in the stream. */
  #following: { line: Line; start: number } | undefined;
  #last = { text: '', peak: -PEAK_REACH, endMs: 0 };
  /** The filler that was passed over, in all and since the last sound. No position above counts it. */
  readonly #filler = { samples: 0, run: 0 };

  get receivedMs(): number {
    return (this.#received + this.#filler.samples) / SAMPLES_PER_MS;
  }

  /** How long the stream has gone on after the last word, as far as it has been judged. */
  get silentMs(): number {
    return this.#judged / SAMPLES_PER_MS - this.#last.endMs;
  }

  hear(bytes: Buffer): HeardWord[] {
    const pcm = new Int16Array(new Uint8Array(bytes).buffer, 0, bytes.length >> 1);
    if (this.#passesOver(pcm)) return [];
    const before = this.#stretch(this.#judged - LOOK_BACK - PEAK_REACH, this.#received);
    this.#kept = new Int16Array(before.length + pcm.length);
    this.#kept.set(before);
    this.#kept.set(pcm, before.length);
    this.#received += pcm.length;
    return this.#judge(false);
  }

  /** The stream has ended: what is there has to do. */
  finish(): HeardWord[] {
    return this.#judge(true);
  }

  /** Filler inside a line neither parts a syllable nor ends the sentence: the rest is waited for. */
  #passesOver(pcm: Int16Array): boolean {
    const peak = peakOf(pcm);
    const filler = this.#filler;
    filler.run = peak > 0 && peak <= FILLER_PEAK ? filler.run + pcm.length : 0;
    if (!this.#following || filler.run === 0 || filler.run > LONGEST_FILLER) return false;
    const { line, start } = this.#following;
    const isInLine = line.syllables.some((one) => start + one.peak + PEAK_REACH > this.#received);
    if (isInLine) filler.samples += pcm.length;
    return isInLine;
  }

  #judge(isEnd: boolean): HeardWord[] {
    const words: HeardWord[] = [];
    while (this.#received - this.#judged >= (isEnd ? 1 : STEP)) {
      const [from, to] = [this.#judged, Math.min(this.#judged + STEP, this.#received)];
      const isLost = this.#isAudible(from, to) && this.#likeness(from, to) < STILL_FOLLOWS;
      if (isLost && !isEnd && this.#received < from + SEARCH_WINDOW) break;
      words.push(...this.#wordsIn(from, to));
      if (isLost && this.#findPlace(from)) words.push(...this.#wordsIn(from - LOOK_BACK, to));
      this.#judged = to;
    }
    return words;
  }

  #findPlace(from: number): boolean {
    // A blip is no word.
    const goesOn = this.#received > from + STEP;
    if (goesOn && !this.#isAudible(from + STEP, from + SEARCH_WINDOW)) return false;
    const match = bestMatch(this.#stretch(from, from + SEARCH_WINDOW), this.#likeliestFirst());
    if (!match || match.likeness < IS_SAME_SOUND) return false;
    this.#following = { line: match.known, start: from - match.position };
    return true;
  }

  #likeliestFirst(): Line[] {
    const lines = repertoire();
    const at = this.#following ? lines.indexOf(this.#following.line) : 0;
    return [...lines.slice(at), ...lines.slice(0, at)];
  }

  #wordsIn(from: number, to: number): HeardWord[] {
    if (!this.#following) return [];
    const { line, start } = this.#following;
    const ms = (position: number) => Math.floor((start + position) / SAMPLES_PER_MS);
    return line.syllables.flatMap(({ text, marks, begin, end, peak: inLine }) => {
      const peak = start + inLine;
      if (peak < Math.max(from, this.#last.peak + PEAK_REACH) || peak >= to) return [];
      const around = [Math.max(0, peak - PEAK_REACH), peak + PEAK_REACH] as const;
      if (!this.#isAudible(...around) || this.#likeness(...around) < STILL_FOLLOWS) return [];
      // Several lines begin with the very same sound, and only what follows tells which one it was.
      if (text === this.#last.text && ms(inLine) < this.#last.endMs) return [];
      const beginMs = Math.max(ms(begin), this.#last.endMs);
      this.#last = { text, peak, endMs: Math.max(ms(end), beginMs + 1) };
      const fillerMs = Math.floor(this.#filler.samples / SAMPLES_PER_MS);
      return { text, marks, beginMs: beginMs + fillerMs, endMs: this.#last.endMs + fillerMs };
    });
  }

  #likeness(from: number, to: number): number {
    if (!this.#following) return 0;
    const { line, start } = this.#following;
    return likeness(this.#stretch(from, to), line.sound, from - start);
  }

  #isAudible(from: number, to: number): boolean {
    const sound = this.#stretch(from, to);
    return energy(sound, 0, sound.length) > sound.length * AUDIBLE_RMS ** 2;
  }

  #stretch(from: number, to: number): Int16Array {
    const first = this.#received - this.#kept.length;
    return this.#kept.subarray(Math.max(0, from - first), to - first);
  }
}
