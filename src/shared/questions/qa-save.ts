import { isRefusal } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import type { AskedSource, SourceType } from '#shared/questions/events';
import { type Clock, sleep, within } from '#shared/time/clock';

export const QA_SAVE_RETRY_MS = 300;
/** A network that has been silent for so long will stay so, and somebody waits for the end. */
export const QA_SAVE_AT_END_MS = 15_000;
const MAX_LATENCY_MS = 600_000;

/** What saving reads of a row of the floating window. */
export interface SavableRound {
  roundNum: number;
  question: string;
  answer: string;
  sourceType?: SourceType | undefined;
  isAnswering?: boolean | undefined;
  errored?: boolean | undefined;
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

interface RoundState {
  /** "reserved" is handed to the core; "refused" will never be taken by the server. */
  status: 'pending' | 'saved' | 'failed' | 'reserved' | 'refused';
  snapshot: SavableRound;
}

interface Lane {
  rows: SavableRound[];
  readonly states: Map<number, RoundState>;
  /** When the save under way began. */
  busySinceMs: number | undefined;
  readonly waiters: (() => void)[];
}

function validLatencyMs(value: unknown): number | undefined {
  const isSound =
    typeof value === 'number' && Number.isInteger(value) && value > 0 && value <= MAX_LATENCY_MS;
  return isSound ? value : undefined;
}

function needsSave(row: SavableRound): boolean {
  return isOursToSave(row) && !row.isAnswering && row.answer !== '';
}

export function inflightQa({ roundNum, question, answer, sourceType }: SavableRound): InflightQa {
  return { roundNum, question, answer, sourceType: sourceType === 'manual' ? 'manual' : 'voice' };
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

/** Asking again would only bring the same refusal, and would hold up the end for ever. */
export function isRefusedForGood(error: unknown): boolean {
  return isRefusal(error) && failureStatus(error) !== 401;
}

export const inRoundOrder = <Row extends { roundNum: number }>(rows: readonly Row[]): Row[] =>
  rows.map((row) => ({ ...row })).sort((one, other) => one.roundNum - other.roundNum);

/** The server stores knowledge and screenshot rounds by itself, as it answers them. */
function isOursToSave(row: SavableRound): boolean {
  return !row.knowledgeManaged && row.sourceType !== 'screenshot' && !row.errored && !row.saved;
}

function isOpen(lane: Lane, row: SavableRound): boolean {
  const status = lane.states.get(row.roundNum)?.status;
  return isOursToSave(row) && status !== 'saved' && status !== 'refused';
}

/** Saves the finished rounds of the floating window, one at a time and in round order. */
export class QASaveScheduler {
  readonly #deps: QASaveDeps;
  readonly #lanes = new Map<string, Lane>();

  constructor(deps: QASaveDeps) {
    this.#deps = deps;
  }

  /** To be called whenever the rows change. */
  sync(interviewId: string, rows: readonly SavableRound[]): void {
    const lane = this.#laneOf(interviewId);
    lane.rows = inRoundOrder(rows);
    this.#pump(interviewId, lane);
  }

  /**
   * Waits for the saves under way and gives what is left, which the lane then leaves alone. A save
   * that hangs is given too: on a connection of its own it may still get through.
   */
  async drain(interviewId: string, rows: readonly SavableRound[]): Promise<SavableRound[]> {
    this.sync(interviewId, rows);
    const lane = this.#laneOf(interviewId);
    await this.#rest(lane);
    return lane.rows
      .filter((row) => isOpen(lane, row) && row.answer !== '')
      .map((row) => {
        const state = lane.states.get(row.roundNum) ?? { status: 'reserved', snapshot: row };
        lane.states.set(row.roundNum, state);
        return { ...state.snapshot };
      });
  }

  /** The core has saved these rows. */
  acknowledge(interviewId: string, rows: readonly SavableRound[]): void {
    const lane = this.#lanes.get(interviewId);
    if (!lane) return;
    for (const row of rows) {
      lane.states.set(row.roundNum, { status: 'saved', snapshot: { ...row } });
      this.#deps.markSaved(interviewId, row.roundNum);
    }
  }

  #laneOf(interviewId: string): Lane {
    const lane = this.#lanes.get(interviewId) ?? {
      rows: [],
      states: new Map(),
      busySinceMs: undefined,
      waiters: [],
    };
    this.#lanes.set(interviewId, lane);
    return lane;
  }

  async #rest(lane: Lane): Promise<void> {
    const { clock } = this.#deps;
    while (lane.busySinceMs !== undefined) {
      const leftMs = lane.busySinceMs + QA_SAVE_AT_END_MS - clock.now();
      if (leftMs <= 0) return;
      await within(clock, leftMs, new Promise<void>((resolve) => lane.waiters.push(resolve)));
    }
  }

  #pump(interviewId: string, lane: Lane): void {
    if (lane.busySinceMs !== undefined) return;
    const next = lane.rows.find((row) => isOpen(lane, row) && (row.isAnswering || row.answer));
    if (next && !lane.states.has(next.roundNum) && needsSave(next)) {
      void this.#save(interviewId, lane, next);
      return;
    }
    for (const release of lane.waiters.splice(0)) release();
  }

  async #save(interviewId: string, lane: Lane, snapshot: SavableRound): Promise<void> {
    const state: RoundState = { status: 'pending', snapshot };
    lane.states.set(snapshot.roundNum, state);
    lane.busySinceMs = this.#deps.clock.now();
    state.status = await this.#tryTwice(interviewId, savePayload(snapshot));
    lane.busySinceMs = undefined;
    try {
      if (state.status === 'saved') this.#deps.markSaved(interviewId, snapshot.roundNum);
    } catch (error) {
      console.error('[QASave] markSaved failed:', error);
    }
    this.#pump(interviewId, lane);
  }

  async #tryTwice(interviewId: string, payload: QaSavePayload): Promise<RoundState['status']> {
    const failures: unknown[] = [];
    while (failures.length < 2) {
      if (failures.length > 0) await sleep(this.#deps.clock, QA_SAVE_RETRY_MS);
      try {
        await this.#deps.save(interviewId, payload);
        return 'saved';
      } catch (error) {
        failures.push(error);
      }
    }
    if (!failures.every(isRefusedForGood)) return 'failed';
    const status = failureStatus(failures[1]);
    console.error(`[QASave] round ${payload.roundNumber} refused (${status}), passed over`);
    return 'refused';
  }
}
