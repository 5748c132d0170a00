/*
 * Supplies the two deeds of the microphone step and reports the permission statuses met on it.
 * Asking is followed at once by a refresh, while opening the settings records a start time that
 * sets off polling. The current status isn't held here: refresh has the caller read it again, and
 * it returns as an argument.
 */
import { useEffect, useRef, useState } from 'react';
import type { PermissionStatus } from '#shared/permissions/permission';
import { every } from '#shared/time/clock';
import { productEvents } from '../../frame/api/product-events/product-events';
import { tryCore } from '../../frame/bridge';
import { pageClock } from '../../frame/time/page-clock';
import { readPermissionStatus } from './use-onboarding-facts';

const ONBOARDING_MIC_POLL_MS = 1500;
const ONBOARDING_MIC_POLL_MAX_MS = 60_000;

/** Asks for the microphone, and notices when it is granted in the system's settings, which tell nobody. */
export function useMicrophoneStep(
  isShown: boolean,
  status: PermissionStatus,
  refresh: () => unknown,
) {
  const [awaitedSinceMs, setAwaitedSinceMs] = useState<number>();
  useEffect(() => {
    if (!isShown || awaitedSinceMs === undefined) return;
    // The returned function stops the polling when the step is left or the wait is over.
    return every(pageClock, ONBOARDING_MIC_POLL_MS, async () => {
      const isGranted = (await readPermissionStatus('microphone')) === 'granted';
      // At 1500 ms a reading, 60 000 ms allow about 40 of them. A grant found by the last reading
      // still counts.
      const isOverdue = pageClock.now() - awaitedSinceMs > ONBOARDING_MIC_POLL_MAX_MS;
      if (isGranted) refresh();
      if (isGranted || isOverdue) setAwaitedSinceMs(undefined);
    });
  }, [isShown, awaitedSinceMs, refresh]);

  const reported = useRef(new Set<PermissionStatus>());
  useEffect(() => {
    // A status is reported once while the page is mounted: granted, denied and granted again make
    // two events.
    if (!isShown || status === 'unknown' || reported.current.has(status)) return;
    reported.current.add(status);
    productEvents.track('onboarding.permission', { kind: 'microphone', result: status });
  }, [isShown, status]);

  return {
    async requestMic(): Promise<void> {
      await tryCore('permission:ask-microphone');
      refresh();
    },
    async openMicSettings(): Promise<void> {
      await tryCore('permission:open-settings', 'microphone');
      // Opening the settings again moves the start time, which gives the polling a full new
      // minute.
      setAwaitedSinceMs(pageClock.now());
    },
  };
}
