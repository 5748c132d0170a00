export type ScoreReason =
  'filler' | 'interrogative' | 'imperative' | 'particle' | 'question-mark' | 'second-person';

/** How strongly a text reads as a question put to the candidate. */
export interface QuestionScore {
  /** What is STRONG is asked at once. Of what is WEAK, the server tells after a silence. */
  level: 'STRONG' | 'WEAK' | 'NONE';
  /** The rules that fired, in their order. What is WEAK by its own words has "second-person" alone. */
  reasons: ScoreReason[];
}

/** The judgements that each language makes in its own way. Every text comes trimmed. */
export interface LanguageRules {
  /** A size that is comparable between the languages. */
  length(text: string): number;
  isFiller(text: string): boolean;
  /** Only for a text that is more than a filler. */
  score(text: string): QuestionScore;
  /** Whether a sentence, given without its final marks, breaks off on a word like "and". */
  endsOnConnector(body: string): boolean;
  /** Whether the text goes on with a question that was complete already. */
  continues(text: string): boolean;
  supplements(text: string, question: string): boolean;
  isOpenRequest(text: string): boolean;
  isForEverybody(text: string): boolean;
}

export function hasQuestionEnd(text: string): boolean {
  return /[？?]\s*$/.test(text);
}

/** Whether at least half of the different `parts` occur among `known`. */
export function isMostlyKnown(parts: readonly string[], known: readonly string[]): boolean {
  const distinct = new Set(parts);
  const among = new Set(known);
  const shared = [...distinct].filter((part) => among.has(part));
  return distinct.size > 0 && shared.length * 2 >= distinct.size;
}

/** A list written as its entries with `|` between them, as a piece of a pattern. */
export function oneOf(...lines: string[]): string {
  return `(?:${lines.join('|')})`;
}
