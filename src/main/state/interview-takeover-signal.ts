import type { DeviceClass } from '#shared/interview/live-state';
import { Signal } from './signal';

export interface TakeoverInfo {
  /** What kind of device took the interview over, where the server says it. */
  byDeviceClass?: DeviceClass;
}

const takenOver = new Signal<TakeoverInfo>('[Interview] takeover handler failed:');

export function onInterviewTakenOver(handler: (info: TakeoverInfo) => void): () => void {
  return takenOver.on(handler);
}

/** The server refused this device because another one goes on with the interview. */
export function signalInterviewTakenOver(info: TakeoverInfo): void {
  takenOver.raise(info);
}
