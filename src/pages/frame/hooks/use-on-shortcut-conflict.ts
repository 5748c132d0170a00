import { useEffect, useEffectEvent } from 'react';
import type { ShortcutConflict } from '#shared/prefs/shortcut-conflict';
import { core, tryCore } from '../bridge';

/** Hears which shortcuts other programs hold: those that they hold now, and then each change. */
export function useOnShortcutConflict(
  listener: (conflict: ShortcutConflict | undefined) => void,
): void {
  const hear = useEffectEvent(listener);
  useEffect(() => {
    let wantsAnswer = true;
    void tryCore('screenshot:shortcut-conflict').then((conflict) => {
      if (wantsAnswer) hear(conflict);
    });
    const endFollowing = core().on('shortcut:conflict', (conflict) => {
      wantsAnswer = false;
      hear(conflict);
    });
    return () => {
      wantsAnswer = false;
      endFollowing();
    };
  }, []);
}
