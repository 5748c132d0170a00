import type { MenuItemConstructorOptions } from 'electron';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { t } from '#shared/text/i18n';

/**
 * The menu of a packaged build on macOS. It has no View and no Window menu, so that nothing in it
 * reloads a page, zooms it or opens developer tools.
 */
export function macApplicationMenu(
  onAbout?: () => void,
  onQuit?: () => void,
): MenuItemConstructorOptions[] {
  const name = APP_DISPLAY_NAME;
  const about = t('system.menu.about', { name });
  const quit = t('system.menu.quit', { name });
  return [
    {
      label: name,
      submenu: [
        onAbout ? { label: about, click: () => onAbout() } : { label: about, role: 'about' },
        { type: 'separator' },
        { role: 'services' },
        { type: 'separator' },
        { label: t('system.menu.hide', { name }), role: 'hide' },
        { role: 'hideOthers' },
        { role: 'unhide' },
        { type: 'separator' },
        onQuit
          ? { label: quit, accelerator: 'Command+Q', click: () => onQuit() }
          : { label: quit, role: 'quit' },
      ],
    },
    { role: 'editMenu' },
  ];
}
