import { isCount } from '#shared/audio/audio-origin';
import {
  AUDIO_CAPTURE_CLOCK_TOLERANCE_MS,
  type AudioSourceSpan,
  capturedAudioInterval,
  sliceAudioSourceSpans,
} from '#shared/audio/audio-source-ledger';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { type LaneResult, MAX_TRACED_TEXT, type WordStart } from '#shared/recognition/lane-event';
import { onsetRange, spellsText } from '../word-starts';

/**
 * When the candidate answers at once, the echo of the question and the answer become one sentence.
 * Its beginning is cut off only where both agree: the words are the interviewer's, and the
 * measurements say that the audio is the loudspeaker's.
 */

const MAX_PREFIX_LENGTH = 80;
const MIN_PREFIX_PROSE = 6;
const MAX_REFERENCES = 32;
const REFERENCE_LIFE_MS = 30_000;

/** A mark between two ASCII letters or digits belongs to them, as in a time of day. */
const PROSE_MARKS = /(?<![A-Za-z0-9])[，。！？、；：]|[，。！？、；：](?![A-Za-z0-9])/g;

interface EchoPrefixCut {
  /** How much of the text is echo. */
  cutOffset: number;
  /** The onsets of the first word, and of the first word that is kept. */
  beginSample: number;
  endSample: number;
}

const proseOf = (text: string) => text.replace(PROSE_MARKS, '');
const hasContent = (word: WordStart) => proseOf(word.text) !== '';

function beginsReference(text: string, references: readonly string[]): boolean {
  const prose = proseOf(text);
  return (
    prose.length >= MIN_PREFIX_PROSE &&
    references.some((reference) => proseOf(reference).startsWith(prose))
  );
}

function wordsFrom(words: readonly WordStart[], offset: number): WordStart[] {
  let end = 0;
  return words.filter((word) => {
    end += word.text.length;
    return end - word.text.length >= offset;
  });
}

/** The longest beginning that repeats a reference, and whose audio is confirmed as echo. */
function findEchoPrefixCut(
  text: string,
  words: readonly WordStart[] | undefined,
  references: readonly string[],
  isEchoInterval: (beginSample: number, endSample: number) => boolean,
): EchoPrefixCut | undefined {
  if (!spellsText(words, text)) return undefined;
  const cuts: EchoPrefixCut[] = [];
  const onsets: number[] = [];
  let cutOffset = 0;
  for (const word of words) {
    if (cutOffset > MAX_PREFIX_LENGTH) break;
    if (hasContent(word)) {
      const [beginSample] = onsets;
      const [last, endSample] = [onsets.at(-1) ?? -1, word.beginSample];
      if (!isCount(endSample) || endSample < last) break;
      const mayCut = beginSample !== undefined && endSample > last;
      if (mayCut && beginsReference(text.slice(0, cutOffset), references)) {
        cuts.push({ cutOffset, beginSample, endSample });
      }
      onsets.push(endSample);
    }
    cutOffset += word.text.length;
  }
  try {
    return cuts.findLast((cut) => isEchoInterval(cut.beginSample, cut.endSample));
  } catch {
    return undefined;
  }
}

/** Whether a text that is all echo by its words has, after the cut, words whose audio is unknown. */
function hasUnknownReferenceTail(
  { text, wordStarts = [] }: LaneResult,
  references: readonly string[],
  cutOffset: number,
): boolean {
  return (
    beginsReference(text, references) &&
    wordsFrom(wordStarts, cutOffset).some((word) => hasContent(word) && !isCount(word.beginSample))
  );
}

/** The sentence's audio after the cut, when it goes on from the echo without a break. */
function audioAfter(result: LaneResult, cut: EchoPrefixCut): AudioSourceSpan[] | undefined {
  if (result.type !== 'sentence' || result.recovered || result.sourceTime) return undefined;
  const end = Math.round(result.endMs * SAMPLES_PER_MS);
  const prefix = sliceAudioSourceSpans(result.wordOnsetSource, cut.beginSample, cut.endSample);
  const suffix = sliceAudioSourceSpans(result.audioSource, cut.endSample, end);
  const before = capturedAudioInterval(prefix, cut.beginSample, cut.endSample);
  const after = capturedAudioInterval(suffix, cut.endSample, end);
  if (!before || !after || before.sourceEpoch !== after.sourceEpoch) return undefined;
  if (Math.abs(before.endMs - after.beginMs) > AUDIO_CAPTURE_CLOCK_TOLERANCE_MS) return undefined;
  const isUnbroken = suffix.every(
    (span, at) => span.origin?.beginSample === (suffix[at - 1] ?? prefix.at(-1))?.origin?.endSample,
  );
  return isUnbroken ? suffix : undefined;
}

/** The times stay those of the whole. */
function cutResult<Result extends LaneResult>(result: Result, cut: EchoPrefixCut): Result {
  const wordStarts = wordsFrom(result.wordStarts ?? [], cut.cutOffset);
  const range = onsetRange(wordStarts.map((word) => word.beginSample).filter(isCount));
  return {
    ...result,
    text: result.text.slice(cut.cutOffset),
    wordStarts,
    wordOnsetSource: range && sliceAudioSourceSpans(result.wordOnsetSource, ...range),
    audioSource: audioAfter(result, cut),
  };
}

/** Remembers the interviewer's texts, and cuts them off the beginning of the candidate's. */
export class EchoPrefixCutter {
  readonly #isEcho: (spans: AudioSourceSpan[]) => boolean;
  #references: { sentenceKey: string; text: string; atMs: number }[] = [];

  constructor(isEcho: (spans: AudioSourceSpan[]) => boolean) {
    this.#isEcho = isEcho;
  }

  note({ sentenceKey, text }: LaneResult, atMs: number): void {
    const others = this.#prune(atMs).filter((reference) => reference.sentenceKey !== sentenceKey);
    const own = text.trim() && text.length <= MAX_TRACED_TEXT ? [{ sentenceKey, text, atMs }] : [];
    this.#references = [...others, ...own].slice(-MAX_REFERENCES);
  }

  withoutEchoPrefix<Result extends LaneResult>(result: Result, atMs: number): Result {
    const cut = this.#findCut(result, atMs);
    return cut ? cutResult(result, cut) : result;
  }

  /** Whether what a cut leaves may be more echo, with nothing to prove it either way. */
  leavesUnknownTail(result: LaneResult, atMs: number): boolean {
    const cut = this.#findCut(result, atMs);
    return cut !== undefined && hasUnknownReferenceTail(result, this.#texts(atMs), cut.cutOffset);
  }

  #findCut({ text, wordStarts, wordOnsetSource }: LaneResult, atMs: number) {
    if (!wordOnsetSource) return undefined;
    return findEchoPrefixCut(text, wordStarts, this.#texts(atMs), (beginSample, endSample) => {
      const spans = sliceAudioSourceSpans(wordOnsetSource, beginSample, endSample);
      return spans.length > 0 && this.#isEcho(spans);
    });
  }

  #texts(atMs: number): string[] {
    return this.#prune(atMs).map((reference) => reference.text);
  }

  #prune(atMs: number) {
    this.#references = this.#references.filter((one) => atMs - one.atMs <= REFERENCE_LIFE_MS);
    return this.#references;
  }
}
