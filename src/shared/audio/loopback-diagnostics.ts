/*
 * Checks a snapshot of unknown origin against a schema and gives either a typed copy or null.
 */
import * as v from 'valibot';
import { clamp } from '#shared/base/clamp';

const count = v.pipe(v.number(), v.integer(), v.minValue(0));
const share = v.pipe(
  v.number(),
  v.finite(),
  v.transform((volume) => clamp(volume, 0, 1)),
);

/**
 * A bad counter or `supported` rejects the whole snapshot, whereas a bad `activeOutputs`, `volume`
 * or `muted` only becomes null. A finite volume out of range is clamped instead: 1.2 becomes 1.
 */
const snapshot = v.object({
  supported: v.boolean(),
  activeOutputs: v.fallback(v.nullable(count), null),
  switchCount: count,
  ownSoundCount: count,
  otherSoundCount: count,
  deviceInUseCount: count,
  volume: v.fallback(v.nullable(share), null),
  muted: v.fallback(v.nullable(v.boolean()), null),
});

/** What the capture module knows of the system output. The counters only ever grow. */
export type LoopbackDiagSnapshot = v.InferOutput<typeof snapshot>;

export function sanitizeLoopbackDiag(raw: unknown): LoopbackDiagSnapshot | null {
  const read = v.safeParse(snapshot, raw);
  return read.success ? read.output : null;
}
