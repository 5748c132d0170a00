import { dialog } from 'electron';
import type { TextKey } from '#shared/locales/index';
import { t } from '#shared/text/i18n';

/** Tells the user that the application can't start, and why. */
export function showStartFailure(text: TextKey, reason: string): void {
  const body = `${t(text)}\n\n${reason}`;
  try {
    dialog.showErrorBox(t('system.config.startupFailedTitle'), body);
  } catch {
    // Without a desktop to show it on, the line in the log has to do.
  }
}
