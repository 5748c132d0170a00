import { Signal } from '#shared/signal';

/** Whether a practice session holds the core. No live interview starts meanwhile. */
let active = false;
const changed = new Signal<boolean>('[practice-state] listener threw:');

export function isPracticeActive(): boolean {
  return active;
}

export function setPracticeActive(next: boolean): void {
  if (next === active) return;
  active = next;
  changed.raise(next);
}

export function onPracticeStateChange(listener: (active: boolean) => void): () => void {
  return changed.on(listener);
}
