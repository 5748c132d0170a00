/*
 * Shows a dialog with the default shortcuts of this platform while a stored preference marks the
 * notice as pending and no interview is active. The dialog keeps no open state of its own: each
 * way out clears the preference, and that closes it. One of them also leads on to the shortcut
 * settings.
 */
import { Button, Modal } from 'antd';
import { useNavigate } from 'react-router-dom';
import { formatAcceleratorForDisplay } from '#shared/prefs/accelerator';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { t } from '#shared/text/i18n';
import { core, onMac } from '../bridge';
import { useIsWakingPress } from '../hooks/use-is-waking-press';
import { usePreferencesStore } from '../stores/preferences-store';
import { useUpdateStore } from '../stores/update-store';
import { letDialogHaveFocus } from '../widgets/dialog';
import { SHORTCUT_SETTINGS_ROUTE } from './shortcut-settings-route';

/** Tells people once that the shortcuts they never changed are others now; never during an interview. */
export function ShortcutChangedNotice() {
  // The field may be missing from the preferences, which counts as nothing to tell.
  const isPending = usePreferencesStore(({ app }) => app.shortcutNoticePending === true);
  // An interview merely hides the dialog. The preference stays pending, so the dialog appears once
  // the interview is over.
  const isInterviewActive = useUpdateStore((updates) => updates.interviewActive);
  // While this holds, a click on the mask doesn't dismiss the notice, which would otherwise be
  // gone for good.
  const isWakingPress = useIsWakingPress();
  const navigate = useNavigate();

  const dismiss = (): void => {
    void usePreferencesStore.getState().update({ app: { shortcutNoticePending: false } });
  };
  // Dismisses before it navigates: the layout outlives the change of page, so a notice still
  // pending would cover the settings.
  const openSettings = (): void => {
    dismiss();
    navigate(SHORTCUT_SETTINGS_ROUTE);
  };
  return (
    <Modal
      open={isPending && !isInterviewActive}
      onCancel={dismiss}
      closable={false}
      mask={{ closable: !isWakingPress }}
      width={420}
      // The text is all that there is, so it gives the dialog its name, too.
      title={
        <span ref={letDialogHaveFocus}>
          {t('settings.shortcuts.changedNotice.body', newShortcuts())}
        </span>
      }
      styles={{ title: { fontSize: 14, fontWeight: 400, lineHeight: 1.7 } }}
      footer={[
        <Button key="settings" onClick={openSettings}>
          {t('settings.shortcuts.changedNotice.goSettings')}
        </Button>,
        <Button key="ok" type="primary" onClick={dismiss}>
          {t('settings.shortcuts.changedNotice.ok')}
        </Button>,
      ]}
    />
  );
}

/**
 * Takes the defaults, not the user's own shortcuts. The platform picks the set, while the mac flag
 * only decides how the keys are written, for example with 'Ctrl' on Windows.
 */
function newShortcuts(): { mark: string; shot: string; pause: string } {
  const { platform } = core();
  const { markQuestion, screenshotSelect, togglePause } = defaultPrefsFor(platform).shortcuts;
  const mac = onMac();
  return {
    mark: formatAcceleratorForDisplay(markQuestion, mac),
    shot: formatAcceleratorForDisplay(screenshotSelect, mac),
    pause: formatAcceleratorForDisplay(togglePause, mac),
  };
}
