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
import { core } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { applyScreenshotAnswer } from '../live/knowledge-answers';
import { together } from '../live/live';
import { useLive } from '../live/live-context';

export type ScreenshotStep =
  { action: 'generate' | 'recover' | 'cancel' } | { action: 'select'; questionId: string };

const LOOK: ScreenshotStep = { action: 'recover' };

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
          // As the first news of an operation, and without a step of ours, it is its upload that failed.
          const isUpload = !before?.revision && !get().underWay.has(id);
          if (next.phase === 'RECOVERABLE' && isUpload) void request(store, id, LOOK);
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
    const isDone = await request(store, id, step);
    if (!stillWanted()) return;
    set({ underWay: lacking(get().underWay, id) });
    if (isDone) return;
    // Only its reply may have been lost.
    if (step.action !== 'recover') await request(store, id, LOOK);
    if (!stillWanted()) return;
    const now = get().byId.get(id)?.phase;
    const say = (text: TextKey) => set({ failures: new Map(get().failures).set(id, text) });
    if (now === before) say('floating.shot.notDone');
    else if (now === 'RECOVERABLE' && step.action === 'generate')
      say('floating.shot.maybeGenerated');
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

/** Says whether it succeeded. */
async function request(store: StoreApi<Operations>, id: string, step: ScreenshotStep) {
  try {
    if (step.action !== 'select') await core().invoke(`knowledge-screenshot:${step.action}`, id);
    else await core().invoke('knowledge-screenshot:select', id, step.questionId);
  } catch {
    return false;
  }
  const found = store.getState().byId.get(id);
  // Of what still runs nobody would hear the end: it has to be asked for.
  if (found?.phase === 'RECOGNIZING' || found?.phase === 'ANSWERING') {
    keep(store, { ...found, phase: 'RECOVERABLE' });
  }
  return true;
}

function keep({ getState, setState }: StoreApi<Operations>, operation: Operation): void {
  setState({ byId: new Map(getState().byId).set(operation.operationId, operation) });
}

function lacking<Value>(map: ReadonlyMap<string, Value>, id: string): Map<string, Value> {
  return new Map([...map].filter(([key]) => key !== id));
}
