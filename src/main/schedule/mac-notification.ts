import { Notification } from 'electron';
import type { ReminderCardData } from '#shared/schedule/reminder-card';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { t } from '#shared/text/i18n';

/** One that nobody holds on to is collected, and its click with it. */
const shown = new Set<Notification>();

export function notifyMac(
  { badge, title, modeLine }: Pick<ReminderCardData, 'badge' | 'title' | 'modeLine'>,
  onClick: () => void,
): void {
  try {
    if (process.platform !== 'darwin' || !Notification.isSupported()) return;
    const how = modeLine && t('system.reminder.openDetail', { mode: modeLine });
    const body = `${badge}：${title}${how}`;
    const notification = new Notification({ title: APP_DISPLAY_NAME, body });
    shown.add(notification);
    notification.once('close', () => shown.delete(notification));
    notification.on('click', onClick);
    notification.show();
  } catch {
    // The card says the same.
  }
}
