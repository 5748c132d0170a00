import { isComplete, mergeLength, questionScore } from '#shared/questions/text-rules';
import type { TurnContext } from './candidate';
import { partOf, TRAILING_COMMA, type TurnPart, type TurnSentence } from './records';

/** How soon the next words must begin for a sentence to lead up to them. */
const LEAD_IN_GAP_MS = 1500;
const MAX_SENTENCES = 3;

const TELLS_CASE =
  /如果|假如|假设|比如|比方|(?<!主)要是|^(?:and |so )?when\b|\b(?:if|suppose|let['’]s say)\b/i;

/** A question this short is about what came before it: "那你怎么办" or "用过没". */
const MAX_DEPENDENT_CHARS = 6;

/** Whether what is asked next is likely to be about this. */
export const leadsOn = ({ text }: { text: string }): boolean =>
  TELLS_CASE.test(text) || !isComplete(text) || questionScore(text).level === 'WEAK';

/**
 * What the interviewer has just said without asking. Many tell a case, take a breath and only then
 * ask: without the case nobody could answer "What would you do?".
 */
export class LeadIn {
  readonly #context: TurnContext;
  #told: TurnSentence[] = [];

  constructor(context: TurnContext) {
    this.#context = context;
  }

  add(final: TurnSentence): void {
    this.#told = [...this.#told, final].slice(-MAX_SENTENCES);
  }

  /** The next final has come. Without speech edges, its times tell how long the pause was. */
  precede({ beginMs }: TurnSentence): void {
    const { heard } = this.#context;
    const last = this.#told.at(-1);
    if (!last || heard.resumedSince(heard.firstTextAt.get(last.key) ?? 0)) return;
    this.speaksAfter(beginMs - last.endMs);
  }

  /** The interviewer speaks again after a pause of this length. */
  speaksAfter(pauseMs: number): void {
    const meantToGoOn = TRAILING_COMMA.test(this.#told.at(-1)?.text ?? '');
    const moreMs = meantToGoOn ? this.#context.cfg.fallbackSilenceMs : 0;
    if (pauseMs > LEAD_IN_GAP_MS + moreMs) this.#told = [];
  }

  /** These utterances are asked. What was said since may lead up to the next question. */
  asked(keys: readonly string[]): void {
    const before = this.toldBefore(keys.at(-1));
    this.#told = this.#told.filter((final) => !before.includes(final));
  }

  /** What was said since this utterance is left out: its own final may come after theirs. */
  toldBefore(key = ''): readonly TurnSentence[] {
    const { firstTextAt } = this.#context.heard;
    const begunAt = firstTextAt.get(key) ?? Number.NEGATIVE_INFINITY;
    return this.#told.filter((final) => (firstTextAt.get(final.key) ?? 0) <= begunAt);
  }

  /** The question behind what led up to it. */
  withQuestion(question: TurnPart): TurnPart[] {
    const before = this.toldBefore(question.key);
    const isAboutIt = before.some(leadsOn) || mergeLength(question.text) <= MAX_DEPENDENT_CHARS;
    const told = isAboutIt ? before : [];
    return [...told.map((final) => ({ ...partOf(final), leadIn: true as const })), question];
  }
}
