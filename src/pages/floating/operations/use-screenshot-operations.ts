import { useEffect, useState } from 'react';
import { createStore, useStore } from 'zustand';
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

interface Operations {
  byId: ReadonlyMap<string, Operation>;
  previews: ReadonlyMap<string, string>;
  underWay: ReadonlyMap<string, ScreenshotStep['action']>;
  putAway: ReadonlySet<string>;
  alert?: TextKey | undefined;
}

const NONE: Operations = {
  byId: new Map(),
  previews: new Map(),
  underWay: new Map(),
  putAway: new Set(),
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
    const keep = (operation: Operation) =>
      set({ byId: new Map(get().byId).set(operation.operationId, operation) });
    const introduce = (id: string, phase: Operation['phase']) =>
      get().byId.has(id) || keep({ ...newScreenshotViewState(interviewId, id), phase });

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
          const next = applyKnowledgeScreenshotUpdate(get().byId.get(id), update, interviewId);
          if (!next) return;
          // Closed though nobody called it off: the picture never reached the server.
          const isLost = next.phase === 'CANCELED' && get().underWay.get(id) !== 'cancel';
          keep(isLost ? { ...next, phase: 'FAILED' } : next);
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
        if (operation?.revision === 0) keep({ ...operation, phase: 'FAILED' });
      }),
    );
  }, [live, scope, interviewId, get, set]);

  /** One step at a time, but any step can be called off. */
  async function act(id: string, step: ScreenshotStep): Promise<void> {
    const running = get().underWay.get(id);
    if (running && (step.action !== 'cancel' || running === 'cancel')) return;
    const stillWanted = scope.begin(id);
    set({ underWay: new Map(get().underWay).set(id, step.action), alert: undefined });
    try {
      if (step.action !== 'select') await core().invoke(`knowledge-screenshot:${step.action}`, id);
      else await core().invoke('knowledge-screenshot:select', id, step.questionId);
    } catch {
      if (stillWanted()) set({ alert: 'floating.shot.maybeGenerated' });
    }
    if (stillWanted()) set({ underWay: lacking(get().underWay, id) });
  }

  function putAway(id: string): void {
    set({ putAway: new Set(get().putAway).add(id), previews: lacking(get().previews, id) });
  }

  const { byId, previews, underWay, alert, ...state } = useStore(store);
  const rows = [...byId.values()]
    .filter(({ phase, operationId }) => phase !== 'COMPLETED' && !state.putAway.has(operationId))
    .reverse();
  return { rows, previews, underWay, alert, act, putAway };
}

function lacking<Value>(map: ReadonlyMap<string, Value>, id: string): Map<string, Value> {
  return new Map([...map].filter(([key]) => key !== id));
}
