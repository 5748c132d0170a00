import {
  type LaneResult,
  MAX_TRACED_TEXT,
  MAX_TRACED_WORDS,
  type WordStart,
} from '#shared/recognition/lane-event';

export const textOf = (words: readonly { text: string }[]) =>
  words.map((word) => word.text).join('');

/** Whether the words are the whole text, and few enough to be traced. */
export function spellsText(
  words: readonly WordStart[] | undefined,
  text: string,
): words is readonly WordStart[] {
  if (!words || words.length > MAX_TRACED_WORDS || text.length > MAX_TRACED_TEXT) return false;
  return textOf(words) === text;
}

/** Where the words of a result begin, as far as that is known. */
export function onsetsOf({ wordStarts, text }: Pick<LaneResult, 'wordStarts' | 'text'>): number[] {
  return spellsText(wordStarts, text) ? wordStarts.flatMap((word) => word.beginSample ?? []) : [];
}

/** From the first onset to the last, when they are in order and enclose some audio. */
export function onsetRange(onsets: readonly number[]): [number, number] | undefined {
  const [first = 0] = onsets;
  const last = onsets.at(-1) ?? 0;
  const isInOrder = onsets.every((onset, index) => onset >= (onsets[index - 1] ?? onset));
  return isInOrder && last > first ? [first, last] : undefined;
}
