/*
 * Feeds series of progress reports through the estimator, each result becoming the next call's
 * previous state, and checks the final remaining time.
 */
import { expect, test } from 'vitest';
import { type DownloadEstimate, nextDownloadEstimate } from '#shared/updates/download-estimate';

const MB = 1_048_576;

/** A download of 100 MB as its reports come in: at which second, how many megabytes there are. */
function follow(...reports: [atSecond: number, megabytes: number][]) {
  return reports.reduce<DownloadEstimate | null>(
    (previous, [second, megabytes]) =>
      nextDownloadEstimate(
        previous,
        { transferred: megabytes * MB, total: 100 * MB, bytesPerSecond: 2 * MB },
        second * 1000,
      ),
    null,
  )?.etaSeconds;
}

test('a remaining time is named only when it can be trusted', () => {
  // Steady leaves 94 MB at 2 MB/s, so 47 seconds. The jump's 34 MB/s exceeds 2.5 times the
  // smoothed 11 or so. A second report at the same moment changes nothing, so 46 stands.
  expect({
    atFirst: follow([0, 0], [1, 2], [2, 4]),
    steady: follow([0, 0], [1, 2], [2, 4], [3, 6]),
    afterAJump: follow([0, 0], [1, 2], [2, 4], [3, 40]),
    startedOver: follow([0, 0], [1, 2], [4, 8], [5, 1]),
    sameMoment: follow([0, 0], [4, 8], [4, 12]),
  }).toEqual({ atFirst: null, steady: 47, afterAJump: null, startedOver: null, sameMoment: 46 });
});
