import { useLayoutEffect, useReducer } from 'react';
import { clamp } from '#shared/base/clamp';
import type { SelectionRect } from '#shared/screenshot/events';
import { tryCore } from '../frame/bridge';
import { afterMouse, type MouseMove, NO_SELECTION, type Selection } from './selection';

// The core closes the window after either.
export const confirmSelection = (rect: SelectionRect): void =>
  void tryCore('screenshot:region-selected', rect);
export const cancelSelection = (): void => void tryCore('screenshot:cancel-selection');

/** Follows mouse and keys on the whole window, where a drag is also heard beyond the display's edge. */
export function useSelection(): Selection {
  const [selection, dispatch] = useReducer(afterMouse, NO_SELECTION);
  const drawn = selection.kind === 'confirming' ? selection.rect : undefined;

  useLayoutEffect(() => {
    const listening = new AbortController();
    for (const kind of ['down', 'move', 'up'] satisfies MouseMove['kind'][]) {
      const follow = ({ clientX, clientY }: MouseEvent): void =>
        dispatch({ kind, at: { x: within(clientX, innerWidth), y: within(clientY, innerHeight) } });
      addEventListener(`mouse${kind}`, follow, { signal: listening.signal });
    }
    return () => listening.abort();
  }, []);

  useLayoutEffect(() => {
    function onKey({ key, target }: KeyboardEvent): void {
      if (key === 'Escape') cancelSelection();
      // On a button, Enter does what the button says.
      if (key === 'Enter' && drawn && !(target instanceof HTMLButtonElement)) {
        confirmSelection(drawn);
      }
    }
    addEventListener('keydown', onKey);
    return () => removeEventListener('keydown', onKey);
  }, [drawn]);

  return selection;
}

const within = (place: number, length: number): number => clamp(place, 0, length);
