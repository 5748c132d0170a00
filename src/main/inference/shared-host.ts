import { messageOf } from '#shared/text/error-message';
import type { TimerHandle } from '#shared/time/clock';
import { backgroundClock, systemClock } from '../time/system-clock';
import { InferenceHost, type VadListener } from './host';
import { modelsDirOfThisBuild, spawnInferenceWorker } from './worker-process';

/** The first window is drawn by then, and nobody has begun an interview yet. */
const STT_WARMUP_DELAY_MS = 3000;

let host: InferenceHost | undefined;
let listener: VadListener | null = null;
let warmUpTimer: TimerHandle | undefined;

/** Making it starts no worker: its first warm-up does. */
export function getSharedInferenceHost(): InferenceHost {
  host ??= new InferenceHost({
    modelsDir: modelsDirOfThisBuild(),
    clock: systemClock,
    spawn: spawnInferenceWorker,
    log: (level, text) => console[level](`[SttInfer] ${text}`),
    onVad: (...batch) => listener?.(...batch),
  });
  return host;
}

/**
 * For whoever begins to listen. A host that has given up is replaced: what kept it from loading its
 * models, such as a virus scanner that held a file, may be over.
 */
export async function warmUpSharedInferenceHost(): Promise<void> {
  if (host?.hasEnded) host = undefined;
  await getSharedInferenceHost().warmUp();
}

export function setSharedVadListener(next: VadListener | null): void {
  listener = next;
}

export function scheduleSttWarmUp(): void {
  warmUpTimer ??= backgroundClock.setTimeout(async () => {
    warmUpTimer = undefined;
    try {
      await warmUpSharedInferenceHost();
    } catch (error) {
      // Without a host the application is quitting.
      if (host) console.warn('[SttInfer] warm-up failed:', messageOf(error));
    }
  }, STT_WARMUP_DELAY_MS);
}

export function disposeSharedInferenceHost(): void {
  if (warmUpTimer) backgroundClock.clearTimeout(warmUpTimer);
  host?.dispose();
  warmUpTimer = undefined;
  host = undefined;
  listener = null;
}
