/*
 * Offers the themes as a row of icon buttons. The pressed one comes from the preferences store,
 * and a click writes back to it, so the component holds no copy of the choice.
 */
import { DesktopOutlined, MoonOutlined, SunOutlined } from '@ant-design/icons';
import type { ComponentType } from 'react';
import type { AppTheme } from '#shared/prefs/appearance';
import { type TextKey, t } from '#shared/text/i18n';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import './theme-switch.css';

/**
 * The order here is the order of the buttons.
 */
const CHOICES: readonly [theme: AppTheme, label: TextKey, icon: ComponentType][] = [
  ['system', 'settings.themeSystem', DesktopOutlined],
  ['dark', 'settings.themeDark', MoonOutlined],
  ['light', 'settings.themeLight', SunOutlined],
];

export function ThemeSwitch() {
  // Subscribes to the appearance alone, so a change there redraws the switch.
  const { appTheme } = usePreferencesStore((preferences) => preferences.appearance);
  // Read without subscribing, since the action is only called and not displayed.
  const { update } = usePreferencesStore.getState();
  return (
    <fieldset className="qv-theme-switch" aria-label={t('home.themeLabel')}>
      {CHOICES.map(([theme, label, Icon]) => (
        <button
          key={theme}
          type="button"
          aria-pressed={theme === appTheme}
          aria-label={t(label)}
          title={t(label)}
          onClick={() => void update({ appearance: { appTheme: theme } })}
        >
          <Icon />
        </button>
      ))}
    </fieldset>
  );
}
