import { useEffect, useState } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';
import { isCanonicalUuid } from '#shared/base/uuid';
import { readPendingOperations } from '#shared/knowledge/answers/recovery';
import { retainScreenshotPreview, screenshotThumbnail } from '#shared/screenshot/knowledge-preview';
import {
  applyKnowledgeScreenshotUpdate,
  newScreenshotViewState,
  type KnowledgeScreenshotViewState as Operation,
} from '#shared/screenshot/knowledge-state';
import type { TextKey } from '#shared/text/i18n';
import { type Clock, sleep } from '#shared/time/clock';
import { core } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { applyScreenshotAnswer } from '../live/knowledge-answers';
import { together } from '../live/live';
import { useLive } from '../live/live-context';

export type ScreenshotStep =
  { action: 'generate' | 'recover' | 'cancel' } | { action: 'select'; questionId: string };

const LOOK: ScreenshotStep = { action: 'recover' };
const LOOK_AGAIN_MS = 3000;

interface Operations {
  byId: ReadonlyMap<string, Operation>;
  previews: ReadonlyMap<string, string>;
  underWay: ReadonlyMap<string, ScreenshotStep['action']>;
  calledOff: ReadonlySet<string>;
  putAway: ReadonlySet<string>;
  /** What is to be said of a step that has failed, beside its button. */
  failures: ReadonlyMap<string, TextKey>;
  alert?: TextKey | undefined;
}

const NONE: Operations = {
  byId: new Map(),
  previews: new Map(),
  underWay: new Map(),
  calledOff: new Set(),
  putAway: new Set(),
  failures: new Map(),
};

/** Knowledge screenshots from their capture until their answer is a round, the newest first. */
export function useScreenshotOperations(interviewId: string) {
  const live = useLive();
  const scope = useAsyncViewScope(`screenshot:${interviewId}`);
  // Each piece of an answer builds on the one before, whether that has been drawn or not.
  const [store] = useState(() => createStore(() => NONE));
  const { getState: get, setState: set } = store;

  useEffect(() => {
    const stillWanted = scope.capture();
    const introduce = (id: string, phase: Operation['phase']) =>
      get().byId.has(id) || keep(store, { ...newScreenshotViewState(interviewId, id), phase });

    core()
      .invoke('knowledge-screenshot:state')
      .then((state) => {
        if (stillWanted())
          for (const id of readPendingOperations(state)) introduce(id, 'RECOVERABLE');
      })
      .catch(() => stillWanted() && set({ alert: 'floating.shot.loadFailed' }));

    return together(
      core().on('knowledge-screenshot:update', (update) => {
        const id = update.operationId;
        if (update.interviewId !== interviewId || !isCanonicalUuid(id)) return;
        try {
          const before = get().byId.get(id);
          const next = applyKnowledgeScreenshotUpdate(before, update, interviewId);
          if (!next) return;
          // Closed though nobody called it off: the picture never reached the server.
          const isLost = next.phase === 'CANCELED' && !get().calledOff.has(id);
          keep(store, isLost ? { ...next, phase: 'FAILED' } : next);
          // The first news of an operation, without a step of ours, is what came of its upload.
          const isUpload = !before?.revision && !get().underWay.has(id);
          if (isUpload && isInHand(next)) {
            const isWanted = scope.begin(id);
            void request(id, LOOK).then(() => follow(store, live.clock, id, isWanted));
          }
          if (next.phase === 'COMPLETED') set({ previews: lacking(get().previews, id) });
          applyScreenshotAnswer(live, next);
        } catch {
          set({ alert: 'floating.shot.notVerified' });
        }
      }),
      core().on('screenshot:captured', ({ requestId: id, knowledge, ...capture }) => {
        if (!knowledge || capture.interviewId !== interviewId || !isCanonicalUuid(id)) return;
        if (get().byId.get(id)?.phase === 'COMPLETED') return;
        introduce(id, 'RECOGNIZING');
        const preview = screenshotThumbnail(capture.thumbnailBase64);
        if (preview) set({ previews: retainScreenshotPreview(get().previews, id, preview) });
      }),
      core().on('screenshot:error', ({ requestId = '' }) => {
        const operation = get().byId.get(requestId);
        if (operation?.revision === 0) keep(store, { ...operation, phase: 'FAILED' });
      }),
    );
  }, [live, scope, interviewId, store, get, set]);

  /** One step at a time, but any step can be called off. */
  async function act(id: string, step: ScreenshotStep): Promise<void> {
    const running = get().underWay.get(id);
    if (running && (step.action !== 'cancel' || running === 'cancel')) return;
    const stillWanted = scope.begin(id);
    const before = get().byId.get(id)?.phase;
    set({
      underWay: new Map(get().underWay).set(id, step.action),
      failures: lacking(get().failures, id),
      alert: undefined,
    });
    if (step.action === 'cancel') set({ calledOff: new Set(get().calledOff).add(id) });
    // Whoever asks for an answer sees it, as the newest question.
    if (step.action === 'generate') live.set({ pinnedRound: undefined });
    const isDone = await request(id, step);
    if (!stillWanted()) return;
    set({ underWay: lacking(get().underWay, id) });
    if (!isDone && step.action !== 'recover') {
      // Only its reply may have been lost.
      await request(id, LOOK);
      if (!stillWanted()) return;
      const now = get().byId.get(id)?.phase;
      const say = (text: TextKey) => set({ failures: new Map(get().failures).set(id, text) });
      if (now === before) say('floating.shot.notDone');
      else if (now === 'RECOVERABLE' && step.action === 'generate')
        say('floating.shot.maybeGenerated');
    }
    await follow(store, live.clock, id, stillWanted);
  }

  function putAway(id: string): void {
    set({ putAway: new Set(get().putAway).add(id), previews: lacking(get().previews, id) });
  }

  const { byId, previews, underWay, failures, alert, ...state } = useStore(store);
  const rows = [...byId.values()]
    .filter(({ phase, operationId }) => phase !== 'COMPLETED' && !state.putAway.has(operationId))
    .reverse();
  const newest = [...byId.keys()].at(-1);
  return { rows, newest, previews, underWay, failures, alert, act, putAway };
}

/** The server works on it, or may do so. */
function isInHand(operation: Operation | undefined): boolean {
  const phase = operation?.phase;
  return phase === 'RECOGNIZING' || phase === 'ANSWERING' || phase === 'RECOVERABLE';
}

/** Says whether it succeeded. */
async function request(id: string, step: ScreenshotStep): Promise<boolean> {
  try {
    if (step.action !== 'select') await core().invoke(`knowledge-screenshot:${step.action}`, id);
    else await core().invoke('knowledge-screenshot:select', id, step.questionId);
    return true;
  } catch {
    return false;
  }
}

/** The core tells only of its own requests, so the end of anything else has to be looked for. */
async function follow(
  { getState: get, setState: set }: StoreApi<Operations>,
  clock: Clock,
  id: string,
  isWanted: () => boolean,
): Promise<void> {
  while (isInHand(get().byId.get(id))) {
    await sleep(clock, LOOK_AGAIN_MS);
    if (!isWanted()) return;
    const isClear = await request(id, LOOK);
    if (isClear && get().failures.get(id) === 'floating.shot.maybeGenerated')
      set({ failures: lacking(get().failures, id) });
  }
}

function keep({ getState, setState }: StoreApi<Operations>, operation: Operation): void {
  setState({ byId: new Map(getState().byId).set(operation.operationId, operation) });
}

function lacking<Value>(map: ReadonlyMap<string, Value>, id: string): Map<string, Value> {
  return new Map([...map].filter(([key]) => key !== id));
}
