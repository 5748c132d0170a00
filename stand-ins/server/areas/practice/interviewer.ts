import { randomUUID } from 'node:crypto';
import type {
  InterviewerStyle,
  PracticeAnswerRequest,
  PracticeStep,
  PracticeTurn,
} from '#shared/practice/records';
import { gapsIn } from './gaps';
import { kindOf, outlineFor, type PracticeSetup, QUESTIONS, type QuestionName } from './questions';

const MAX_FOLLOW_UPS: Record<InterviewerStyle, number> = { BUSINESS_LEAD: 1, HR: 1, PRESSURE: 2 };

/** How much an answer may lack before it is followed up. */
const TOLERATED_GAPS: Record<InterviewerStyle, number> = { BUSINESS_LEAD: 1, HR: 2, PRESSURE: 0 };

/** Fewer characters than this leave nothing to ask about. */
const UNCLEAR_BELOW = 15;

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
    const followUp = answer && this.#followUp(asked, answer.text);
    let turn: PracticeTurn | undefined;
    if (goesOn)
      turn = followUp
        ? this.#askFollowUp(asked, followUp)
        : this.#askMain(asked.turn.mainIndex + 1);
    const step: PracticeStep = turn ? { kind: 'TURN', turn } : { kind: 'FINISH' };
    asked.closed = { requestKey, answer, step };
    return step;
  }

  #followUp({ turn }: AskedTurn, text: string): QuestionName | undefined {
    const style = this.setup.interviewerStyle;
    if (turn.followUpIndex >= MAX_FOLLOW_UPS[style]) return undefined;
    const thread = this.thread(turn.mainIndex);
    const said = wordsIn(thread) + text;
    if (said.length < UNCLEAR_BELOW) return turn.kind === 'CLARIFY' ? undefined : 'clarify';
    const gaps = turn.kind === 'SELF_INTRO' ? [] : gapsIn(said);
    if (gaps.length <= TOLERATED_GAPS[style]) return undefined;
    return gaps.find((gap) => !thread.some(({ name }) => name === gap));
  }

  #askMain(mainIndex: number): PracticeTurn | undefined {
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

/** Each answer begins on a line of its own. */
export function wordsIn(turns: readonly AskedTurn[]): string {
  return turns.flatMap(({ closed }) => closed?.answer?.text ?? []).join('\n');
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
