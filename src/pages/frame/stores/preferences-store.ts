import { create } from 'zustand';
import { isRecord } from '#shared/base/is-record';
import {
  defaultPrefsFor,
  mergePrefsPatch,
  type Prefs,
  type PrefsPatch,
  type PrefsWarnings,
} from '#shared/prefs/prefs';
import { core, tryCore } from '../bridge';
import {
  type Preferences,
  readStoredPreferences,
  writeStoredPreferences,
} from './stored-preferences';

type ResettableSection = 'shortcuts' | 'appearance' | 'interview' | 'screenshot' | 'app';

/** A page's copy of the preferences. The core owns them, and its copy always wins. */
export interface PreferencesStore extends Preferences {
  /** Shows a change at once and has the core make it; says which shortcuts others hold already. */
  update(patch: PrefsPatch): Promise<PrefsWarnings>;
  /** Takes over a change that the core has made. */
  applyRemote(patch: PrefsPatch): void;
  resetSection(section: ResettableSection): void;
  /** Takes over all that the core has. */
  hydrateFromMain(): Promise<void>;
}

/** A page that changes a preference because the core changed one must not send it back. */
let applyingRemotePrefs = false;

export const usePreferencesStore = create<PreferencesStore>()((set, get) => ({
  ...mirrored(defaultPrefsFor('')),

  async update(patch) {
    const remote = applyingRemotePrefs;
    set((preferences) => mergePrefsPatch(preferences, patch, core().platform));
    const result = remote ? undefined : await tryCore('prefs:update', patch);
    return result?.ok ? result.warnings : { failedShortcuts: [] };
  },

  applyRemote: (patch) =>
    asRemote(() => set((preferences) => mergePrefsPatch(preferences, patch, core().platform))),

  resetSection(section) {
    void get().update({ [section]: defaultPrefsFor(core().platform)[section] });
  },

  async hydrateFromMain() {
    const prefs = await tryCore('prefs:read');
    if (prefs?.version) asRemote(() => set(mirrored(prefs)));
  },
}));

/** Brings the copy up, from the last visit's first, and keeps it in step with the core. */
export function startPreferences(): () => void {
  const { platform } = core();
  const { applyRemote, hydrateFromMain } = usePreferencesStore.getState();
  const defaults = mirrored(defaultPrefsFor(platform));
  usePreferencesStore.setState(readStoredPreferences(localStorage, defaults));

  const endSaving = usePreferencesStore.subscribe((preferences) => {
    writeStoredPreferences(localStorage, preferences);
  });
  const endFollowing = core().on('prefs:patch', (patch) => {
    if (isRecord(patch)) applyRemote(patch);
  });
  void hydrateFromMain();
  return () => {
    endFollowing();
    endSaving();
  };
}

function asRemote(change: () => void): void {
  applyingRemotePrefs = true;
  try {
    change();
  } finally {
    applyingRemotePrefs = false;
  }
}

function mirrored({ shortcutDefaults: _, ...preferences }: Prefs): Preferences {
  return preferences;
}
