import { MIN_MEANINGFUL_CHARS, meaningfulChars } from './turn-end';

/** The small helps that a candidate gets while answering. */

export const THINK_SECONDS = 30;
const SHORT_ANSWER_CHARS = 40;

export function isFirstMainTurn(answeredCount: number, followUpIndex: number): boolean {
  return answeredCount === 0 && followUpIndex === 0;
}

export function answerCharCount(text: string): number {
  return [...text.replace(/\s/g, '')].length;
}

function isShortAnswer(text: string): boolean {
  const count = answerCharCount(text);
  return count > 0 && count < SHORT_ANSWER_CHARS;
}

/** Each turn is asked for more at most once, and an empty answer never. */
export function shouldPromptShortAnswer(input: {
  text: string;
  turnId: string;
  promptedTurnId: string | undefined;
}): boolean {
  return input.promptedTurnId !== input.turnId && isShortAnswer(input.text);
}

/**
 * Of an answer that was asked to go on after `before`. One sentence more will do, however brief, and
 * any words that make it long enough, but no "嗯，我想想".
 */
export function hasSaidMore(before: string, text: string): boolean {
  const moreChars = meaningfulChars(text) - meaningfulChars(before);
  return moreChars >= (isShortAnswer(text) ? MIN_MEANINGFUL_CHARS : 1);
}

export function thinkSecondsLeft(startedAtMs: number, nowMs: number): number {
  return Math.max(0, Math.ceil(THINK_SECONDS - Math.max(0, nowMs - startedAtMs) / 1000));
}
