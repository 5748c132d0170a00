import { useEffect, useRef } from 'react';
import { useLocation } from 'react-router-dom';
import { AmbientConductor } from '#shared/ambient/conductor';
import { ambientLeases } from '#shared/ambient/leases';
import { isAmbientHostRoute } from '#shared/ambient/policy';
import { core } from '../../frame/bridge';
import { useLatest } from '../../frame/hooks/use-latest';
import { useAuthStore } from '../../frame/session/auth-store';
import { pageClock } from '../../frame/time/page-clock';
import { isWindowHidden } from '../../frame/window-visibility';
import { AmbientSoundEngine } from './ambient-engine';
import { useAmbientSoundStore } from './ambient-store';

/** Keeps the background sound in step with all that decides about it, while the layout stands. */
export function AmbientSoundController() {
  const isAllowedHere = isAmbientHostRoute(useLocation().pathname);
  const hostAllowed = useLatest(isAllowedHere);
  const running = useRef<AmbientConductor>(undefined);

  useEffect(() => {
    const conductor = new AmbientConductor({
      clock: pageClock,
      createEngine: () => new AmbientSoundEngine(pageClock),
      circumstances: () => ({
        enabled: useAmbientSoundStore.getState().enabled,
        volume: useAmbientSoundStore.getState().volume,
        loggedIn: useAuthStore.getState().isLoggedIn,
        localLeases: ambientLeases.count(),
        windowVisible: !isWindowHidden(),
        hostAllowed: hostAllowed(),
      }),
    });
    running.current = conductor;
    const ends = [followPage(conductor), followCapture(conductor)];
    return () => {
      for (const end of ends) end();
      conductor.stop();
    };
  }, [hostAllowed]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the conductor reads it by itself
  useEffect(() => running.current?.evaluate(), [isAllowedHere]);
  return null;
}

function followPage(conductor: AmbientConductor): () => void {
  const evaluate = (): void => conductor.evaluate();
  const bindUser = (): void => {
    useAmbientSoundStore.getState().bind(useAuthStore.getState().user?.id ?? null);
    evaluate();
  };
  bindUser();
  const ends = [
    useAuthStore.subscribe(bindUser),
    useAmbientSoundStore.subscribe(evaluate),
    ambientLeases.subscribe(evaluate),
  ];
  document.addEventListener('visibilitychange', evaluate);
  return () => {
    for (const end of ends) end();
    document.removeEventListener('visibilitychange', evaluate);
  };
}

function followCapture(conductor: AmbientConductor): () => void {
  let wantsAnswer = true;
  const endFollowing = core().on('ambient:state', ({ active, seq }) => {
    wantsAnswer = false;
    conductor.captureChanged(active);
    // The core waits for this before it opens a device.
    core().send('ambient:muted', seq);
  });
  core()
    .invoke('ambient:capture-state')
    .then(({ active }) => wantsAnswer && conductor.captureFound(active))
    .catch(() => wantsAnswer && conductor.captureChanged(false));
  return () => {
    wantsAnswer = false;
    endFollowing();
  };
}
