import {
  continuesQuestion,
  isComplete,
  isSupplement,
  mergeLength,
  normalizeQuestion,
  questionScore,
  textDistance,
} from '#shared/questions/text-rules';
import type { TurnConfig } from '#shared/questions/turn-config';
import {
  type CommitPath,
  cleared,
  joinParts,
  keysOf,
  partOf,
  TRAILING_COMMA,
  type TurnCommand,
  type TurnPart,
  type TurnSentence,
} from './records';

/** A smaller change is the recogniser's polish: the answer still fits. */
const EDIT_REGENERATE_RATIO = 0.25;

/** An older answer is being read already, and is not taken away. */
const REGENERATE_ANSWER_AGE_MS = 1500;

export interface TurnRound {
  readonly number: number;
  readonly parts: TurnPart[];
  readonly committedAt: number;
  /** An answer is asked for anew once at most. */
  regenerated: boolean;
  answerStartedAt?: number;
}

/** Whether a final adds to a committed question, or finishes one that was committed unfinished. */
export function addsTo(round: TurnRound, text: string, isOwnQuestion: boolean): boolean {
  const question = joinParts(round.parts);
  if (isSupplement(text, question)) return true;
  return (
    !isComplete(question) &&
    !isOwnQuestion &&
    continuesQuestion(question.replace(TRAILING_COMMA, '。'), text)
  );
}

export function mergeInto(round: TurnRound, final: TurnSentence): TurnCommand[] {
  round.parts.push(partOf(final));
  return reworded(round, true);
}

/** A late or corrected final of an utterance that is part of the round. */
export function editCommitted(round: TurnRound, final: TurnSentence, now: number): TurnCommand[] {
  const part = round.parts.find(({ key }) => key === final.key);
  if (!part) return [];
  const before = part.text;
  Object.assign(part, partOf(final));
  if (before === final.text) return [];
  const { answerStartedAt } = round;
  const isYoung = answerStartedAt !== undefined && now - answerStartedAt < REGENERATE_ANSWER_AGE_MS;
  return reworded(round, isYoung && textDistance(before, final.text) > EDIT_REGENERATE_RATIO);
}

function reworded(round: TurnRound, needsNewAnswer: boolean): TurnCommand[] {
  const change = { round: round.number, text: joinParts(round.parts) };
  const update: TurnCommand = { type: 'update-question', ...change };
  if (!needsNewAnswer || round.regenerated) return [update];
  round.regenerated = true;
  return [update, { type: 'regenerate', ...change }];
}

/** The committed questions of an interview, and what may become one. */
export class TurnRounds {
  readonly #cfg: TurnConfig;
  readonly #allocateRound: () => number;
  readonly #rounds: TurnRound[] = [];
  /** When each recent question was committed, by its normalised text. */
  readonly #askedAt = new Map<string, number>();

  constructor(cfg: TurnConfig, allocateRound: () => number) {
    this.#cfg = cfg;
    this.#allocateRound = allocateRound;
  }

  get last(): TurnRound | undefined {
    return this.#rounds.at(-1);
  }

  holding(key: string): TurnRound | undefined {
    return this.#rounds.find(({ parts }) => parts.some((part) => part.key === key));
  }

  answerStarted(number: number, now: number): void {
    const round = this.#rounds.findLast((one) => one.number === number);
    if (round) round.answerStartedAt ??= now;
  }

  /** Gives no round for a text that is too slight or was just asked; it takes no number then. */
  commit(
    parts: TurnPart[],
    path: CommitPath,
    now: number,
  ): { round?: TurnRound; commands: TurnCommand[] } {
    const keys = keysOf(parts);
    const text = joinParts(parts);
    if (mergeLength(text) < this.#cfg.minQuestionChars && questionScore(text).level !== 'STRONG') {
      return { commands: [cleared(keys, 'not-question')] };
    }
    if (!this.#noteIfNew(text, now)) return { commands: [cleared(keys, 'duplicate')] };

    const commands: TurnCommand[] = [];
    const previous = this.last;
    if (previous && now - previous.committedAt <= this.#cfg.followUpWindowMs) {
      commands.push({ type: 'followed-up', round: previous.number });
    }
    const round = { number: this.#allocateRound(), parts, committedAt: now, regenerated: false };
    this.#rounds.push(round);
    commands.push({ type: 'commit', round: round.number, text, keys, path, atMs: now });
    return { round, commands };
  }

  #noteIfNew(text: string, now: number): boolean {
    for (const [question, at] of this.#askedAt) {
      if (now - at >= this.#cfg.dedupWindowMs) this.#askedAt.delete(question);
    }
    const question = normalizeQuestion(text);
    if (this.#askedAt.has(question)) return false;
    this.#askedAt.set(question, now);
    return true;
  }
}
