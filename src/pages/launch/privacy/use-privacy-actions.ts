import { useNavigate } from 'react-router-dom';
import type { PrefsPatch } from '#shared/prefs/prefs';
import type { PrivacyItem, PrivacyKey } from '#shared/privacy/privacy-status';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { authorizeMicrophone, authorizeScreen } from './permission-requests';

const SWITCHES: Partial<Record<PrivacyKey, (on: boolean) => PrefsPatch>> = {
  contentProtection: (contentProtection) => ({ app: { contentProtection } }),
  autoLaunch: (autoLaunch) => ({ app: { autoLaunch } }),
  autoCapture: (autoCaptureEnabled) => ({ screenshot: { autoCaptureEnabled } }),
};

/** What the controls of a privacy row do. */
export interface PrivacyHandlers {
  onSwitch(key: PrivacyKey, on: boolean): void;
  onPin(which: 'floating' | 'main', on: boolean): void;
  onButton(item: PrivacyItem): void;
}

/** The switches and pins, which every window can work. */
export function privacyToggles(onChanged: () => void): Omit<PrivacyHandlers, 'onButton'> {
  const write = (patch: PrefsPatch | undefined): void => {
    if (patch)
      void usePreferencesStore
        .getState()
        .update(patch)
        .then(() => onChanged());
  };
  return {
    onSwitch: (key, on) => write(SWITCHES[key]?.(on)),
    onPin: (which, on) =>
      write(
        which === 'floating'
          ? { appearance: { alwaysOnTop: on } }
          : { app: { mainAlwaysOnTop: on } },
      ),
  };
}

/** The same with the buttons of the main window, which ask for permissions. */
export function usePrivacyActions(onChanged: () => void): PrivacyHandlers {
  const navigate = useNavigate();
  return {
    ...privacyToggles(onChanged),
    async onButton({ key, level }) {
      if (key === 'microphone' && level !== 'attention') {
        return navigate('/settings?section=devices');
      }
      await (key === 'microphone' ? authorizeMicrophone() : authorizeScreen());
      onChanged();
    },
  };
}
