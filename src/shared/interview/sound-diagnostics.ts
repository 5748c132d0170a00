/*
 * Condenses a series of output snapshots into a few coarse words for telemetry. Snapshots are
 * folded one by one, in the order they were taken, into an immutable accumulator that notes which
 * counters have moved. At the end the report combines these with the snapshot of the check and
 * with times in seconds, each put into a bucket.
 */
import type { LoopbackDiagSnapshot } from '#shared/audio/loopback-diagnostics';

const COUNTERS = ['switchCount', 'ownSoundCount', 'otherSoundCount', 'deviceInUseCount'] as const;

type Counter = (typeof COUNTERS)[number];

export interface DiagAccumulator {
  /** The latest snapshot whose counters mean something. */
  readonly prev?: LoopbackDiagSnapshot;
  /**
   * Counters only join this list: one that has grown once stays in it.
   */
  readonly grew: readonly Counter[];
  readonly last?: LoopbackDiagSnapshot;
}

export const newDiagAccumulator = (): DiagAccumulator => ({ grew: [] });

export function accumulateDiag(acc: DiagAccumulator, last: LoopbackDiagSnapshot): DiagAccumulator {
  // An unsupported snapshot becomes the latest one, but leaves the basis for comparison and the
  // growth found so far.
  if (!last.supported) return { ...acc, last };
  // The first supported snapshot is compared with itself, so it only sets the basis. After that, 5
  // to 2 counts as growth, while 3 to 0 doesn't.
  const { prev = last } = acc;
  // A counter that fell, but not to zero, was restarted and has counted again.
  const hasGrown = (counter: Counter) => last[counter] !== prev[counter] && last[counter] > 0;
  const grew = COUNTERS.filter((counter) => acc.grew.includes(counter) || hasGrown(counter));
  return { prev: last, grew, last };
}

/** Why a meeting may have been silent, in words too coarse to tell anything about a person. */
export function buildSoundDiagnostics(input: {
  acc: DiagAccumulator;
  checkSnap?: LoopbackDiagSnapshot | undefined;
  checkAtSec: number;
  firstSoundAtSec?: number | undefined;
  hintAtSec?: number | undefined;
  endAtSec: number;
}) {
  const { acc, checkSnap = acc.last, firstSoundAtSec, hintAtSec } = input;
  const grew = (...counters: Counter[]) => {
    // Without a single supported snapshot nothing was compared, and "no" would claim too much.
    if (!acc.prev) return 'unknown';
    return counters.some((counter) => acc.grew.includes(counter)) ? 'yes' : 'no';
  };
  return {
    activeoutputs: outputsBucket(checkSnap?.activeOutputs ?? 0),
    switched: grew('switchCount'),
    anydevicesound: grew('ownSoundCount', 'otherSoundCount'),
    otherdevicehadsound: grew('otherSoundCount'),
    exclusive: grew('deviceInUseCount'),
    checkat: checkAtBucket(input.checkAtSec),
    firstsoundat: firstSoundAtSec === undefined ? 'never' : waitBucket(firstSoundAtSec),
    volume: volumeBucket(checkSnap),
    ...afterHint(hintAtSec, firstSoundAtSec, input.endAtSec),
  } as const;
}

function afterHint(
  hintAtSec: number | undefined,
  soundAtSec: number | undefined,
  endAtSec: number,
) {
  if (hintAtSec === undefined)
    return { hinttoend: 'no-hint', hintrecovered: 'no-hint', recoverytime: 'none' } as const;
  const hinttoend = hintToEndBucket(endAtSec - hintAtSec);
  // A sound from before the hint is no recovery: with the hint at 90 s, one at 20 s gives "no",
  // one at 105 s gives "yes" after 15 s.
  if (soundAtSec === undefined || soundAtSec < hintAtSec)
    return { hinttoend, hintrecovered: 'no', recoverytime: 'none' } as const;
  const recoverytime = waitBucket(soundAtSec - hintAtSec);
  return { hinttoend, hintrecovered: 'yes', recoverytime } as const;
}

function outputsBucket(count: number) {
  // Zero also stands for a missing snapshot here.
  if (count < 1) return 'unknown';
  if (count === 1) return 'one';
  return count === 2 ? 'two' : 'three-plus';
}

function checkAtBucket(seconds: number) {
  if (seconds < 10) return 'under-ten-sec';
  return seconds < 30 ? 'ten-to-thirty-sec' : 'over-thirty-sec';
}

function waitBucket(seconds: number) {
  if (seconds < 10) return 'under-ten-sec';
  if (seconds < 30) return 'ten-to-thirty-sec';
  return seconds < 60 ? 'thirty-to-sixty-sec' : 'over-sixty-sec';
}

function hintToEndBucket(seconds: number) {
  if (seconds < 60) return 'under-one-min';
  if (seconds < 180) return 'one-to-three-min';
  return seconds < 600 ? 'three-to-ten-min' : 'over-ten-min';
}

function volumeBucket(snapshot: LoopbackDiagSnapshot | undefined) {
  if (!snapshot?.supported) return 'unknown';
  // Muting comes before the level, so muted outputs at 0.8 are "muted" and not "over-sixty".
  if (snapshot.muted) return 'muted';
  if (snapshot.volume === null) return 'unknown';
  if (snapshot.volume < 0.2) return 'under-twenty';
  // Both 0.2 and 0.6 belong to the middle bucket.
  return snapshot.volume <= 0.6 ? 'twenty-to-sixty' : 'over-sixty';
}
