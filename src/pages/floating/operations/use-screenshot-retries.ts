import { useCallback, useEffect, useRef, useState } from 'react';
import { readPendingOperations } from '#shared/knowledge/answers/recovery';
import {
  type KnowledgeScreenshotRetryRow as Row,
  readScreenshotRetryUpdate,
} from '#shared/knowledge/answers/screenshot-retry';
import { isTerminal } from '#shared/knowledge/answers/status';
import type { TextKey } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';

export interface RetryTarget {
  qaId: string;
  revisionId: string;
}

/** New answers to stored screenshots. Each costs a generation, so only one is ever under way. */
export function useScreenshotRetries(interviewId: string) {
  const scope = useAsyncViewScope(`screenshot-retry:${interviewId}`);
  const [rows, setRows] = useState<ReadonlyMap<string, Row>>(new Map());
  /** Until the core has said which are pending, one may be under way that isn't listed. */
  const [isListed, setListed] = useState(false);
  const [isSubmitting, setSubmitting] = useState(false);
  const [alert, setAlert] = useState<TextKey>();
  const underWay = useRef(new Set<string>());

  const take = useCallback(
    (row: Row) =>
      setRows((all) =>
        (all.get(row.operationId)?.revision ?? -1) >= row.revision
          ? all
          : new Map(all).set(row.operationId, row),
      ),
    [],
  );

  const loadPending = useCallback(async () => {
    const stillWanted = scope.begin('pending');
    setListed(false);
    try {
      const ids = readPendingOperations(await core().invoke('knowledge-screenshot-retry:state'));
      if (!stillWanted()) return;
      for (const operationId of ids)
        take({ operationId, revision: 0, phase: 'RECOVERABLE', failureCode: null });
      setListed(true);
    } catch {
      if (stillWanted()) setAlert('floating.retry.stillSubmitting');
    }
  }, [scope, take]);

  useEffect(() => {
    void loadPending();
    return core().on('knowledge-screenshot-retry:update', (update) => {
      try {
        const row = readScreenshotRetryUpdate(update, interviewId);
        if (row) take(row);
      } catch {
        setAlert('floating.retry.notVerified');
      }
    });
  }, [interviewId, loadPending, take]);

  /** A second press of the same button, while the first is at work, does nothing. */
  async function once(name: string, work: () => Promise<unknown>, onFailure: () => void) {
    if (underWay.current.has(name)) return;
    const stillWanted = scope.capture();
    underWay.current.add(name);
    await work().catch(() => stillWanted() && onFailure());
    underWay.current.delete(name);
  }

  const canStart =
    isListed && !isSubmitting && [...rows.values()].every(({ phase }) => isTerminal(phase));

  function start({ qaId, revisionId }: RetryTarget): void {
    if (!canStart) return;
    const generate = () => {
      setSubmitting(true);
      setAlert(undefined);
      return core()
        .invoke('knowledge-screenshot-retry:generate', {
          qaId,
          expectedAnswerRevisionId: revisionId,
        })
        .finally(() => setSubmitting(false));
    };
    void once('generate', generate, () => {
      setAlert('floating.retry.stillSubmitting');
      void loadPending();
    });
  }

  function act(operationId: string, action: 'recover' | 'cancel'): void {
    void once(
      `${operationId}:${action}`,
      () => core().invoke(`knowledge-screenshot-retry:${action}`, operationId),
      () => setAlert('floating.recovery.stillChecking'),
    );
  }

  function recheck(): void {
    setAlert(undefined);
    void loadPending();
  }

  return { rows: [...rows.values()], isListed, canStart, alert, start, act, recheck };
}
