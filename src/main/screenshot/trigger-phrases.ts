import type { ScreenshotPrefs } from '#shared/prefs/prefs';

type Sensitivity = ScreenshotPrefs['sensitivity'];

/** Words of a phrase that stand in almost any sentence, and so say nothing about the screen. */
const EMPTY_WORDS = new Set([
  ...['一下', '看一下', '看看', '这个', '那个', '这里', '这边', '我们', '你们', '现在', '可以'],
  ...['this', 'that', 'here', "here's", 'there', 'what', 'your', 'with', 'have', 'please'],
]);

/** Shorter words only join others: 上, 在, "the", "my". */
const KEYWORD = /^(?:\p{Script=Han}{2,}|.{4,})$/u;

const WORD_CHARACTER = /[\p{L}\p{N}]/u;

const normalised = (text: string): string => text.trim().toLowerCase();

/** The phrase that a sentence of the interviewer holds, unless it also holds one that vetoes. */
export function triggeringPhrase(
  sentence: string,
  prefs: Pick<ScreenshotPrefs, 'triggerPhrases' | 'excludePhrases' | 'sensitivity'>,
): string | undefined {
  const text = normalised(sentence);
  const isVetoed = usable(prefs.excludePhrases).some(({ words }) => text.includes(words));
  return isVetoed ? undefined : matchTriggerPhrase(text, prefs.triggerPhrases, prefs.sensitivity);
}

/** Gives the longest phrase that matches, as it is stored. A whole phrase beats a keyword. */
function matchTriggerPhrase(
  text: string,
  phrases: readonly string[],
  sensitivity: Sensitivity,
): string | undefined {
  const longestFirst = usable(phrases).sort((a, b) => b.words.length - a.words.length);
  const first = (matches: (words: string) => boolean) =>
    longestFirst.find(({ words }) => matches(words))?.stored;

  if (sensitivity === 'strict') return first((words) => standsApart(words, text));
  const whole = first((words) => text.includes(words));
  if (whole !== undefined || sensitivity !== 'aggressive') return whole;
  return first((words) => keywordsOf(words).some((keyword) => text.includes(keyword)));
}

/** The lists come from a file that people can edit. A blank phrase would be in every sentence. */
function usable(phrases: readonly unknown[]): { stored: string; words: string }[] {
  return phrases
    .filter((phrase) => typeof phrase === 'string')
    .map((stored) => ({ stored, words: normalised(stored) }))
    .filter(({ words }) => words !== '');
}

/** No letter touches it: in English those are whole words, in Chinese a clause of its own. */
function standsApart(words: string, text: string): boolean {
  for (let at = text.indexOf(words); at >= 0; at = text.indexOf(words, at + 1)) {
    if (!WORD_CHARACTER.test(text.charAt(at - 1) + text.charAt(at + words.length))) return true;
  }
  return false;
}

function keywordsOf(words: string): string[] {
  const segments = new Intl.Segmenter('zh', { granularity: 'word' }).segment(words);
  return [...segments]
    .filter(({ segment, isWordLike }) => isWordLike && KEYWORD.test(segment))
    .map(({ segment }) => segment)
    .filter((word) => !EMPTY_WORDS.has(word));
}
