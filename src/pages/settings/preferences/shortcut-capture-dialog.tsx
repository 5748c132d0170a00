import { App, Button } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { acceleratorFromKeyEvent, shortcutRefusal } from '#shared/prefs/shortcut-capture';
import { type TextKey, t } from '#shared/text/i18n';
import { core, onMac } from '../../frame/bridge';
import { useWindowFocused } from '../../frame/hooks/use-window-focused';
import { Dialog } from '../../frame/widgets/dialog';
import { KeyCaps } from '../../frame/widgets/key-caps';
import { Note } from '../../frame/widgets/note';

interface ShortcutCaptureDialogProps {
  open: boolean;
  title: string;
  currentAccelerator: string;
  otherAccelerators: readonly string[];
  onClose: () => void;
  onSave: (accelerator: string) => void;
}

/** Asks for a new combination. It keeps what was typed: give each opening a `key` of its own. */
export function ShortcutCaptureDialog(props: ShortcutCaptureDialogProps) {
  const { open, title, currentAccelerator, otherAccelerators, onClose, onSave } = props;
  const { message } = App.useApp();
  const [captured, setCaptured] = useState<{ accelerator: string; refusal?: TextKey }>();
  const buttonChosen = useRef(false);
  const mac = onMac();
  const shown = captured?.accelerator ?? currentAccelerator;

  // No shortcut ends in Tab or Enter, and without them a keyboard couldn't reach the buttons.
  useEveryKey(open, (press) => {
    if (press.key === 'Tab') {
      buttonChosen.current = true;
      return 'left to the page';
    }
    if (press.key === 'Enter') {
      // The dialog opens with the focus on its cross, where Enter would throw the new keys away.
      if (!captured || buttonChosen.current) return 'left to the page';
      save();
      return 'taken';
    }
    const isBare = !(press.ctrlKey || press.metaKey || press.altKey || press.shiftKey);
    const accelerator = acceleratorFromKeyEvent(press, mac);
    if (press.key === 'Escape' && isBare) onClose();
    else if (accelerator) {
      buttonChosen.current = false;
      setCaptured({ accelerator });
    }
    return 'taken';
  });

  function save(): void {
    const refusal = shortcutRefusal(captured?.accelerator, otherAccelerators, mac);
    if (refusal) {
      setCaptured({ accelerator: shown, refusal });
      message.warning(t(refusal));
      return;
    }
    onClose();
    onSave(shown);
  }

  return (
    <Dialog
      open={open}
      width={420}
      className="qv-capture"
      title={title}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button type="primary" disabled={!captured} onClick={save}>
            {t('common.save')}
          </Button>
        </>
      }
    >
      {t('settings.shortcuts.pressNew')}
      <div className="qv-capture-keys" role="status">
        {shown ? <KeyCaps accelerator={shown} mac={mac} large /> : '—'}
      </div>
      <p role="alert">{captured?.refusal && t(captured.refusal)}</p>
      <Note>{t(mac ? 'settings.shortcuts.hintMac' : 'settings.shortcuts.hintWin')}</Note>
    </Dialog>
  );
}

/** Takes the keys before anybody else gets them, our own global shortcuts included. */
function useEveryKey(
  isListening: boolean,
  listener: (press: KeyboardEvent) => 'taken' | 'left to the page',
): void {
  const hear = useEffectEvent(listener);
  useEffect(() => {
    if (!isListening) return;
    const take = (press: KeyboardEvent): void => {
      if (hear(press) === 'left to the page') return;
      press.preventDefault();
      press.stopImmediatePropagation();
    };
    window.addEventListener('keydown', take, true);
    return () => window.removeEventListener('keydown', take, true);
  }, [isListening]);

  // Whoever leaves the dialog open and returns to the meeting needs the shortcuts back.
  const getsKeys = useWindowFocused() && isListening;
  useEffect(() => {
    if (!getsKeys) return;
    core().send('shortcut:listening', true);
    return () => core().send('shortcut:listening', false);
  }, [getsKeys]);
}
