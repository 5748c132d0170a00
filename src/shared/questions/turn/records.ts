import { joinSpoken } from '#shared/questions/join-spoken';
import { foldedText, plain } from '#shared/questions/text-measures';
import { isBackchannel, isComplete, mergeLength } from '#shared/questions/text-rules';
import type { AsrSpan } from '#shared/recognition/transcript-event';

const FILLERS = /[嗯呃啊呢]/g;
const CLAUSE_END = /[，,。.？?！!；;]/;
const STOP = /[，,、。.]$/;

/** Before what is asked. "要不", "为什么不", "有无" and "好了没" deny nothing. */
const NEGATION = /(?:[非未]|(?<![什怎]么|[要有了])(?:[不没无]|没有)|_non)$/;

/** The speaker meant to go on. */
export const TRAILING_COMMA = /[，,、]\s*$/;

/** A final of the interviewer. Its text is trimmed and never empty. */
export interface TurnSentence {
  key: string;
  text: string;
  beginMs: number;
  endMs: number;
  asr?: AsrSpan | undefined;
}

export type Verdict = 'yes' | 'no' | 'failed';

/** One utterance of a question. Without times when it comes from a partial or from a verdict. */
export interface TurnPart {
  key: string;
  text: string;
  endMs?: number | undefined;
  asr?: AsrSpan | undefined;
  /** Said before the question, and not asked without it. */
  leadIn?: true;
  /** A weak sentence that was under the server's check when the candidate opened. */
  absorbed?: true;
  verdict?: Verdict;
}

export type CommitPath = 'sentence' | 'early' | 'fallback' | 'speaker-change';
export type ClearReason = 'not-question' | 'superseded' | 'duplicate';

export interface CommitCommand {
  type: 'commit';
  round: number;
  text: string;
  keys: string[];
  path: CommitPath;
  atMs: number;
  uncertain?: true;
}

/** What the machine wants done, in the order of the list that it returns. */
export type TurnCommand =
  | { type: 'candidate'; keys: string[]; text: string }
  | { type: 'candidate-cleared'; keys: string[]; reason: ClearReason }
  | CommitCommand
  | { type: 'update-question'; round: number; text: string; keys: string[] }
  | { type: 'regenerate'; round: number; text: string }
  | { type: 'followed-up'; round: number }
  | { type: 'detect'; text: string; keys: string[] };

export type Trace = (line: string) => void;

export const partOf = ({ key, text, endMs, asr }: TurnSentence): TurnPart => ({
  key,
  text,
  endMs,
  asr,
});

/**
 * A Latin word counts as a whole: "SQL" is no repetition of "NoSQL". "能不能" and "有没有" are no
 * negations, and count as "能" and "有".
 */
function wordsIn(text: string): string {
  const words = plain(text).replace(FILLERS, '').replace(/\w+/g, '_$&');
  return foldedText(words).replace(/(..?)[不没]\1/g, '$1');
}

/** Whether a text says nothing by itself, like "啊？" or "好的。" */
export const isFiller = (text: string): boolean => isBackchannel(text, 0) || wordsIn(text) === '';

/** "公平锁是什么" repeats "那公平锁是什么", but asks the opposite of "非公平锁是什么". */
const isRepeated = (ending: string, words: string): boolean =>
  words.endsWith(ending) && !NEGATION.test(words.slice(0, -ending.length));

/** Up to a mark: "什么是线程池" is another question than "什么是线程". */
function beginsWith(text: string, words: string): boolean {
  let begun = '';
  return text.split(CLAUSE_END).some((clause) => {
    begun += wordsIn(clause);
    return begun === words;
  });
}

/** As one text, in which a question that is read out again, alone or with more, stands once. */
export function joinParts(parts: readonly { text: string }[]): string {
  const said: string[] = [];
  for (const { text } of parts) {
    const last = said.pop() ?? '';
    const words = wordsIn(last);
    if (isRepeated(wordsIn(text), words)) {
      // Whether it asks and is finished may only have been heard now.
      said.push(isComplete(text) ? last.replace(STOP, text.slice(-1)) : last);
    } else if (beginsWith(text, words)) said.push(text);
    else said.push(last, text);
  }
  return joinSpoken(...said);
}

/** The question alone. */
export const withoutLeadIn = (parts: readonly { text: string; leadIn?: true }[]): string =>
  joinParts(parts.filter(({ leadIn }) => !leadIn));

/** A long case leaves as much room for what is asked about it. */
export const questionLength = (parts: readonly { text: string; leadIn?: true }[]): number =>
  mergeLength(withoutLeadIn(parts));

export const keysOf = (parts: readonly { key: string }[]): string[] => parts.map(({ key }) => key);

export const cleared = (keys: string[], reason: ClearReason): TurnCommand => ({
  type: 'candidate-cleared',
  keys,
  reason,
});
