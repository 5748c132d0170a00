import { Tabs } from 'antd';
import { type ReactNode, useEffect } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { DevicesTab } from '../../launch/index';
import { AppearanceTab } from './appearance-tab';
import { InterviewDefaultsTab } from './interview-defaults-tab';
import { ScreenshotTab } from './screenshot-tab';
import { ShortcutsTab } from './shortcuts-tab';
import './preferences.css';

export type PreferenceTab = 'appearance' | 'shortcuts' | 'screenshot' | 'interview' | 'audio';

interface PreferenceTabsProps {
  /** On the settings page, or compact in the floating window's drawer. */
  variant: 'page' | 'popover';
  /** Rows for the end of the appearance tab. */
  appearanceExtra?: ReactNode;
  defaultTab?: PreferenceTab | undefined;
}

export function PreferenceTabs(props: PreferenceTabsProps) {
  const { variant, appearanceExtra, defaultTab = 'appearance' } = props;
  useEffect(() => {
    void usePreferencesStore.getState().hydrateFromMain();
  }, []);

  return (
    <div className="qv-preferences" data-variant={variant}>
      <Tabs
        tabPlacement={variant === 'page' ? 'start' : 'top'}
        defaultActiveKey={defaultTab}
        // The devices stop listening when their tab is left.
        destroyOnHidden
        items={[
          tab('appearance', 'settings.tabs.appearance', <AppearanceTab extra={appearanceExtra} />),
          tab('shortcuts', 'settings.tabs.shortcuts', <ShortcutsTab />),
          tab('screenshot', 'settings.tabs.screenshot', <ScreenshotTab />),
          tab('interview', 'settings.tabs.interview', <InterviewDefaultsTab />),
          tab('audio', 'settings.tabs.device', <DevicesTab variant={variant} />),
        ]}
      />
    </div>
  );
}

function tab(key: PreferenceTab, label: TextKey, editor: ReactNode) {
  return { key, label: t(label), children: <div className="qv-preferences-editor">{editor}</div> };
}
