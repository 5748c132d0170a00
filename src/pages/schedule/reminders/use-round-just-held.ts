import { useEffect, useRef, useState } from 'react';
import { consumeScheduleLiveMarker } from '#shared/launch/schedule-live-marker';
import { Timer } from '#shared/time/timer';
import { core } from '../../frame/bridge';
import { useOnWindowFocus } from '../../frame/hooks/use-on-window-focus';
import { pageClock } from '../../frame/time/page-clock';
import { isWindowHidden } from '../../frame/window-visibility';

/** The window first comes back, and turns to the interview's record. */
const SETTLE_MS = 1500;

/** The round whose interview has ended, from when somebody looks at this window until they are done with it. */
export function useRoundJustHeld(ownerId: string): [id: string | null, done: () => void] {
  const [id, setId] = useState<string | null>(null);
  const waiting = useRef<string | null>(null);

  useOnWindowFocus(() => {
    if (waiting.current) setId(waiting.current);
    waiting.current = null;
  });

  useEffect(() => {
    const timer = new Timer(pageClock);
    let hasRun = false;
    const endListening = core().on('interview:active', ({ active }) => {
      const hasEnded = hasRun && !active;
      hasRun = active;
      const held = hasEnded && consumeScheduleLiveMarker(localStorage, ownerId, pageClock.now());
      if (!held) return;
      timer.set(SETTLE_MS, () => {
        if (!isWindowHidden() && document.hasFocus()) setId(held);
        else waiting.current = held;
      });
    });
    return () => {
      endListening();
      timer.clear();
    };
  }, [ownerId]);

  return [id, () => setId(null)];
}
