import type { DeviceKind } from './capture';

/** What the meters of the device picker show, and whether they have been dead for too long. */

const DISPLAY_PERIOD_MS = 50;
/** Speech falls to nothing between syllables: the meter shows the loudest of the last few levels. */
const METER_HISTORY = 3;
const METER_FULL_RMS = 0.2;
/** A live microphone in a silent room is louder than this. */
const QUIET_RMS = 0.0001;
const QUIET_LIMIT_MS = 10_000;

interface Meter {
  /** The newest comes last. */
  readonly recent: readonly number[];
  readonly shownAtMs: number;
}

export interface LevelDisplay extends Readonly<Record<DeviceKind, Meter>> {
  readonly quietSinceMs: number | null;
  /** Neither side has carried anything for so long that a permission is probably missing. */
  readonly hearsNothing: boolean;
}

export function startLevelDisplay(nowMs: number): LevelDisplay {
  const meter = { recent: [], shownAtMs: Number.NEGATIVE_INFINITY };
  return { input: meter, output: meter, quietSinceMs: nowMs, hearsNothing: false };
}

export function withLevel(
  display: LevelDisplay,
  kind: DeviceKind,
  rms: number,
  nowMs: number,
): LevelDisplay {
  if (nowMs - display[kind].shownAtMs < DISPLAY_PERIOD_MS) return display;
  const recent = [...display[kind].recent, rms].slice(-METER_HISTORY);
  const next = { ...display, [kind]: { recent, shownAtMs: nowMs } };
  if (shownLevel(next.input) > QUIET_RMS || shownLevel(next.output) > QUIET_RMS) {
    return withoutQuiet(next);
  }
  const quietSinceMs = display.quietSinceMs ?? nowMs;
  return { ...next, quietSinceMs, hearsNothing: nowMs - quietSinceMs > QUIET_LIMIT_MS };
}

export function withoutQuiet(display: LevelDisplay): LevelDisplay {
  return { ...display, quietSinceMs: null, hearsNothing: false };
}

export function shownLevel({ recent }: Meter): number {
  return recent.at(-1) ?? 0;
}

/** 1 fills the meter. */
export function meterFraction({ recent }: Meter): number {
  return Math.max(0, ...recent) / METER_FULL_RMS;
}
