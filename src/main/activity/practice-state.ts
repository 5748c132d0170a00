import { Signal } from '#shared/base/signal';

/** Whether a practice session runs. Until it ends, no live interview can start. */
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
