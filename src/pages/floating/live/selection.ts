import type { Live } from './live';
import { currentRound, type ExpansionCard, type LiveState } from './state';

/** A popup that was left open must not hold the last answer on screen under the next question. */
export function followSelection(live: Live): () => void {
  return live.store.subscribe((state, before) => {
    if (state.selectionPopup && currentRound(state)?.roundNum !== currentRound(before)?.roundNum)
      closeSelectionPopup(live);
  });
}

/** The text stands still from the press of the button until its popup is gone. */
export function pressText(live: Live, card?: ExpansionCard): void {
  const state = live.get();
  live.set({ frozen: { round: currentRound(state), card, ...state.frozen, pressed: true } });
}

export function releaseText(live: Live): void {
  const { frozen, selectionPopup } = live.get();
  if (frozen?.pressed) live.set({ frozen: selectionPopup && { ...frozen, pressed: false } });
}

export function openSelectionPopup(live: Live, selectionPopup: LiveState['selectionPopup']): void {
  const state = live.get();
  const frozen = state.frozen ?? { round: currentRound(state), pressed: false };
  live.set({ selectionPopup, frozen });
}

export function closeSelectionPopup(live: Live): void {
  const { frozen } = live.get();
  live.set({ selectionPopup: undefined, frozen: frozen?.pressed ? frozen : undefined });
}
