import { joinSpoken } from '#shared/questions/join-spoken';
import { bareText, mergeLength } from '#shared/questions/text-rules';
import type { AsrSpan } from '#shared/recognition/transcript-event';

const FILLERS = /[嗯呃啊呢]/g;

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
  | { type: 'update-question' | 'regenerate'; round: number; text: string }
  | { type: 'followed-up'; round: number }
  | { type: 'detect'; text: string; keys: string[] };

export type Trace = (line: string) => void;

export const partOf = ({ key, text, endMs, asr }: TurnSentence): TurnPart => ({
  key,
  text,
  endMs,
  asr,
});

const wordsIn = (text: string): string => bareText(text.replace(FILLERS, ''));

/** As one text, in which a question that is read out again, alone or with more, stands once. */
export function joinParts(parts: readonly { text: string; leadIn?: true }[]): string {
  const said: string[] = [];
  for (const { text, leadIn } of parts) {
    const before = wordsIn(said.at(-1) ?? '');
    const words = wordsIn(text);
    if (!leadIn && before.endsWith(words)) continue;
    if (!leadIn && words.startsWith(before)) said.pop();
    said.push(text);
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
