import { createContext, useContext } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import type { DeviceClass } from '#shared/api/interview';
import { isFirstMainTurn } from '#shared/practice/answer-coach';
import { AUTO_SUBMIT_SECONDS } from '#shared/practice/auto-submit';
import type { CaptureFailureReason, PracticeEndResult } from '#shared/practice/core-link';
import type { PracticeError } from '#shared/practice/errors';
import {
  currentText,
  initialFlow,
  isAnswering,
  isOver,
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

export type UnsavedDecision = 'again' | 'give up' | 'nobody there';

/** Everything that the session page shows. */
export interface RunState {
  flow: PracticeFlowState;
  session?: PracticeSession;
  answered: readonly PracticeTurn[];
  /** The answer in hand didn't get through at the end, and the candidate decides what becomes of it. */
  unsaved?: { mayRetry: boolean; decide(decision: UnsavedDecision): void } | undefined;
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
  /** Whoever began still is. A new token changes nothing about that. */
  readonly isSignedIn: () => boolean;
  /** The page is open, for the person who began. */
  readonly isHere: () => boolean;
  readonly track: ReturnType<typeof practiceSessionEvents>;
  readonly player: SpeechPlayer;
  readonly silence: PracticeSilenceWatch;
  /** What is asked of the core once for each page. */
  readonly once: {
    attach?: Promise<unknown>;
    capture?: Promise<CaptureFailureReason | undefined>;
  };
  /** The core has been asked to end the practice, with what was in hand. */
  end?: Promise<PracticeEndResult | undefined>;
  isOpen: boolean;
  /** Somebody is there who can be asked about an answer that isn't saved. */
  isAttended: boolean;
  /** To leave for another page: it waits for the end, or for the candidate to think better of it. */
  wish?: { proceed(): void; reset(): void } | undefined;
  /** A dialog waits for a choice. */
  isAsked: boolean;
  /** The last answer or skip. Never fails, and completes once the page has followed its reply. */
  submission?: Promise<void>;
  skipKey?: { turnId: string; key: string };
  /** The latest turn whose answer was too short, and how it stood when more was asked for. */
  prompted?: { turnId: string; text: string };
  lastAction: { atMs: number; toldAtMs: number };
  /** How often the candidate has picked a microphone. */
  micPicks: number;
}

export function createRun(options: RunOptions): Run {
  const store = createStore<RunState>(() => ({
    flow: initialFlow(),
    answered: [],
    idleReminder: false,
    capturing: false,
    level: 0,
    silenceHint: false,
    secondsLeft: AUTO_SUBMIT_SECONDS,
    shortPrompt: false,
  }));
  const { getState: get, setState: set } = store;
  const isSignedIn = whileSignedIn(options.userId);
  const run: Run = {
    ...options,
    store,
    get,
    set,
    dispatch: (event) => set({ flow: reduceFlow(get().flow, event) }),
    isSignedIn,
    isHere: () => run.isOpen && isSignedIn(),
    track: practiceSessionEvents(),
    player: new SpeechPlayer(options.sessionId),
    silence: new PracticeSilenceWatch(),
    once: {},
    isOpen: false,
    isAttended: true,
    isAsked: false,
    lastAction: { atMs: options.clock.now(), toldAtMs: 0 },
    micPicks: 0,
  };
  return run;
}

/** Tells of every new phase and every new turn. */
export function onPhase(
  { store }: Run,
  listener: (flow: PracticeFlowState, before: PracticeFlowState) => void,
): () => void {
  return store.subscribe(({ flow }, { flow: before }) => {
    if (flow.turn?.id !== before.turn?.id || flow.phase !== before.phase) listener(flow, before);
  });
}

/** Leaving now would lose words that aren't saved yet, also while an end is saving them. */
export function needsPage(run: Run): boolean {
  const { phase } = run.get().flow;
  return run.isAttended && phase !== 'loading' && phase !== 'ended';
}

/** The practice goes on, and can still be ended. */
export function isUnderWay({ flow }: RunState): boolean {
  return flow.phase !== 'loading' && !isOver(flow);
}

/** The server is thinking about the next question. */
export function isBusy({ flow }: RunState): boolean {
  return flow.phase === 'submitting';
}

export function isFirstQuestion({ answered, flow }: RunState): boolean {
  return isFirstMainTurn(answered.length, flow.turn?.followUpIndex ?? 0);
}

/** There is time to think about the first question, until the first words come. */
export function thinkingSinceMs(state: RunState): number | undefined {
  const { flow, answerStartMs } = state;
  const mayThink = isFirstQuestion(state) && isAnswering(flow) && currentText(flow) === '';
  return mayThink ? answerStartMs : undefined;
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
