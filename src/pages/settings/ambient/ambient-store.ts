import { create } from 'zustand';
import {
  type AmbientPrefs,
  DEFAULT_AMBIENT_PREFS,
  loadAmbientPrefs,
  normalizeAmbientPrefs,
  saveAmbientPrefs,
} from '#shared/ambient/policy';

/** Whether the signed-in person wants the background sound, and how loud. */
interface AmbientSoundStore extends AmbientPrefs {
  userId: string | null;
  bind(userId: string | null): void;
  setEnabled(enabled: boolean): void;
  setVolume(volume: number): void;
}

export const useAmbientSoundStore = create<AmbientSoundStore>()((set, get) => {
  function change(changed: Partial<AmbientPrefs>): void {
    const prefs = normalizeAmbientPrefs({ ...get(), ...changed });
    saveAmbientPrefs(localStorage, get().userId ?? '', prefs);
    set(prefs);
  }
  return {
    ...DEFAULT_AMBIENT_PREFS,
    userId: null,
    bind(userId) {
      if (userId !== get().userId) set({ userId, ...loadAmbientPrefs(localStorage, userId ?? '') });
    },
    setEnabled: (enabled) => change({ enabled }),
    setVolume: (volume) => change({ volume }),
  };
});
