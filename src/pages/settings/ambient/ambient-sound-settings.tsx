import { t } from '#shared/text/i18n';
import { SliderRow, SwitchRow } from '../rows';
import { useAmbientSoundStore } from './ambient-store';

export function AmbientSoundSettings() {
  const { enabled, volume, setEnabled, setVolume } = useAmbientSoundStore();
  return (
    <>
      <SwitchRow
        title={t('settings.ambient.title')}
        detail={t('settings.ambient.desc')}
        value={enabled}
        onChange={setEnabled}
      />
      <SliderRow
        title={t('settings.ambient.volume')}
        min={0}
        max={100}
        disabled={!enabled}
        value={volume}
        onChange={setVolume}
      />
    </>
  );
}
