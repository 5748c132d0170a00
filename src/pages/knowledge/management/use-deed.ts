import { useEffect, useRef, useState } from 'react';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { knowledgeErrorMessage } from './texts';

interface Deed {
  readonly busy: boolean;
  readonly error: string;
  /** Does nothing while another one runs. What follows is left out once the view has gone. */
  run<Result>(
    work: () => Promise<Result>,
    onDone: (result: Result) => unknown,
    onFailed?: (failure: unknown) => void,
  ): Promise<void>;
  clearError(): void;
}

/** What a view does on the server by the user's hand, one thing at a time. */
export function useDeed(viewKey: string, initialError = ''): Deed {
  const scope = useAsyncViewScope(viewKey);
  // Two clicks can come before the render that disables the button.
  const inFlight = useRef(false);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState(initialError);
  return {
    busy,
    error,
    async run(work, onDone, onFailed) {
      if (inFlight.current) return;
      inFlight.current = true;
      const isWanted = scope.capture();
      setBusy(true);
      setError('');
      try {
        const result = await work();
        if (isWanted()) await onDone(result);
      } catch (failure) {
        if (!isWanted()) return;
        setError(knowledgeErrorMessage(failure));
        onFailed?.(failure);
      } finally {
        inFlight.current = false;
        setBusy(false);
      }
    },
    clearError: () => setError(''),
  };
}

/** A button that is disabled or removed loses the focus: this hands it to another when all is done. */
export function useFocusAfterWork(isBusy: boolean) {
  const ref = useRef<HTMLButtonElement>(null);
  const [isOwed, setOwed] = useState(false);
  useEffect(() => {
    if (isBusy || !isOwed) return;
    setOwed(false);
    ref.current?.focus();
  }, [isBusy, isOwed]);
  return { ref, request: () => setOwed(true) };
}
