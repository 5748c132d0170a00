import { useEffect, useEffectEvent, useState } from 'react';
import { create } from 'zustand';
import { ifInTime } from '#shared/time/clock';
import { core } from '../../frame/bridge';
import { useOnWindowFocus } from '../../frame/hooks/use-on-window-focus';
import { pageClock } from '../../frame/time/page-clock';

const CORE_ANSWER_LIMIT_MS = 3000;

/** "system": capture has failed for the permission. "any": that, or this page has asked for it. */
type Evidence = 'any' | 'system';

/** What this page has seen of the permission to record the screen, for all of its widgets. */
export const useScreenAccessFlags = create(() => ({
  screenAsked: false,
  captureErrorSeen: false,
  bannerShown: false,
  selfCheckOpen: false,
}));

export function noteScreenAsked(): void {
  useScreenAccessFlags.setState({ screenAsked: true });
}

/** The self-check has a card of its own for the restart, so the banner keeps out of its way. */
export function setSelfCheckOpen(selfCheckOpen: boolean): void {
  useScreenAccessFlags.setState({ selfCheckOpen });
}

/** macOS goes on refusing a running application, even after its switch has been turned on. */
export async function screenNeedsRelaunch(evidence: Evidence): Promise<boolean> {
  const { platform, invoke } = core();
  if (platform !== 'darwin') return false;
  if (!useScreenAccessFlags.getState().captureErrorSeen) {
    const audio = await ifInTime(pageClock, CORE_ANSWER_LIMIT_MS, invoke('audio:state'));
    if (audio?.lastCaptureError?.permission === 'screen') {
      useScreenAccessFlags.setState({ captureErrorSeen: true, screenAsked: true });
    }
  }
  const { captureErrorSeen, screenAsked } = useScreenAccessFlags.getState();
  if (!(evidence === 'system' ? captureErrorSeen : screenAsked)) return false;
  const check = await ifInTime(
    pageClock,
    CORE_ANSWER_LIMIT_MS,
    invoke('permission:check', 'screen'),
  );
  return check !== undefined && check.status !== 'granted';
}

export function useScreenRelaunchNeeded(evidence: Evidence, enabled = true): boolean {
  const [isNeeded, setNeeded] = useState(false);
  const look = (): void => {
    if (enabled) void screenNeedsRelaunch(evidence).then(setNeeded);
  };
  const lookNow = useEffectEvent(look);
  useEffect(() => {
    if (enabled) lookNow();
  }, [enabled]);
  useOnWindowFocus(look);
  return enabled && isNeeded;
}
