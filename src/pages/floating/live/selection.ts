import type { Live } from './live';
import { currentRound, type ExpansionCard, type LiveState } from './state';

/** Neither an open popup nor a held button keeps the last answer on screen under the next question. */
export function followSelection(live: Live): () => void {
  return live.store.subscribe((state, before) => {
    const { frozen } = state;
    if (!frozen || currentRound(state)?.roundNum === currentRound(before)?.roundNum) return;
    // Or the button, still held, would go on to select among the new words, and hold these still.
    if (frozen.pressed) window.getSelection()?.removeAllRanges();
    live.set({ selectionPopup: undefined, frozen: undefined });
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
