import { App, Button } from 'antd';
import { useRef } from 'react';
import { useNavigate } from 'react-router-dom';
import { t } from '#shared/text/i18n';
import { useOnShortcutConflict } from '../hooks/use-on-shortcut-conflict';
import { SHORTCUT_SETTINGS_ROUTE } from './shortcut-settings-route';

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
  const closeLast = useRef<() => void>(undefined);

  useOnShortcutConflict((conflict) => {
    if (!conflict?.message || conflict.notify === false) return;
    const openSettings = (): void => {
      closeLast.current?.();
      openRoute(SHORTCUT_SETTINGS_ROUTE);
    };
    // Each is a toast of its own: one that is renewed while it fades would never end.
    closeLast.current?.();
    closeLast.current = message.warning({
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
