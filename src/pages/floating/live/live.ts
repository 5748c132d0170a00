import { createStore, type StoreApi } from 'zustand';
import { createSilenceTelemetry, type SilenceTelemetry } from '#shared/interview/silence-telemetry';
import { QASaveScheduler } from '#shared/questions/qa-save';
import type { Clock } from '#shared/time/clock';
import { Timer } from '#shared/time/timer';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { type AnswerStyle, initialState, type LiveState } from './state';

/**
 * The interview as this window holds it. Events and actions are functions that take it; each changes
 * the state at once, so the next one sees the change whether it has been drawn yet or not.
 */
export interface Live {
  readonly store: StoreApi<LiveState>;
  readonly get: () => LiveState;
  readonly set: (change: Partial<LiveState>) => void;
  readonly clock: Clock;
  readonly saves: QASaveScheduler;
  readonly telemetry: SilenceTelemetry;
  /** A card that the user removed stays away, whatever the core still says of it. */
  readonly removedCards: Set<string>;
  readonly timers: { toast: Timer; flash: Timer };
  readonly styleChanges: StyleChanges;
}

/** Changes of the answer style on their way to the server, counted: only the last is taken back. */
interface StyleChanges {
  latest: number;
  failed: number | undefined;
  underWay: number;
  /** The last one that the server is known to have. */
  stored: AnswerStyle;
}

export function createLive(clock: Clock): Live {
  const { defaultAnswerDepth, defaultAnswerTone } = usePreferencesStore.getState().interview;
  const store = createStore(() =>
    initialState({ depth: defaultAnswerDepth, tone: defaultAnswerTone }),
  );
  const { getState: get, setState: set } = store;

  const saves = new QASaveScheduler({
    clock,
    save: (interviewId, payload) => api.saveQA(interviewId, payload),
    markSaved(interviewId, roundNum) {
      if (interviewId !== get().interviewId) return;
      const rounds = get().rounds.map((round) =>
        round.roundNum === roundNum ? { ...round, saved: true } : round,
      );
      set({ rounds });
    },
  });
  const telemetry = createSilenceTelemetry({
    clock,
    track: (name, properties) => productEvents.track(name, properties),
    readDiagnostics: () => tryCore('audio:loopback-diagnostics'),
  });

  const timers = { toast: new Timer(clock), flash: new Timer(clock) };
  const styleChanges = { latest: 0, failed: undefined, underWay: 0, stored: get().style };
  const memory = { removedCards: new Set<string>(), styleChanges };
  return { store, get, set, clock, saves, telemetry, timers, ...memory };
}

/** Holds for as long as the window shows the interview that it shows now. */
export function whileShown(live: Live): () => boolean {
  const { interviewId } = live.get();
  return () => live.get().interviewId === interviewId;
}

/** Several subscriptions as one. */
export function together(...ends: (() => void)[]): () => void {
  return () => {
    for (const end of ends) end();
  };
}
