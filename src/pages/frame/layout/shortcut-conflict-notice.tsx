import { App, Button } from 'antd';
import { useNavigate } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { useOnShortcutConflict } from '../hooks/use-on-shortcut-conflict';
import { SHORTCUT_SETTINGS_ROUTE } from './shortcut-settings-route';

const TOAST_KEY = 'shortcut-conflict';
/** Two sentences and a decision take longer than an ordinary toast. */
const TOAST_SECONDS = 8;

/** Tells people when another program holds one of their shortcuts. */
export function ShortcutConflictNotice() {
  useShortcutConflictToast(useNavigate());
  return null;
}

/** `openRoute` leads to a page of the main window, from whichever window this is. */
export function useShortcutConflictToast(openRoute: (path: string) => unknown): void {
  const { message } = App.useApp();

  useOnShortcutConflict((conflict) => {
    if (!conflict?.message || conflict.notify === false) return;
    const openSettings = (): void => {
      message.destroy(TOAST_KEY);
      openRoute(SHORTCUT_SETTINGS_ROUTE);
    };
    message.warning({
      key: TOAST_KEY,
      duration: TOAST_SECONDS,
      content: (
        <>
          {conflict.message}

          <Button type="link" size="small" onClick={openSettings}>
            {t('system.shortcutConflict.goSettings')}
          </Button>
        </>
      ),
    });
  });
}
