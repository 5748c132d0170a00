/*
 * Turns the provider's word timings into an end time for partials and into sample positions for
 * words. Both paths first check the whole list, then walk through the text word by word, allowing
 * only separators between matches. One mismatch discards the whole result, so no word gets a
 * doubtful position.
 */
import { isCount } from '#shared/audio/audio-origin';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { fieldsOf } from '#shared/base/is-record';
import { MAX_TRACED_TEXT, MAX_TRACED_WORDS, type WordStart } from '#shared/recognition/lane-event';

/** Stream-a's word timings count only where they account for the whole text of the sentence. */

/** Without the full stop, which may be part of a number or a name. */
const SEPARATORS = /^[\s，,。、！!？?；;：:“”"‘’'（）()…—]*$/;
const LETTER_OR_DIGIT = /[\p{L}\p{N}]/u;

interface TimedWord {
  text: string;
  beginMs: number;
  endMs: number;
}

const isTraceable = (text: string) => text.trim() !== '' && text.length <= MAX_TRACED_TEXT;
/**
 * Partials are matched without regard to case or spaces.
 */
const compact = (text: string) => text.toLowerCase().replace(/\s/g, '');

/** All the words, each after the one before, or none. */
function timedWords(words: unknown, sentenceBeginMs: number): TimedWord[] | undefined {
  if (!Array.isArray(words) || words.length === 0 || words.length > MAX_TRACED_WORDS) return;
  const timed: TimedWord[] = [];
  for (const word of words) {
    const { text, begin_time: beginMs, end_time: endMs } = fieldsOf(word);
    // A word of mere punctuation rejects the list.
    if (typeof text !== 'string' || !isTraceable(text) || !LETTER_OR_DIGIT.test(text)) return;
    if (!isCount(beginMs) || !isCount(endMs) || endMs <= beginMs) return;
    // Words may touch but not overlap: 0-300 followed by 250-400 rejects the list.
    if (beginMs < (timed.at(-1)?.endMs ?? sentenceBeginMs)) return;
    timed.push({ text, beginMs, endMs });
  }
  return timed;
}

/** Where the speech of a partial ends: as the provider says, or else where its last word does. */
export function inferPartialEndMs(
  text: string,
  beginMs: unknown,
  endMs: unknown,
  words: unknown,
): number | undefined {
  if (!isCount(beginMs) || !isTraceable(text)) return undefined;
  if (isCount(endMs) && endMs > beginMs) return endMs;
  const timed = timedWords(words, beginMs) ?? [];
  let rest = compact(text);
  for (const word of timed) {
    const token = compact(word.text);
    const at = rest.indexOf(token);
    // Skipped letters or digits mean that a word has no timing.
    if (at < 0 || !SEPARATORS.test(rest.slice(0, at))) return undefined;
    rest = rest.slice(at + token.length);
  }
  // Full stops are ignored here, but words left over give no end.
  return SEPARATORS.test(rest.replaceAll('.', '')) ? timed.at(-1)?.endMs : undefined;
}

/**
 * At 16 samples per ms, "Hi, Bob." with Hi at 100-300 and Bob at 400-700 gives Hi 1600, ", " null,
 * Bob 6400 and "." null.
 */
export function parseStreamAWordStarts(
  text: string,
  beginMs: number,
  endMs: unknown,
  words: unknown,
): WordStart[] | undefined {
  const timed = isCount(beginMs) && isTraceable(text) ? timedWords(words, beginMs) : undefined;
  if (!timed) return undefined;
  // An unusable end sets no limit.
  const limitMs = typeof endMs === 'number' && endMs >= beginMs ? endMs : Number.POSITIVE_INFINITY;
  const starts: WordStart[] = [];
  let rest = text;
  for (const word of timed) {
    if (word.endMs > limitMs || !isCount(word.endMs * SAMPLES_PER_MS)) return undefined;
    const at = rest.indexOf(word.text);
    if (at < 0 || !SEPARATORS.test(rest.slice(0, at))) return undefined;
    // Separators get entries of their own, so that the pieces joined give the text again.
    if (at > 0) starts.push({ text: rest.slice(0, at), beginSample: null });
    starts.push({ text: word.text, beginSample: word.beginMs * SAMPLES_PER_MS });
    rest = rest.slice(at + word.text.length);
  }
  // A full stop passes only alone at the very end; between two words, as in 3.5, it rejects the
  // result.
  if (rest !== '.' && !SEPARATORS.test(rest)) return undefined;
  return rest ? [...starts, { text: rest, beginSample: null }] : starts;
}
