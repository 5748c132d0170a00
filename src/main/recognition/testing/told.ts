/*
 * Turns what a session reports into short strings in one ordered list, so that a test can compare
 * a whole run at once; raw results and usage are kept beside it.
 */
import type { LaneResult, SessionState } from '#shared/recognition/lane-event';
import { joinSamples } from '../audio-queue';
import type { SessionEvents } from '../providers/session';
import { stretchesOf } from './played-sockets';

export function describeResult(result: LaneResult): string {
  if (result.type === 'partial') return `${result.text}…`;
  return `«${result.text}»${result.recovered ? ' recovered' : ''}`;
}

/** Listens to a session, and writes down what it tells. */
export function listenToSession() {
  const told: string[] = [];
  const results: LaneResult[] = [];
  const usage: number[] = [];
  const onResult = (result: LaneResult) => {
    results.push(result);
    told.push(describeResult(result));
  };
  const events: SessionEvents = {
    // The values are joined in the order in which the state object got its keys, so expected
    // strings depend on that order.
    onState: (state: SessionState) => told.push(Object.values(state).join(' ')),
    onPartial: onResult,
    onSentence: onResult,
    onUsage: (seconds) => usage.push(seconds),
    onLost: (audio) => told.push(`lost ${stretchesOf(joinSamples(audio))}`),
  };
  return { told, results, usage, events };
}
