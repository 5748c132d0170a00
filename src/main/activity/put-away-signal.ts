import { Signal } from '#shared/base/signal';

const putAway = new Signal<void>('[main-window] close listener threw:');

/** The person has closed the main window, which only hides: what its page began has to end. */
export function onMainWindowPutAway(listener: () => void): () => void {
  return putAway.on(listener);
}

export function signalMainWindowPutAway(): void {
  putAway.raise();
}
