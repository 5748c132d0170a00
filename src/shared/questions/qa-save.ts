import { isKeptBack, isRefusedForGood } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { readableAnswer } from '#shared/interview/qa-round';
import type { AskedSource, SourceType } from '#shared/questions/events';
import { type Clock, sleep, within } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';

export const QA_SAVE_RETRY_MS = 300;
/**
 * Rounds that failed twice wait for the next one to be finished. Meanwhile one of them is tried after each
 * such pause: a server that limits requests would let none through if all were.
 */
export const QA_SAVE_AGAIN_MS = 5000;
/** A network that has been silent for so long will stay so, and somebody waits for the end. */
export const QA_SAVE_AT_END_MS = 15_000;
const MAX_LATENCY_MS = 600_000;

/** What saving reads of a row of the floating window. */
export interface SavableRound {
  roundNum: number;
  question: string;
  answeredQuestion?: string | undefined;
  answer: string;
  sourceType?: SourceType | undefined;
  isAnswering?: boolean | undefined;
  errored?: boolean | undefined;
  partialAnswer?: string | undefined;
  /** The server has a whole answer, though perhaps not the newest. */
  saved?: boolean | undefined;
  knowledgeManaged?: boolean | undefined;
  aiLatencyMs?: number | undefined;
}

export interface QaSavePayload {
  roundNumber: number;
  questionText: string;
  aiAnswer: string;
  sourceType: AskedSource;
  aiLatencyMs?: number;
}

/** A round that the floating window hands to the core at the end, still unsaved. */
export interface InflightQa {
  roundNum: number;
  question: string;
  answer: string;
  sourceType: AskedSource;
}

interface QASaveDeps {
  save(interviewId: string, payload: QaSavePayload): Promise<unknown>;
  markSaved(interviewId: string, roundNum: number): void;
  clock: Clock;
}

interface Lane {
  /** Each as it was when it last had a whole answer, or as it is if it never had one. */
  rows: SavableRound[];
  /** What the server has of each round, or will never take. Another text is stored over it. */
  readonly stored: Map<number, SavableRound>;
  /**
   * Tried in vain, the latest last, and passed over until the next round is finished. Those that hold true
   * also get a turn after a pause.
   */
  readonly failed: Map<number, boolean>;
  readonly nextTurn: Timer;
  /** When the save under way began. */
  busySinceMs: number | undefined;
  /** The core saves what is left: two at once could store the older text last. */
  isHandedOver: boolean;
  /**
   * An end has failed, which cut off whatever was being written: no more of it will come. Nor does what
   * can't be saved hold up another end.
   */
  isCutOff: boolean;
  readonly waiters: (() => void)[];
}

function validLatencyMs(value: unknown): number | undefined {
  const isSound =
    typeof value === 'number' && Number.isInteger(value) && value > 0 && value <= MAX_LATENCY_MS;
  return isSound ? value : undefined;
}

function needsSave(row: SavableRound): boolean {
  return isOursToSave(row) && !row.isAnswering && readableAnswer(row) !== '';
}

export function inflightQa(row: SavableRound): InflightQa {
  const { roundNum, question, answeredQuestion = question } = row;
  const sourceType = row.sourceType === 'manual' ? 'manual' : 'voice';
  return { roundNum, question: answeredQuestion, answer: readableAnswer(row), sourceType };
}

export function savePayload(row: SavableRound): QaSavePayload {
  const { roundNum, question, answer, sourceType } = inflightQa(row);
  const aiLatencyMs = validLatencyMs(row.aiLatencyMs);
  return {
    roundNumber: roundNum,
    questionText: question,
    aiAnswer: answer,
    sourceType,
    ...(aiLatencyMs !== undefined && { aiLatencyMs }),
  };
}

export const inRoundOrder = <Row extends { roundNum: number }>(rows: readonly Row[]): Row[] =>
  rows.map((row) => ({ ...row })).sort((one, other) => one.roundNum - other.roundNum);

/** The server stores knowledge and screenshot rounds by itself, as it answers them. */
function isOursToSave(row: SavableRound): boolean {
  return !row.knowledgeManaged && row.sourceType !== 'screenshot';
}

function isWhole({ answer, isAnswering, errored, partialAnswer }: SavableRound): boolean {
  return !isAnswering && !errored && partialAnswer === undefined && answer.trim() !== '';
}

function hasSameText(row: SavableRound, other: SavableRound | undefined): boolean {
  if (!other) return false;
  const [one, two] = [inflightQa(row), inflightQa(other)];
  return one.question === two.question && one.answer === two.answer;
}

function isOpen({ stored }: Lane, row: SavableRound): boolean {
  return isOursToSave(row) && !hasSameText(row, stored.get(row.roundNum));
}

/** An answer that broke off may be asked for again, and so it waits for the next one to be finished. */
function isWaiting({ rows }: Lane, { roundNum, errored }: SavableRound): boolean {
  const isNext = (row: SavableRound) =>
    row.roundNum > roundNum && !row.errored && !row.isAnswering && row.answer !== '';
  return Boolean(errored) && !rows.some(isNext);
}

/**
 * Saves the finished rounds of the floating window, one at a time and in round order, and after them
 * the new texts of saved ones. What the server doesn't take is tried again and again, and holds up no
 * other.
 */
export class QASaveScheduler {
  readonly #deps: QASaveDeps;
  readonly #lanes = new Map<string, Lane>();

  constructor(deps: QASaveDeps) {
    this.#deps = deps;
  }

  /** To be called whenever the rows change. */
  sync(interviewId: string, rows: readonly SavableRound[]): void {
    const lane = this.#laneOf(interviewId);
    const finished = new Map(lane.rows.filter(needsSave).map((row) => [row.roundNum, row]));
    lane.rows = inRoundOrder(rows).map((row) => {
      const before = finished.get(row.roundNum);
      return before && isWhole(before) && !isWhole(row) ? { ...before, saved: row.saved } : row;
    });
    if (lane.isCutOff) for (const row of lane.rows) row.isAnswering = false;
    const hasNew = lane.rows.some(
      (row) => needsSave(row) && !hasSameText(row, finished.get(row.roundNum)),
    );
    if (hasNew) lane.failed.clear();
    this.#pump(interviewId, lane);
  }

  /** What the server doesn't have, as it is now, with what is being saved or written at this moment. */
  unsaved(interviewId: string): SavableRound[] {
    const lane = this.#laneOf(interviewId);
    return lane.rows.filter((row) => isOpen(lane, row) && readableAnswer(row) !== '');
  }

  /** Of that, what holds up the first end: the server has no whole answer to these at all. */
  missing(interviewId: string): SavableRound[] {
    const { isCutOff } = this.#laneOf(interviewId);
    return isCutOff ? [] : this.unsaved(interviewId).filter(({ saved }) => !saved);
  }

  /**
   * Waits for the saves under way if something is missing, and gives what still is. The lane then leaves
   * all alone. A save that hangs is given too: on a connection of its own it may still get through.
   */
  async drain(interviewId: string, rows: readonly SavableRound[]): Promise<SavableRound[]> {
    const lane = this.#laneOf(interviewId);
    lane.isHandedOver = false;
    this.sync(interviewId, rows);
    await this.#rest(interviewId, lane);
    lane.isHandedOver = true;
    return this.missing(interviewId);
  }

  /** The core has saved these rows. */
  acknowledge(interviewId: string, rows: readonly SavableRound[]): void {
    const lane = this.#laneOf(interviewId);
    for (const row of rows) this.#stored(interviewId, lane, row);
  }

  /** The core couldn't save what it was given, and the interview stays. */
  takeBack(interviewId: string): void {
    const lane = this.#laneOf(interviewId);
    lane.isCutOff ||= lane.isHandedOver;
    lane.isHandedOver = false;
    this.sync(interviewId, lane.rows);
  }

  #laneOf(interviewId: string): Lane {
    const lane = this.#lanes.get(interviewId) ?? {
      rows: [],
      stored: new Map(),
      failed: new Map(),
      nextTurn: new Timer(this.#deps.clock),
      busySinceMs: undefined,
      isHandedOver: false,
      isCutOff: false,
      waiters: [],
    };
    this.#lanes.set(interviewId, lane);
    return lane;
  }

  async #rest(interviewId: string, lane: Lane): Promise<void> {
    const { clock } = this.#deps;
    while (lane.busySinceMs !== undefined && this.missing(interviewId).length > 0) {
      const leftMs = lane.busySinceMs + QA_SAVE_AT_END_MS - clock.now();
      if (leftMs <= 0) return;
      await within(clock, leftMs, new Promise<void>((resolve) => lane.waiters.push(resolve)));
    }
  }

  #pump(interviewId: string, lane: Lane): void {
    if (lane.busySinceMs !== undefined) return;
    const next = this.#nextOf(lane);
    if (next) {
      void this.#save(interviewId, lane, next);
      return;
    }
    for (const release of lane.waiters.splice(0)) release();
    const [first] = [...lane.failed].find(([, hasTurn]) => hasTurn) ?? [];
    if (first === undefined || lane.nextTurn.isSet) return;
    lane.nextTurn.set(QA_SAVE_AGAIN_MS, () => {
      lane.failed.delete(first);
      this.#pump(interviewId, lane);
    });
  }

  /** A round that is answered for the first time holds back the later ones. */
  #nextOf(lane: Lane): SavableRound | undefined {
    const isAwaited = lane.waiters.length > 0;
    // Somebody waits for the end, and a server that fails now would fail for every round in turn.
    if (lane.isHandedOver || (isAwaited && lane.failed.size > 0)) return undefined;
    const open = lane.rows.filter(
      (row) =>
        isOpen(lane, row) &&
        !lane.failed.has(row.roundNum) &&
        !isWaiting(lane, row) &&
        (row.isAnswering || readableAnswer(row) !== ''),
    );
    const next = open.find(({ saved }) => !saved);
    if (next && needsSave(next)) return next;
    return isAwaited ? undefined : open.find((row) => row.saved && needsSave(row));
  }

  async #save(interviewId: string, lane: Lane, { roundNum, saved }: SavableRound): Promise<void> {
    lane.busySinceMs = this.#deps.clock.now();
    const error = await this.#failureOf(interviewId, lane, roundNum);
    lane.busySinceMs = undefined;
    // A firewall doesn't change its mind within seconds, and some servers never take a second text.
    if (error) lane.failed.set(roundNum, !saved && !isKeptBack(error));
    this.#pump(interviewId, lane);
  }

  /** The second try takes the round as it has become, unless that is no longer ours to save. */
  async #failureOf(interviewId: string, lane: Lane, roundNum: number): Promise<unknown> {
    const failures: unknown[] = [];
    while (failures.length < 2) {
      if (failures.length > 0) await sleep(this.#deps.clock, QA_SAVE_RETRY_MS);
      const row = lane.rows.find((one) => one.roundNum === roundNum);
      if (lane.isHandedOver || !row || !needsSave(row)) return undefined;
      // A lost reply leaves it open which text the server has.
      lane.stored.delete(roundNum);
      try {
        await this.#deps.save(interviewId, savePayload(row));
      } catch (error) {
        failures.push(error);
        if (failures.filter(isRefusedForGood).length < 2) continue;
        console.error(`[QASave] round ${roundNum} refused (${failureStatus(error)}), passed over`);
        lane.stored.set(roundNum, row);
        return undefined;
      }
      this.#stored(interviewId, lane, row);
      return undefined;
    }
    return failures.at(-1);
  }

  #stored(interviewId: string, lane: Lane, row: SavableRound): void {
    lane.stored.set(row.roundNum, row);
    if (row.partialAnswer !== undefined) return;
    try {
      this.#deps.markSaved(interviewId, row.roundNum);
    } catch (error) {
      console.error('[QASave] markSaved failed:', error);
    }
  }
}
