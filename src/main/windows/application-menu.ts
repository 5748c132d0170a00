import type { MenuItemConstructorOptions } from 'electron';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { t } from '#shared/text/i18n';

const SEPARATOR: MenuItemConstructorOptions = { type: 'separator' };

/**
 * The menu of a packaged build on macOS. It has no View and no Window menu, so that nothing in it
 * reloads a page, zooms it or opens developer tools. What has no name here gets one in English.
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
        SEPARATOR,
        { label: t('system.menu.services'), role: 'services' },
        SEPARATOR,
        { label: t('system.menu.hide', { name }), role: 'hide' },
        { label: t('system.menu.hideOthers'), role: 'hideOthers' },
        { label: t('system.menu.unhide'), role: 'unhide' },
        SEPARATOR,
        onQuit
          ? { label: quit, accelerator: 'Command+Q', click: () => onQuit() }
          : { label: quit, role: 'quit' },
      ],
    },
    {
      label: t('system.menu.edit'),
      submenu: [
        { label: t('system.menu.undo'), role: 'undo' },
        { label: t('system.menu.redo'), role: 'redo' },
        SEPARATOR,
        { label: t('system.menu.cut'), role: 'cut' },
        { label: t('system.menu.copy'), role: 'copy' },
        { label: t('system.menu.paste'), role: 'paste' },
        { label: t('system.menu.pasteAndMatchStyle'), role: 'pasteAndMatchStyle' },
        { label: t('system.menu.delete'), role: 'delete' },
        { label: t('system.menu.selectAll'), role: 'selectAll' },
      ],
    },
  ];
}
