import { WarningFilled } from '@ant-design/icons';
import { Button } from 'antd';
import { t } from '#shared/text/i18n';
import { useNow } from '../frame/hooks/use-now';
import { usePreferencesStore } from '../frame/stores/preferences-store';
import { isUpdateDeferred, isVersionSkipped } from '../frame/stores/update-rules';
import { isOccupied, useUpdateStore } from '../frame/stores/update-store';
import { Strip } from '../frame/widgets/banner';
import { installUpdate } from './update-actions';

/**
 * Under the title bar. All that an interview sees of updates is the line about a forced one, and a
 * practice, which has this window to itself, sees nothing.
 */
export function UpdateStrips() {
  const update = useUpdateStore();
  const { stage, info, forced, interviewActive } = update;
  if (interviewActive) {
    return stage === 'forced' && forced && <ForcedUpdateBanner version={forced.version} />;
  }
  return (
    stage === 'downloaded' &&
    info &&
    !isOccupied(update) && <UpdateReadyBanner version={info.version} />
  );
}

function UpdateReadyBanner({ version }: { version: string }) {
  const prefs = usePreferencesStore((store) => store.autoUpdate);
  const defer = useUpdateStore((store) => store.defer);
  const nowMs = useNow();
  if (isVersionSkipped(prefs, version) || isUpdateDeferred(prefs, version, nowMs)) return null;
  return (
    <Strip
      icon="🎉"
      title={t('update.banner.ready', { version })}
      action={
        <>
          <Button size="small" onClick={installUpdate}>
            {t('update.restartInstall')}
          </Button>
          <Button size="small" type="text" onClick={defer}>
            {t('update.later')}
          </Button>
        </>
      }
      onClose={defer}
      closeLabel={t('update.banner.closeLabel')}
    />
  );
}

function ForcedUpdateBanner({ version }: { version: string }) {
  const title = t('update.force.miniBanner', { version });
  return <Strip tone="warning" role="alert" icon={<WarningFilled />} title={title} />;
}
