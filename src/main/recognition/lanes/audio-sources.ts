/*
 * Looks up a result's word onsets and its time span in the ledger of captured audio, and returns a
 * copy that carries whichever lookup found something.
 */
import { isCount } from '#shared/audio/audio-origin';
import type { AudioSourceLedger } from '#shared/audio/audio-source-ledger';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import type { LaneResult } from '#shared/recognition/lane-event';
import { onsetRange, onsetsOf } from '../word-starts';

/** Ties a result to the captured audio that it came from, as far as the ledger can tell. */
export function withAudioSource<Result extends LaneResult>(
  result: Result,
  ledger: AudioSourceLedger,
): Result {
  const { beginMs, endMs, sourceTime } = result;
  const onsets = onsetsOf(result);
  const range = onsets.every(isCount) ? onsetRange(onsets) : undefined;
  const wordOnsetSource = range ? ledger.lookup(...range) : [];

  // Estimated times or a missing end give no span worth looking up; the word onsets are judged
  // apart and may still find their source.
  const hasTimes = sourceTime !== 'estimated' && endMs !== undefined && ledger.hasCapturedSource;
  const audioSource = hasTimes
    ? ledger.lookup(Math.round(beginMs * SAMPLES_PER_MS), Math.round(endMs * SAMPLES_PER_MS))
    : [];
  return {
    ...result,
    ...(wordOnsetSource.length > 0 && { wordOnsetSource }),
    ...(audioSource.length > 0 && { audioSource }),
  };
}
