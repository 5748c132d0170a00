import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { DeviceClass } from '#shared/api/interview';
import { isFirstMainTurn } from '#shared/practice/answer-coach';
import { AUTO_SUBMIT_SECONDS, type AutoSubmitCountdown } from '#shared/practice/auto-submit';
import type { CaptureFailureReason } from '#shared/practice/core-link';
import type { PracticeError } from '#shared/practice/errors';
import {
  initialFlow,
  type PracticeFlowEvent,
  type PracticeFlowState,
  reduceFlow,
} from '#shared/practice/flow';
import type { PracticeSession, PracticeTurn } from '#shared/practice/records';
import { PracticeSilenceWatch } from '#shared/practice/silence-hint';
import type { Clock } from '#shared/time/clock';
import { whileSignedIn } from '../../frame/hooks/use-signed-in-id';
import { practiceSessionEvents } from './session-events';
import { SpeechPlayer } from './speech-player';

/** An end that the candidate didn't ask for, and has to be told about. */
type RunOutcome =
  | { kind: 'error'; error: PracticeError }
  | { kind: 'time-up'; saved: boolean }
  | { kind: 'idle-ended'; answered: boolean }
  | { kind: 'taken-over'; byDeviceClass: DeviceClass };

interface UnsavedAnswer {
  retry(): void;
  giveUp(): void;
}

/** Everything that the session page shows. */
export interface RunState {
  flow: PracticeFlowState;
  session?: PracticeSession;
  answered: readonly PracticeTurn[];
  /** One of the ways to the end has been taken; all others are shut from then on. */
  closing: boolean;
  /** The answer in hand didn't get through at the end, and the candidate decides what becomes of it. */
  unsaved?: UnsavedAnswer | undefined;
  outcome?: RunOutcome;
  idleReminder: boolean;

  capturing: boolean;
  micStatus?: CaptureFailureReason | undefined;
  level: number;
  silenceHint: boolean;

  /** On the stopwatch: when the candidate first had the floor in this turn. */
  answerStartMs?: number | undefined;
  secondsLeft: number;
  shortPrompt: boolean;
  skipping: boolean;
}

export interface RunOptions {
  sessionId: string;
  userId: string;
  clock: Clock;
  stopwatchMs(): number;
  showReport(how: { replace: boolean }): void;
}

/**
 * One practice as its page holds it. Events and actions are functions that take it; each changes the
 * state at once, so the next one sees the change whether it has been drawn yet or not.
 */
export interface Run extends Readonly<RunOptions> {
  readonly store: StoreApi<RunState>;
  readonly get: () => RunState;
  readonly set: (change: Partial<RunState>) => void;
  readonly dispatch: (event: PracticeFlowEvent) => void;
  /** The page is open, for the person who began. A new token changes nothing about that. */
  readonly isHere: () => boolean;
  readonly track: ReturnType<typeof practiceSessionEvents>;
  readonly player: SpeechPlayer;
  readonly silence: PracticeSilenceWatch;
  /** What is asked of the core once for each page. */
  readonly once: {
    attach?: Promise<unknown>;
    capture?: Promise<CaptureFailureReason | undefined>;
    end?: Promise<void>;
  };
  isOpen: boolean;
  /** Somebody sees the page, and can be asked. */
  isAttended: boolean;
  /** From when the end began. Where that login is lost meanwhile, the core ends the practice after the next one. */
  endToken?: string;
  /** To leave for another page: it waits for the end, or for the candidate to think better of it. */
  wish?: { proceed(): void; reset(): void } | undefined;
  countdown?: AutoSubmitCountdown;
  submission?: Promise<void>;
  skipKey?: { turnId: string; key: string };
  promptedTurnId?: string;
  lastAction: { atMs: number; toldAtMs: number };
}

export function createRun(options: RunOptions): Run {
  const store = createStore<RunState>(() => ({
    flow: initialFlow(),
    answered: [],
    closing: false,
    idleReminder: false,
    capturing: false,
    level: 0,
    silenceHint: false,
    secondsLeft: AUTO_SUBMIT_SECONDS,
    shortPrompt: false,
    skipping: false,
  }));
  const { getState: get, setState: set } = store;
  const isSignedIn = whileSignedIn(options.userId);
  const run: Run = {
    ...options,
    store,
    get,
    set,
    dispatch: (event) => set({ flow: reduceFlow(get().flow, event) }),
    isHere: () => run.isOpen && isSignedIn(),
    track: practiceSessionEvents(),
    player: new SpeechPlayer(options.sessionId),
    silence: new PracticeSilenceWatch(),
    once: {},
    isOpen: false,
    isAttended: true,
    lastAction: { atMs: options.clock.now(), toldAtMs: 0 },
  };
  return run;
}

/** Tells of every new phase and every new turn. */
export function onPhase(
  { store }: Run,
  listener: (flow: PracticeFlowState, isNewTurn: boolean) => void,
): () => void {
  return store.subscribe(({ flow }, { flow: before }) => {
    const isNewTurn = flow.turn?.id !== before.turn?.id;
    if (isNewTurn || flow.phase !== before.phase) listener(flow, isNewTurn);
  });
}

/** Leaving now would lose words that aren't saved yet, also while an end is saving them. */
export function needsPage({ flow: { phase } }: RunState): boolean {
  return phase !== 'loading' && phase !== 'ended';
}

/** The practice goes on, and can still be ended. */
export function isUnderWay(state: RunState): boolean {
  return needsPage(state) && !state.closing;
}

/** The server is thinking about the next question. */
export function isBusy({ flow, skipping }: RunState): boolean {
  return flow.phase === 'submitting' || skipping;
}

export function isFirstQuestion({ answered, flow }: RunState): boolean {
  return isFirstMainTurn(answered.length, flow.turn?.followUpIndex ?? 0);
}

export const RunContext = createContext<Run | undefined>(undefined);

export function useRun(): Run {
  const run = useContext(RunContext);
  if (!run) throw new Error('Only the session page holds a practice');
  return run;
}

/** Draws again when what was picked changes, and not for every move of the meter. */
export function useRunState<Picked>(pick: (state: RunState) => Picked): Picked {
  return useStore(useRun().store, pick);
}
