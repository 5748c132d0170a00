/*
 * Leads a practice from question to question. The constructor opens the first one, and each
 * close() records an answer or a skip, then opens a follow-up, the next main question, or nothing,
 * which finishes the practice. All state is in asked, which grows in the order of asking; what is
 * open and what belongs to a thread is derived from it.
 */
import { randomUUID } from 'node:crypto';
import type {
  InterviewerStyle,
  PracticeAnswerRequest,
  PracticeStep,
  PracticeTurn,
} from '#shared/practice/records';
import { isAnswer, type Said, weigh } from './gaps';
import { kindOf, outlineFor, type PracticeSetup, QUESTIONS, type QuestionName } from './questions';

/**
 * Compared with followUpIndex, which is 0 for a main question. With 1, a follow-up leads to no
 * other; with 2, the first one still can.
 */
const MAX_FOLLOW_UPS: Record<InterviewerStyle, number> = { BUSINESS_LEAD: 1, HR: 1, PRESSURE: 2 };

export interface AskedTurn {
  readonly turn: PracticeTurn;
  readonly name: QuestionName;
  readonly parentTurnId?: string;
  /** How it was closed: by an answer or a skip, under a key that gets the same step again. */
  closed?: { requestKey: string; answer: PracticeAnswerRequest | undefined; step: PracticeStep };
}

/** Asks the main questions of a set-up, and follows up on what an answer leaves out. */
export class Interviewer {
  readonly asked: AskedTurn[] = [];
  readonly #outline: QuestionName[];

  constructor(
    readonly setup: PracticeSetup,
    /** The first project of the résumé. */
    readonly project?: { name?: string; achievement?: string },
  ) {
    this.#outline = outlineFor(setup);
    this.#askMain(1);
  }

  get open(): AskedTurn | undefined {
    return this.asked.find(({ closed }) => !closed);
  }

  /** A main question with its follow-ups. */
  thread(mainIndex: number): AskedTurn[] {
    return this.asked.filter(({ turn }) => turn.mainIndex === mainIndex);
  }

  /** Without an answer, the question is skipped. */
  close(
    asked: AskedTurn,
    requestKey: string,
    answer: PracticeAnswerRequest | undefined,
    { goesOn = true } = {},
  ): PracticeStep {
    // Has to run before asked.closed is set: #followUp adds this answer to the closed ones itself,
    // and would otherwise weigh it twice.
    const followUp = answer && this.#followUp(asked, answer.text);
    let turn: PracticeTurn | undefined;
    if (goesOn)
      turn = followUp
        ? this.#askFollowUp(asked, followUp)
        : this.#askMain(asked.turn.mainIndex + 1);
    const step: PracticeStep = turn ? { kind: 'TURN', turn } : { kind: 'FINISH' };
    // The next turn is already in asked, but open finds the first unclosed one, so it moves on
    // only now.
    asked.closed = { requestKey, answer, step };
    return step;
  }

  #followUp({ turn, name }: AskedTurn, text: string): QuestionName | undefined {
    const style = this.setup.interviewerStyle;
    const isLast = turn.followUpIndex >= MAX_FOLLOW_UPS[style];
    if (isLast || !isAnswer(text)) return undefined;
    const thread = this.thread(turn.mainIndex);
    const said = [...answersIn(thread), { name, text }];
    // Everything said in the thread is weighed against its main question, even when a follow-up
    // was just answered.
    const { lacks } = weigh(thread[0]?.name ?? name, said, style);
    // A gap is asked for once per thread. For the same reason a short introduction gets no
    // follow-up about its length: the gap is called intro, like the main question itself.
    return lacks.find((gap) => !thread.some((asked) => asked.name === gap));
  }

  #askMain(mainIndex: number): PracticeTurn | undefined {
    // mainIndex counts from 1. Past the end of the outline there is no name, and close() then
    // finishes.
    const name = this.#outline[mainIndex - 1];
    if (!name) return undefined;
    const turn = newTurn(name, mainIndex, 0);
    if (turn.kind === 'PROJECT_DEEP_DIVE' && this.project?.name) {
      turn.sourceLabel = `来自简历：${this.project.name}`;
    }
    this.asked.push({ turn, name });
    return turn;
  }

  #askFollowUp({ turn: parent }: AskedTurn, name: QuestionName): PracticeTurn {
    const turn = newTurn(name, parent.mainIndex, parent.followUpIndex + 1);
    this.asked.push({ turn, name, parentTurnId: parent.id });
    return turn;
  }
}

/** Without those that say nothing. */
export function answersIn(turns: readonly AskedTurn[]): Said[] {
  return turns.flatMap(({ name, closed }) => {
    const { text = '' } = closed?.answer ?? {};
    return text && isAnswer(text) ? { name, text } : [];
  });
}

function newTurn(name: QuestionName, mainIndex: number, followUpIndex: number): PracticeTurn {
  return {
    id: randomUUID(),
    mainIndex,
    followUpIndex,
    kind: kindOf(name),
    question: QUESTIONS[name],
  };
}
