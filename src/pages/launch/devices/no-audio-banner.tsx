/*
 * Warns that no sound is being heard, in words that differ between a Mac and other systems, and
 * offers one button that leads to the system's permission settings. The microphone's permission is
 * asked for on each press and not while rendering, so a change made in the meantime counts.
 */
import { Button } from 'antd';
import { t } from '#shared/text/i18n';
import { onMac, tryCore } from '../../frame/bridge';
import { Banner } from '../../frame/widgets/banner';

/** Says which permission to look at when neither meter has moved for a while. */
export function NoAudioPermissionBanner() {
  const isMac = onMac();

  async function openSettings(): Promise<void> {
    const microphone = await tryCore('permission:check', 'microphone');
    // On a Mac the microphone's settings open just for an explicit `false`: a reply that is
    // missing leaves `undefined`, and the press leads to the screen permission. Elsewhere the
    // microphone is the target whatever the reply says.
    const lacksMicrophone = !isMac || microphone?.granted === false;
    await tryCore('permission:open-settings', lacksMicrophone ? 'microphone' : 'screen');
  }

  return (
    <Banner
      tone="warning"
      title={t('audio.permission.noAudio')}
      action={
        <Button size="small" onClick={openSettings}>
          {t(isMac ? 'audio.permission.openSystemSettings' : 'audio.permission.openMicSettings')}
        </Button>
      }
    >
      {isMac ? (
        <>
          {t('audio.permission.macBefore')}
          <b>{t('audio.permission.macPath')}</b>
          {t('audio.permission.macAfter')}
        </>
      ) : (
        <>
          {t('audio.permission.winBefore')}
          <b>{t('audio.permission.winOutput')}</b>
          {t('audio.permission.winMiddle')}
          <b>{t('audio.permission.winPath')}</b>
          {t('audio.permission.winAfter')}
        </>
      )}
    </Banner>
  );
}
