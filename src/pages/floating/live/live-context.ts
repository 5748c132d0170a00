import { createContext, useContext, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import type { Live } from './live';
import type { LiveState } from './state';

export const LiveContext = createContext<Live | undefined>(undefined);

export function useLive(): Live {
  const live = useContext(LiveContext);
  if (!live) throw new Error('Only the floating page holds a live interview');
  return live;
}

/** Picks a part of the interview's state. The component is drawn again only when that changes. */
export function useLiveState<Picked>(pick: (state: LiveState) => Picked): Picked {
  return useStore(useLive().store, pick);
}

/**
 * The rounds. An answer may grow faster than a slow page draws, and `useLiveState` would draw each word by
 * itself. Here React chooses when to draw, so what has come meanwhile is drawn together.
 */
export function useRounds(): Pick<LiveState, 'rounds' | 'displayNumbers' | 'pinnedRound'> {
  const { store } = useLive();
  const [, draw] = useState(store.getState().rounds);
  // Another round, a skip and a jump in the list are drawn at once.
  useLiveState(({ displayNumbers }) => displayNumbers);
  useLiveState(({ pinnedRound }) => pinnedRound);
  useEffect(() => {
    const follow = ({ rounds }: LiveState) => draw(rounds);
    // Words may have come since the drawing, when nobody listened yet.
    follow(store.getState());
    return store.subscribe(follow);
  }, [store]);
  return store.getState();
}
