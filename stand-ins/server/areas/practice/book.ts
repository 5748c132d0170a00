/*
 * Keeps practices in memory beside the interview rows of the world, and turns both into what their
 * owner gets to see. A practice and its row share one id: add stores both, find hands them out
 * together and to the owner alone, and the replies are built from that pair. writeReport puts the
 * full report on the practice and a short form on a new row object, so a row fetched before it
 * doesn't show the result.
 */
import type { InterviewRecord } from '#shared/api/interview';
import type {
  PracticeReport,
  PracticeReportReply,
  PracticeReportTurn,
  PracticeSession,
} from '#shared/practice/records';
import { isNoAnswerReport } from '#shared/practice/report-view';
import { practiceScoreBand } from '#shared/practice/score-band';
import type { Caller } from '../../people/sessions';
import { Refusal } from '../../routes';
import type { World } from '../../world';
import type { Interviewer } from './interviewer';
import { review } from './review';

/** What a practice has beyond its row among the interviews. */
interface Practice {
  readonly id: string;
  readonly requestKey: string;
  readonly interviewer: Interviewer;
  readonly usesKnowledge: boolean;
  /** After that no answer is taken any more. One that the server ends still takes the last. */
  isEndedByClient?: true;
  /**
   * Missing, marker and finished report become NONE, GENERATING and READY in report().
   */
  report?: PracticeReport | 'being written';
}

/** All practices, and how they are told to their owners. */
export class PracticeBook {
  readonly #practices = new Map<string, Practice>();

  constructor(private readonly world: World) {}

  add(practice: Practice, row: InterviewRecord): void {
    this.#practices.set(practice.id, practice);
    this.world.interviews.set(row.id, row);
  }

  /** A practice is gone with its row, whoever has deleted that. */
  find(caller: Caller, id: string): { practice: Practice; row: InterviewRecord } {
    // A row of somebody else ends in the same 404 as no row, so the reply doesn't tell that the id
    // exists.
    const [practice, row] = [this.#practices.get(id), this.world.interviews.get(id)];
    if (practice && row?.userId === caller.profile.id) return { practice, row };
    throw new Refusal(404, '这场练习不存在', { errorCode: 'PRACTICE_NOT_FOUND' });
  }

  /**
   * Goes through the caller's own rows, so the same key used by another user doesn't match, and
   * neither does a practice whose row was deleted.
   */
  createdUnder(caller: Caller, requestKey: string): Practice | undefined {
    return this.#rowsOf(caller.profile.id)
      .map(({ id }) => this.#practices.get(id))
      .find((practice) => practice?.requestKey === requestKey);
  }

  /**
   * A skipped question is listed under answered too, with its own status. current is null once the
   * row has left IN_PROGRESS, even if a question is still open.
   */
  session({ interviewer }: Practice, row: InterviewRecord): PracticeSession {
    const { id, status, startedAt, company, position } = row;
    const { voice, questionCount, practiceType, interviewerStyle } = interviewer.setup;
    return {
      id,
      status,
      startedAt,
      company,
      position,
      voice,
      questionCount,
      practiceType,
      interviewerStyle,
      current: (status === 'IN_PROGRESS' && interviewer.open?.turn) || null,
      answered: interviewer.asked.flatMap(({ turn, closed }) =>
        closed ? { ...turn, status: closed.answer ? 'ANSWERED' : 'SKIPPED' } : [],
      ),
    };
  }

  writeReport(practice: Practice): void {
    const row = this.world.interviews.get(practice.id);
    // The row may have been deleted in the meantime; setting it below would bring it back.
    if (!row) return;
    practice.report = review(practice.interviewer, practice.usesKnowledge);
    const noAnswers = isNoAnswerReport(practice.report);
    this.world.interviews.set(row.id, {
      ...row,
      report: { overallScore: noAnswers ? null : practice.report.overallScore, noAnswers },
      isFirstPractice: this.#previousScore(row) === undefined,
    });
  }

  report({ report, interviewer }: Practice, row: InterviewRecord): PracticeReportReply {
    const turns = reportTurns(interviewer);
    if (!report) return { status: 'NONE', turns };
    if (report === 'being written') return { status: 'GENERATING', turns };
    const previousScore = this.#previousScore(row);
    return {
      status: 'READY',
      report,
      turns,
      isFirstPractice: row.isFirstPractice === true,
      overallBand: practiceScoreBand(report.overallScore),
      ...(previousScore !== undefined && { previousScore }),
    };
  }

  /**
   * The last score among the practices that started before this one, last in the order the rows
   * are stored. flatMap drops a missing or null score but keeps 0: of 60 and null it gives 60, of
   * 60 and 0 it gives 0. An earlier practice without a score therefore doesn't stop this one from
   * being the first.
   */
  #previousScore({ userId, startedAt }: InterviewRecord): number | undefined {
    const earlier = this.#rowsOf(userId).filter((row) => row.startedAt < startedAt);
    return earlier.flatMap(({ report }) => report?.overallScore ?? []).at(-1);
  }

  #rowsOf(userId: string): InterviewRecord[] {
    const rows = [...this.world.interviews.values()];
    return rows.filter((row) => row.userId === userId && row.mode === 'PRACTICE');
  }
}

/** The question that was open at the end is no part of the report. */
function reportTurns({ asked }: Interviewer): PracticeReportTurn[] {
  // Numbered after the filter, so seq has no holes: of three asked with the last still open, the
  // report gets 1 and 2. A skipped question stays in, with answerText null.
  return asked
    .filter(({ closed }) => closed)
    .map(({ turn: { id, mainIndex, followUpIndex, question }, parentTurnId, closed }, at) => ({
      id,
      seq: at + 1,
      mainIndex,
      followUpIndex,
      question,
      ...(parentTurnId && { parentTurnId }),
      ...(closed?.answer && { inputMode: closed.answer.inputMode }),
      answerText: closed?.answer?.text ?? null,
    }));
}
