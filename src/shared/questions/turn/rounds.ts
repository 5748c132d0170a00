import type { AnswerSkippedEvent } from '#shared/questions/events';
import {
  bareText,
  continuesQuestion,
  isComplete,
  isSupplement,
  mergeLength,
  normalizeQuestion,
  questionScore,
  textDistance,
} from '#shared/questions/text-rules';
import type { TurnContext } from './candidate';
import { leadsOn } from './lead-in';
import {
  type CommitPath,
  cleared,
  isFiller,
  joinParts,
  keysOf,
  partOf,
  questionLength,
  TRAILING_COMMA,
  type TurnCommand,
  type TurnPart,
  type TurnSentence,
  withoutLeadIn,
} from './records';

/** A smaller change is the recogniser's polish: the answer still fits. */
const EDIT_REGENERATE_RATIO = 0.25;

/** An older answer is being read already, and is not taken away. */
const REGENERATE_ANSWER_AGE_MS = 1500;

/** An interviewer who looks something up in the résumé goes on within this time. */
const UNFINISHED_WAIT_MS = 15_000;

/** What is shorter, like "为什么？" or "为什么呢？", asks about the latest words, and so anew. */
const MIN_REPEATED_CHARS = 4;

/** Said to a user who is answering, it adds nothing, even to a question without its mark. */
const GO_ON = /请[你您]?继续.?$/;

export interface TurnRound {
  readonly number: number;
  readonly parts: TurnPart[];
  /** For an unfinished question, when it was last asked. */
  committedAt: number;
  askedText: string;
  /** An answer is asked for anew once at most. */
  regenerated: boolean;
  answerStartedAt?: number | undefined;
  /** The server waits for the rest. Until an answer begins, the question doesn't count as asked. */
  isUnfinished: boolean;
  /** Since it was asked. Then the next words are less likely to be its rest. */
  userHasSpoken: boolean;
}

/** Whether a final adds to a committed question, or finishes one that was committed unfinished. */
export function addsTo(round: TurnRound, text: string, isOwnQuestion: boolean): boolean {
  const question = withoutLeadIn(round.parts);
  if (isSupplement(text, question)) return true;
  return (
    !isComplete(question) &&
    !isOwnQuestion &&
    !GO_ON.test(bareText(text)) &&
    continuesQuestion(question.replace(TRAILING_COMMA, '。'), text)
  );
}

export function mergeInto(
  round: TurnRound,
  parts: readonly TurnPart[],
  now: number,
): TurnCommand[] {
  const before = joinParts(round.parts);
  round.parts.push(...parts);
  // Who only reads a question out again wants no other answer.
  const isMore = textDistance(joinParts(round.parts), before) > 0;
  return round.isUnfinished || isMore ? reworded(round, true, now) : [];
}

/** A late or corrected final of an utterance that is part of the round. */
export function editCommitted(round: TurnRound, final: TurnSentence, now: number): TurnCommand[] {
  const part = round.parts.find(({ key }) => key === final.key);
  // A question doesn't turn into an "啊？": that was misheard.
  if (!part || isFiller(final.text)) return [];
  const before = part.text;
  Object.assign(part, partOf(final));
  if (before === final.text) return [];
  const change = textDistance(before, final.text);
  const { answerStartedAt, isUnfinished } = round;
  const isYoung = answerStartedAt === undefined || now - answerStartedAt < REGENERATE_ANSWER_AGE_MS;
  const isOther = isUnfinished ? change > 0 : isYoung && change > EDIT_REGENERATE_RATIO;
  return reworded(round, isOther, now);
}

/** Whether words came to the question after it was sent. */
export function hasOutgrownAnswer({ parts, askedText }: TurnRound): boolean {
  return textDistance(joinParts(parts), askedText) > 0;
}

function reworded(round: TurnRound, needsNewAnswer: boolean, now: number): TurnCommand[] {
  const { number, isUnfinished, regenerated } = round;
  const text = joinParts(round.parts);
  const keys = keysOf(round.parts);
  const update: TurnCommand = { type: 'update-question', round: number, text, keys };
  if (!needsNewAnswer || (regenerated && !isUnfinished)) return [update];
  if (isUnfinished) Object.assign(round, { committedAt: now, userHasSpoken: false });
  else round.regenerated = true;
  round.askedText = text;
  return [update, { type: 'regenerate', round: number, text }];
}

/** The committed questions of an interview, and what may become one. */
export class TurnRounds {
  readonly #context: TurnContext;
  readonly #allocateRound: () => number;
  readonly #rounds: TurnRound[] = [];
  /** When each recent question was committed, by its normalised text. */
  readonly #askedAt = new Map<string, number>();

  constructor(context: TurnContext, allocateRound: () => number) {
    this.#context = context;
    this.#allocateRound = allocateRound;
  }

  get last(): TurnRound | undefined {
    return this.#rounds.at(-1);
  }

  holding(key: string): TurnRound | undefined {
    return this.#rounds.find(({ parts }) => parts.some((part) => part.key === key));
  }

  answerStarted(number: number, now: number): void {
    const round = this.#numbered(number);
    if (!round) return;
    round.answerStartedAt ??= now;
    round.isUnfinished = false;
  }

  /** Gives the round that holds the question from now on, if the server waits for its rest. */
  answerSkipped(
    number: number,
    kind: AnswerSkippedEvent['kind'],
    now: number,
  ): TurnRound | undefined {
    const round = this.#numbered(number);
    const isUnfinished = kind === 'incomplete';
    if (!round) return undefined;
    Object.assign(round, { isUnfinished, regenerated: false, answerStartedAt: undefined });
    if (!isUnfinished) return undefined;
    const asked = normalizeQuestion(round.askedText);
    for (const question of this.#askedAt.keys()) {
      if (asked.endsWith(question)) this.#askedAt.delete(question);
    }

    const { last } = this;
    if (!last || last === round) return round;
    // What was taken for a question of its own is the rest of this one.
    if (last.answerStartedAt !== undefined || !this.isRestOf(round, last.parts, now)) {
      return undefined;
    }
    this.#rounds.splice(this.#rounds.indexOf(round), 1);
    last.parts.unshift(...round.parts);
    last.isUnfinished = true;
    return last;
  }

  /** Whatever soon follows on an unfinished question is the rest of it. */
  isRestOf(round: TurnRound, parts: readonly TurnPart[], now: number): boolean {
    const { cfg, heard } = this.#context;
    const begunAt = heard.firstTextAt.get(parts[0]?.key ?? '') ?? now;
    const waitMs = round.userHasSpoken ? cfg.supplementWindowMs : UNFINISHED_WAIT_MS;
    return (
      round.isUnfinished &&
      begunAt - round.committedAt <= waitMs &&
      questionLength([...round.parts, ...parts]) <= cfg.maxMergedChars
    );
  }

  /** Gives no round for a text that is too slight or was just asked; it takes no number then. */
  commit(
    parts: TurnPart[],
    path: CommitPath,
    now: number,
  ): { round?: TurnRound; commands: TurnCommand[] } {
    const keys = keysOf(parts);
    const text = joinParts(parts);
    if (
      mergeLength(text) < this.#context.cfg.minQuestionChars &&
      questionScore(text).level !== 'STRONG'
    ) {
      return { commands: [cleared(keys, 'not-question')] };
    }
    const question = withoutLeadIn(parts);
    // A mere remark before it, like "没关系", makes no new question of one that waits for its answer.
    const isAnew = this.last?.userHasSpoken || leadsOn(parts.filter(({ leadIn }) => leadIn));
    if (!this.#noteIfNew(isAnew ? text : question, question, now))
      return { commands: [cleared(keys, 'duplicate')] };

    const commands: TurnCommand[] = [];
    const previous = this.last;
    if (previous && now - previous.committedAt <= this.#context.cfg.followUpWindowMs) {
      commands.push({ type: 'followed-up', round: previous.number });
    }
    const round = {
      number: this.#allocateRound(),
      parts,
      committedAt: now,
      askedText: text,
      regenerated: false,
      isUnfinished: false,
      userHasSpoken: path === 'speaker-change',
    };
    this.#rounds.push(round);
    commands.push({ type: 'commit', round: round.number, text, keys, path, atMs: now });
    return { round, commands };
  }

  #numbered(number: number): TurnRound | undefined {
    return this.#rounds.findLast((round) => round.number === number);
  }

  /** Who repeats a question often leaves out what led up to it. */
  #noteIfNew(text: string, question: string, now: number): boolean {
    for (const [asked, at] of this.#askedAt) {
      if (now - at >= this.#context.cfg.dedupWindowMs) this.#askedAt.delete(asked);
    }
    if (this.#askedAt.has(normalizeQuestion(text))) return false;
    const canBeRepeated = mergeLength(question.replace('呢', '')) >= MIN_REPEATED_CHARS;
    for (const wording of canBeRepeated ? [text, question] : [text]) {
      this.#askedAt.set(normalizeQuestion(wording), now);
    }
    return true;
  }
}
