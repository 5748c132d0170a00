import { Signal } from '#shared/base/signal';
import type { TakeoverInfo } from '#shared/interview/takeover';

const takenOver = new Signal<TakeoverInfo>('[Interview] takeover handler failed:');

export function onInterviewTakenOver(handler: (info: TakeoverInfo) => void): () => void {
  return takenOver.on(handler);
}

/** The server refused this device because another one goes on with the interview. */
export function signalInterviewTakenOver(info: TakeoverInfo): void {
  takenOver.raise(info);
}
