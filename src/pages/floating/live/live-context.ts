import { createContext, useContext } from 'react';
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
