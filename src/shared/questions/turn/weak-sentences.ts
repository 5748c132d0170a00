import { isCorrection } from '#shared/questions/text-rules';
import type { TurnContext } from './candidate';
import { LeadIn } from './lead-in';
import {
  joinParts,
  keysOf,
  partOf,
  questionLength,
  type TurnPart,
  type TurnSentence,
} from './records';

/** How many finals may turn out to be the rest of an unfinished question. */
const RECENT_FINALS = 2;

interface WeakSentence {
  readonly sentence: TurnSentence;
  /** What the server is shown: the sentence behind what led up to it. */
  readonly finals: readonly TurnSentence[];
  asked: boolean;
}

interface ServerCheck {
  readonly text: string;
  readonly keys: string[];
  /** The weak sentence that caused it. */
  readonly awaited: TurnSentence;
}

/**
 * Sentences that might be questions, the one that waits and the one that the server checks, and
 * those that may only lead up to one.
 */
export class WeakSentences {
  readonly leadIn: LeadIn;
  readonly #context: TurnContext;
  #waiting: WeakSentence | undefined;
  #check: ServerCheck | undefined;
  #recent: TurnSentence[] = [];

  constructor(context: TurnContext) {
    this.#context = context;
    this.leadIn = new LeadIn(context);
  }

  get check(): ServerCheck | undefined {
    return this.#check;
  }

  /** The last finals since a question was committed. */
  get recent(): readonly TurnSentence[] {
    return this.#recent;
  }

  remember(final: TurnSentence): void {
    this.#recent = [...this.#recent, final].slice(-RECENT_FINALS);
    this.leadIn.precede(final);
  }

  forgetRecent(): void {
    this.#recent = [];
  }

  /** After a long pause nothing leads up to it, but the final before it may still tell the case. */
  wait(sentence: TurnSentence): void {
    const told = this.leadIn.toldBefore(sentence.key);
    const finals = told.length > 0 ? [...told, sentence] : this.#recent;
    this.#waiting = { sentence, finals, asked: false };
  }

  dropWaiting(): void {
    this.#waiting = undefined;
  }

  /** What led up to a question stays: the user may only have said "yes, of course" to it. */
  dropAll(): void {
    this.#waiting = undefined;
    this.#check = undefined;
  }

  /** The parts of a new candidate, with the sentence under check so that it is not asked twice. */
  leadingTo(question: TurnPart): TurnPart[] {
    const parts = this.leadIn.withQuestion(question);
    const awaited = this.#check?.awaited;
    if (!awaited) return parts;
    if (parts.some(({ key }) => key === awaited.key)) {
      return parts.map((part) => (part.key === awaited.key ? { ...part, absorbed: true } : part));
    }
    const joined: TurnPart[] = [{ ...partOf(awaited), absorbed: true }, ...parts];
    const isTooLong = questionLength(joined) > this.#context.cfg.maxMergedChars;
    if (isTooLong || isCorrection(question.text)) return parts;
    this.#context.trace(`detect pending key=${awaited.key}: absorbed into new candidate`);
    return joined;
  }

  /** The waiting sentence, once: when it has not been sent to the server yet. */
  takeUnasked(): WeakSentence | undefined {
    if (!this.#waiting || this.#waiting.asked) return undefined;
    this.#waiting.asked = true;
    return this.#waiting;
  }

  beginCheck(weak: WeakSentence, isCommitted: (key: string) => boolean): ServerCheck {
    const finals = weak.finals.filter(({ key }) => !isCommitted(key));
    this.#check = { text: joinParts(finals), keys: keysOf(finals), awaited: weak.sentence };
    return this.#check;
  }

  /** Ends and gives the check of exactly these keys; a verdict on any other comes too late. */
  settle(keys: readonly string[]): ServerCheck | undefined {
    const check = this.#check;
    if (check?.keys.length !== keys.length || check.keys.some((key, at) => key !== keys[at])) {
      return undefined;
    }
    this.#check = undefined;
    if (this.#waiting && keys.includes(this.#waiting.sentence.key)) this.dropWaiting();
    return check;
  }

  /** These utterances are being committed: nothing is left to ask about them. */
  committing(keys: readonly string[]): void {
    this.leadIn.asked(keys);
    const waiting = this.#waiting;
    if (waiting && (!waiting.asked || keys.includes(waiting.sentence.key))) this.dropWaiting();
    if (this.#check?.keys.some((key) => keys.includes(key))) this.#check = undefined;
  }

  /** A verdict commits older words; a weak sentence that came since keeps its own chance. */
  keepingNewer<Result>(keys: readonly string[], commit: () => Result): Result {
    const waiting = this.#waiting;
    const result = commit();
    if (waiting && !keys.includes(waiting.sentence.key)) {
      this.#waiting = waiting;
      this.#recent = [waiting.sentence];
    }
    return result;
  }
}
