import { isRecord } from '#shared/base/is-record';

const FIRST_LINE = /^答案：([A-H](?:、[A-H])*)(?:（([^）]*)）)?\s*——\s*(.+)$/;

/** The answer to a multiple-choice question: its first line taken apart, and what follows. */
interface ChoiceAnswer {
  letters: string[];
  note: string | null;
  reason: string;
  rest: string;
}

export interface ChoiceFlag {
  multiple: boolean;
}

export function parseChoiceAnswer(text: string, complete: boolean): ChoiceAnswer | null {
  const [firstLine = '', ...later] = text.trimStart().split('\n');
  // The first line of a streaming answer may still grow.
  if (later.length === 0 && !complete) return null;
  const [, letters, note = null, reason] = FIRST_LINE.exec(firstLine.trim()) ?? [];
  if (!letters || !reason) return null;
  const rest = later.join('\n').replace(/^(?:[^\S\n]*\n)+/, '');
  return { letters: letters.split('、'), note, reason: reason.trim(), rest };
}

export function parseChoiceFlag(value: unknown): ChoiceFlag | null {
  return isRecord(value) && typeof value.multiple === 'boolean'
    ? { multiple: value.multiple }
    : null;
}
