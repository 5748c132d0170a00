import { useEffect, useRef, useState } from 'react';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { onServerBack } from '../../frame/root/server-reach';
import { knowledgeErrorMessage } from './texts';

interface ReadingState<Value> {
  readonly value: Value | undefined;
  readonly loading: boolean;
  readonly error: string;
}

export interface Reading<Value> extends ReadingState<Value> {
  /**
   * What is shown stays until the reply is there, and when it fails. Only the newest read lands. One
   * that failed is repeated by itself when the server answers again.
   */
  read(request: () => Promise<Value>, join?: (reply: Value, shown: Value) => Value): Promise<void>;
  /** Drops the read under way, and shows this or nothing. */
  show(value?: Value): void;
}

/**
 * One thing that a knowledge view has read. What could be read is neither cached nor read again by
 * itself: a change names the revision that the person saw, so that must not move under their hands.
 */
export function useReading<Value>(viewKey: string, initial?: Value): Reading<Value> {
  const scope = useAsyncViewScope(viewKey);
  const [state, setState] = useState<ReadingState<Value>>({
    value: initial,
    loading: false,
    error: '',
  });
  const readMissing = useRef<() => unknown>(undefined);
  useEffect(() => onServerBack(() => readMissing.current?.()), []);

  /** By itself it leaves on the page that the read has failed, until there is something better. */
  const ask: Reading<Value>['read'] = async (request, join) => {
    const isWanted = scope.begin('read');
    readMissing.current = undefined;
    try {
      const reply = await request();
      if (!isWanted()) return;
      setState(({ value }) => ({
        value: join && value ? join(reply, value) : reply,
        loading: false,
        error: '',
      }));
    } catch (failure) {
      if (!isWanted()) return;
      readMissing.current = () => ask(request, join);
      const error = knowledgeErrorMessage(failure);
      setState(({ value }) => ({ value, loading: false, error }));
    }
  };
  return {
    ...state,
    read(request, join) {
      setState(({ value }) => ({ value, loading: true, error: '' }));
      return ask(request, join);
    },
    show(value) {
      scope.begin('read');
      readMissing.current = undefined;
      setState({ value, loading: false, error: '' });
    },
  };
}

/** The rows shown, and behind them those of the next page that aren't among them. */
export function withNextPage<Row extends { id: string }>(
  shown: readonly Row[],
  next: readonly Row[],
): Row[] {
  const known = new Set(shown.map(({ id }) => id));
  return [...shown, ...next.filter(({ id }) => !known.has(id))];
}
