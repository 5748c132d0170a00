import type { UpdateProgress } from '#shared/updates/update-state';

/** Until then a download's speed says little about its rest. */
const ESTIMATE_WARMUP_MS = 3000;

/** How long a change of speed takes to show for the most part. */
const SMOOTHING_WINDOW_MS = 3000;

/** So far off the smoothed speed, the present one makes any remaining time a guess. */
const VOLATILE_RATIO = 2.5;

/** Bytes per second; a slower download would name hours that nobody believes. */
const MIN_SPEED = 1024;

/** Carried from one progress report to the next. */
export interface DownloadEstimate {
  /** Smoothed, in bytes per second. */
  speed: number;
  /** Nothing while there is no estimate to trust. */
  etaSeconds: number | null;
  startedAt: number;
  lastAt: number;
  lastTransferred: number;
}

export function nextDownloadEstimate(
  previous: DownloadEstimate | null,
  progress: Pick<UpdateProgress, 'transferred' | 'total' | 'bytesPerSecond'>,
  nowMs: number,
): DownloadEstimate {
  const transferred = Math.max(0, progress.transferred);
  if (!previous || transferred < previous.lastTransferred) {
    return {
      speed: Math.max(0, progress.bytesPerSecond),
      etaSeconds: null,
      startedAt: nowMs,
      lastAt: nowMs,
      lastTransferred: transferred,
    };
  }
  const sinceMs = nowMs - previous.lastAt;
  if (sinceMs <= 0) return previous;

  const instant = ((transferred - previous.lastTransferred) * 1000) / sinceMs;
  const weight = 1 - Math.exp(-sinceMs / SMOOTHING_WINDOW_MS);
  const speed = previous.speed > 0 ? previous.speed + weight * (instant - previous.speed) : instant;

  const warm = nowMs - previous.startedAt >= ESTIMATE_WARMUP_MS;
  const steady = instant <= VOLATILE_RATIO * speed && VOLATILE_RATIO * instant >= speed;
  const known = warm && steady && speed >= MIN_SPEED && progress.total > 0;
  return {
    speed,
    etaSeconds: known ? Math.max(0, progress.total - transferred) / speed : null,
    startedAt: previous.startedAt,
    lastAt: nowMs,
    lastTransferred: transferred,
  };
}
