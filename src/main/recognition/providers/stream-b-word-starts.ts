import { isCount } from '#shared/audio/audio-origin';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { MAX_TRACED_TEXT, MAX_TRACED_WORDS, type WordStart } from '#shared/recognition/lane-event';
import { textOf } from '../word-starts';

/** The unit of `bg`. */
export const WORD_OFFSET_MS = 10;
/** How many characters of text one connection may give before its words are no longer traced. */
export const MAX_WORD_TEXT = 4000;

export interface StreamBWord {
  text: string;
  /** Where the word begins, counted from the connection's first audio. 0 means "not known". */
  bg: number | null;
}

/**
 * The word starts of `text`, which stands at the head of `tail`, with which the connection's words
 * end. None unless whole words spell it.
 */
export function sliceStreamBWordStarts(
  words: readonly StreamBWord[],
  text: string,
  tail: string,
  startSample: number,
  writtenSamples: number,
): WordStart[] | undefined {
  const whole = textOf(words);
  if (words.length > MAX_TRACED_WORDS || whole.length > MAX_WORD_TEXT) return undefined;
  if (!text || text.length > MAX_TRACED_TEXT || !whole.endsWith(tail)) return undefined;
  if (![startSample, writtenSamples, startSample + writtenSamples].every(isCount)) return undefined;

  const begin = whole.length - tail.trimStart().length;
  const end = begin + text.length;
  const starts: WordStart[] = [];
  let at = 0;
  for (const word of words) {
    const wordBegin = at;
    at += word.text.length;
    if (at <= begin || wordBegin >= end) continue;
    if (wordBegin < begin || at > end) return undefined;
    const offset = isCount(word.bg) ? word.bg * WORD_OFFSET_MS * SAMPLES_PER_MS : 0;
    const isKnown = offset > 0 && offset < writtenSamples;
    starts.push({ text: word.text, beginSample: isKnown ? startSample + offset : null });
  }
  return textOf(starts) === text ? starts : undefined;
}
