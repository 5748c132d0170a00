import { takeTurns } from '#shared/base/in-turn';

/**
 * Whoever only listens and speaks touches nothing for minutes, and the system would turn the screen off
 * and lock it. This keeps it on until the returned end is called. The browser may refuse, which changes
 * nothing else.
 */
export function keepScreenOn(): () => void {
  // So a lock that comes late is found by whatever follows, also by the end.
  const inTurn = takeTurns();
  let lock: WakeLockSentinel | undefined;
  const ask = (): void => {
    inTurn(async () => {
      if (lock?.released !== false) lock = await navigator.wakeLock.request('screen');
    }).catch(() => {});
  };
  ask();
  // A hidden page loses its lock, and doesn't get it back by itself.
  document.addEventListener('visibilitychange', ask);
  return () => {
    document.removeEventListener('visibilitychange', ask);
    void inTurn(async () => lock?.release());
  };
}
