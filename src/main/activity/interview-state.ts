import { Signal } from '#shared/base/signal';
import { tellAll } from '../bridge/tell';

/** Whether a live interview runs: the one fact about it that the whole core may ask for. */
let active = false;
const changed = new Signal<boolean>('[interview-state] listener threw:');

export function isInterviewActive(): boolean {
  return active;
}

/** Only the interview's owner says it: on from the claim of a start until its end. */
export function setInterviewActive(next: boolean): void {
  if (next === active) return;
  active = next;
  changed.raise(next);
  tellAll('interview:active', { active: next });
}

export function onInterviewStateChange(listener: (active: boolean) => void): () => void {
  return changed.on(listener);
}
