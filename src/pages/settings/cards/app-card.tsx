import { App } from 'antd';
import { useEffect, useRef, useState } from 'react';
import { isRatingMuted, RATING_MUTE_THRESHOLD } from '#shared/feedback/rating';
import { INSTALL_STATS_PRIVACY_URL, type InstallFunnelSettings } from '#shared/statistics/consent';
import { t } from '#shared/text/i18n';
import { useFeedbackCapabilities, useFeedbackDrawerStore } from '../../feedback/index';
import { core, tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { List } from '../../frame/widgets/list';
import { OutsideLink } from '../../frame/widgets/outside-link';
import { Section } from '../../frame/widgets/page';
import { SwitchRow } from '../rows';
import { usePreferences } from '../use-preferences';

export function AppCard() {
  const [{ keepInTray }, change] = usePreferences('app');
  const { satisfaction } = useFeedbackCapabilities();
  const { ratingStreak, setRatingStreak } = useFeedbackDrawerStore();
  return (
    <Section title={t('settings.page.app')}>
      <List>
        {core().platform === 'win32' && (
          <SwitchRow
            title={t('settings.page.closeQuits')}
            detail={t('settings.page.closeQuitsDesc')}
            value={!keepInTray}
            onChange={(quits) => change({ keepInTray: !quits })}
          />
        )}
        <LatencyRow />
        <InstallStatsRow />
        {satisfaction && (
          <SwitchRow
            title={t('settings.page.satisfaction')}
            detail={t('settings.page.satisfactionDesc')}
            value={!isRatingMuted(ratingStreak)}
            onChange={(asks) => setRatingStreak(asks ? 0 : RATING_MUTE_THRESHOLD)}
          />
        )}
      </List>
    </Section>
  );
}

/** It decides whether something is uploaded, so it never shows what the core doesn't hold. */
function LatencyRow() {
  const { message } = App.useApp();
  const [{ sttLatencyUpload }, change] = usePreferences('interview');
  const newest = useRef(0);

  async function turn(on: boolean): Promise<void> {
    const own = ++newest.current;
    await change({ sttLatencyUpload: on, sttLatencyUploadUserSet: true });
    const held = await tryCore('prefs:read');
    const isOn = held?.interview.sttLatencyUpload === true;
    if (own !== newest.current || (held && isOn === on)) return;
    message.error(t('settings.page.setFailed'));
    if (held) usePreferencesStore.getState().applyRemote({ interview: { sttLatencyUpload: isOn } });
    else void change({ sttLatencyUpload: false, sttLatencyUploadUserSet: true });
  }

  return (
    <SwitchRow
      title={t('settings.page.latency')}
      detail={t('settings.page.latencyDesc')}
      name={t('settings.page.latencyLabel')}
      value={sttLatencyUpload === true}
      onChange={turn}
    />
  );
}

function InstallStatsRow() {
  const [settings, setSettings] = useState<InstallFunnelSettings>();
  const [saving, setSaving] = useState(false);
  useEffect(() => {
    void tryCore('statistics:settings').then(setSettings);
  }, []);

  async function turn(on: boolean): Promise<void> {
    setSaving(true);
    await tryCore('statistics:switch', on);
    // A change that was refused springs back.
    setSettings(await tryCore('statistics:settings'));
    setSaving(false);
  }

  if (!settings?.visible) return null;
  return (
    <SwitchRow
      title={t('settings.page.installStats')}
      detail={
        <>
          {t('settings.page.installStatsDesc')}
          <OutsideLink className="qv-settings-link" href={INSTALL_STATS_PRIVACY_URL}>
            {t('settings.page.installStatsPolicyLink')}
          </OutsideLink>
        </>
      }
      value={settings.on}
      busy={saving}
      onChange={turn}
    />
  );
}
