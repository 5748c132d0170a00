import {
  isComplete,
  isForEverybody,
  mergeLength,
  questionScore,
} from '#shared/questions/text-rules';
import type { TurnContext } from './candidate';
import { joinParts, partOf, TRAILING_COMMA, type TurnPart, type TurnSentence } from './records';

/** How soon the next words must begin for a short remark to lead up to them. */
const LEAD_IN_GAP_MS = 1500;

/** Whoever says this much without asking tells a case, whatever the words. */
const MIN_CASE_CHARS = 25;
/** Two minutes of speech. With its question, a case in English stays below 2,000 letters. */
const MAX_TOLD_CHARS = 500;

const TELLS_CASE =
  /如果|假如|假设|比如|比方|(?<!主)要是|^(?:and |so )?when\b|\b(?:if|imagine|suppose|let['’]s say)\b/i;

/** A question this short is about what came before it: "那你怎么办" or "用过没". */
const MAX_DEPENDENT_CHARS = 6;

interface Told extends TurnSentence {
  /** Only a case outlasts a long breath. */
  beforeBreath?: true;
}

const isCase = (told: readonly { text: string }[]): boolean =>
  mergeLength(joinParts(told)) >= MIN_CASE_CHARS;

/** Whether what is asked next is likely to be about this. */
export const leadsOn = (told: readonly { text: string }[]): boolean =>
  isCase(told) ||
  told.some(({ text }) => {
    const { level, reasons } = questionScore(text);
    // A question that may only be about the call has other reasons.
    const mayLead = level === 'WEAK' && reasons.includes('second-person');
    return mayLead || TELLS_CASE.test(text) || !isComplete(text);
  });

/**
 * What the interviewer has just said without asking. Many tell a case, take a breath and only then
 * ask: without the case nobody could answer "What would you do?".
 */
export class LeadIn {
  readonly #context: TurnContext;
  #told: Told[] = [];

  constructor(context: TurnContext) {
    this.#context = context;
  }

  add(final: TurnSentence): void {
    this.#told.push({ ...final });
    while (mergeLength(joinParts(this.#told)) > MAX_TOLD_CHARS) this.#told.shift();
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
    if (pauseMs <= LEAD_IN_GAP_MS) return;
    const isOver = pauseMs > LEAD_IN_GAP_MS + this.#context.cfg.fallbackSilenceMs;
    if (isOver) this.#told = [];
    if (TRAILING_COMMA.test(this.#told.at(-1)?.text ?? '')) return;
    for (const final of this.#told) final.beforeBreath = true;
  }

  /** These utterances are asked. What was said since may lead up to the next question. */
  asked(keys: readonly string[]): void {
    const before = this.#saidBefore(keys.at(-1));
    this.#told = this.#told.filter((final) => !before.includes(final));
  }

  /** What leads up to this utterance, unless the pause was too long for so little. */
  toldBefore(key: string): readonly TurnSentence[] {
    const before = this.#saidBefore(key);
    return isCase(before) ? before : before.filter(({ beforeBreath }) => !beforeBreath);
  }

  /** The question behind what led up to it. */
  withQuestion(question: TurnPart): TurnPart[] {
    const before = isForEverybody(question.text) ? [] : this.toldBefore(question.key);
    const isAboutIt = leadsOn(before) || mergeLength(question.text) <= MAX_DEPENDENT_CHARS;
    const told = isAboutIt ? before : [];
    return [...told.map((final) => ({ ...partOf(final), leadIn: true as const })), question];
  }

  /** What was said since this utterance is left out: its own final may come after theirs. */
  #saidBefore(key = ''): readonly Told[] {
    const { firstTextAt } = this.#context.heard;
    const begunAt = firstTextAt.get(key) ?? Number.NEGATIVE_INFINITY;
    return this.#told.filter((final) => (firstTextAt.get(final.key) ?? 0) <= begunAt);
  }
}
