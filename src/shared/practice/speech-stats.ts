/*
 * Measures how an answer was delivered from its timed sentences: length, pace, long pauses and
 * filler words. The sentence texts are joined once, and both the character count and the fillers
 * come from that joined text.
 */
import { answerCharCount } from './answer-coach';

const LONG_PAUSE_MS = 3000;
const FILLER_WORDS = ['嗯', '啊', '那个', '就是', '然后', '对吧', '其实'];
const ENGLISH_FILLERS =
  /\b(?:um+|uh+|erm*|you know|i mean|basically|sort of|kind of|like(?=,))\b/gi;

interface TimedSentence {
  text: string;
  beginMs: number;
  endMs: number;
}

/** How an answer was delivered. */
export interface SpeechStats {
  durationMs: number;
  charCount: number;
  charsPerMinute: number;
  longPauses: number;
  fillerCount: number;
}

export function computeSpeechStats(
  sentences: readonly TimedSentence[],
  answerStartMs: number,
  answerEndMs: number,
): SpeechStats {
  const durationMs = Math.max(0, answerEndMs - answerStartMs);
  const text = sentences.map((sentence) => sentence.text).join('');
  const charCount = answerCharCount(text);
  // The first sentence has none before it and is measured against its own start, which gives 0.
  // Overlapping sentences give a negative gap, and exactly 3000 ms is not yet long.
  const pauses = sentences.map(
    ({ beginMs }, at) => beginMs - (sentences[at - 1]?.endMs ?? beginMs),
  );
  return {
    durationMs,
    charCount,
    charsPerMinute: Math.round(charCount / (Math.max(durationMs, 1) / 60_000)),
    longPauses: pauses.filter((pauseMs) => pauseMs > LONG_PAUSE_MS).length,
    fillerCount: countFillers(text),
  };
}

function countFillers(text: string): number {
  const isEnglish = !/\p{Script=Han}/u.test(text) && /[a-z]{2}/i.test(text);
  if (isEnglish) return text.match(ENGLISH_FILLERS)?.length ?? 0;
  // Splitting yields one piece more than there are hits: "嗯嗯" gives three pieces, so two fillers.
  return FILLER_WORDS.reduce((count, word) => count + text.split(word).length - 1, 0);
}
