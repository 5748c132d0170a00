import { App, Button } from 'antd';
import { useEffect, useRef, useState } from 'react';
import {
  defaultShortcutAccelerators,
  isSameAccelerator,
  SHORTCUT_ACTIONS,
  type ShortcutAction,
} from '#shared/prefs/accelerator';
import { shortcutRefusal } from '#shared/prefs/shortcut-capture';
import { t } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { useOnShortcutConflict } from '../../frame/hooks/use-on-shortcut-conflict';
import { useOpening } from '../../frame/hooks/use-opening';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { KeyCaps } from '../../frame/widgets/key-caps';
import { List } from '../../frame/widgets/list';
import { SettingRow } from '../../frame/widgets/setting-row';
import { StatusDot } from '../../frame/widgets/status-dot';
import { usePreferences } from '../use-preferences';
import { ShortcutCaptureDialog } from './shortcut-capture-dialog';

const textsOf = (action: ShortcutAction) =>
  `settings.shortcuts.${action === 'screenshotFullscreen' ? 'screenshotFull' : action}` as const;

export function ShortcutsTab() {
  const { message } = App.useApp();
  const [shortcuts, change] = usePreferences('shortcuts');
  const { taken, firstTakenRow } = useTakenShortcuts();
  const [asked, setAsked] = useState<ShortcutAction | null>(null);
  const { subject: edited, key: opening } = useOpening(asked);
  const { platform } = core();
  const mac = platform === 'darwin';
  const defaults = defaultShortcutAccelerators(platform !== 'win32');
  const othersOf = (action: ShortcutAction) =>
    SHORTCUT_ACTIONS.filter((other) => other !== action).map((other) => shortcuts[other]);

  async function assign(action: ShortcutAction, accelerator: string): Promise<void> {
    const before = shortcuts[action];
    const { failedShortcuts } = await change({ [action]: accelerator });
    if (!failedShortcuts.includes(action)) {
      message.success(t('settings.shortcuts.updated'));
      return;
    }
    void change({ [action]: before });
    message.error(t('settings.shortcuts.registerFailed', { accel: accelerator }));
  }

  /** Another action may have been given the keys meanwhile. */
  function reset(action: ShortcutAction): void {
    const refusal = shortcutRefusal(defaults[action], othersOf(action), mac);
    if (refusal) message.warning(t(refusal));
    else void assign(action, defaults[action]);
  }

  function resetAll(): void {
    usePreferencesStore.getState().resetSection('shortcuts');
    message.success(t('settings.shortcuts.resetAllDone'));
  }

  return (
    <>
      <List>
        {SHORTCUT_ACTIONS.map((action) => (
          <SettingRow
            key={action}
            ref={action === taken[0] ? firstTakenRow : null}
            aria-label={t(textsOf(action))}
            title={t(textsOf(action))}
            detail={t(`${textsOf(action)}Desc`)}
          >
            {taken.includes(action) && (
              <StatusDot tone="warning">{t('settings.shortcuts.takenByOther')}</StatusDot>
            )}
            {shortcuts[action] ? (
              <KeyCaps accelerator={shortcuts[action]} mac={mac} />
            ) : (
              t('settings.shortcuts.unset')
            )}
            {!isSameAccelerator(shortcuts[action], defaults[action], mac) && (
              <Button type="text" size="small" onClick={() => reset(action)}>
                {t('settings.shortcuts.reset')}
              </Button>
            )}
            <Button size="small" onClick={() => setAsked(action)}>
              {t('settings.shortcuts.change')}
            </Button>
          </SettingRow>
        ))}
      </List>
      <div className="qv-preferences-foot">
        <Button size="small" onClick={resetAll}>
          {t('settings.shortcuts.resetAll')}
        </Button>
      </div>
      {edited && (
        <ShortcutCaptureDialog
          key={opening}
          open={asked !== null}
          title={t('settings.shortcuts.changeTitle', { label: t(textsOf(edited)) })}
          currentAccelerator={shortcuts[edited]}
          otherAccelerators={othersOf(edited)}
          onClose={() => setAsked(null)}
          onSave={(accelerator) => assign(edited, accelerator)}
        />
      )}
    </>
  );
}

/** The actions whose keys another program holds, in the rows' order. The first is shown, once. */
function useTakenShortcuts() {
  const [taken, setTaken] = useState<ShortcutAction[]>([]);
  useOnShortcutConflict((conflict) => {
    setTaken(SHORTCUT_ACTIONS.filter((action) => conflict?.actions.includes(action)));
  });

  const firstTakenRow = useRef<HTMLLIElement>(null);
  const wasShown = useRef(false);
  useEffect(() => {
    if (taken.length === 0 || wasShown.current) return;
    wasShown.current = true;
    firstTakenRow.current?.scrollIntoView({ block: 'center' });
  }, [taken]);
  return { taken, firstTakenRow };
}
