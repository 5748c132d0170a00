/*
 * Shows the floating window's help: shortcuts as they are set now, mouse and keyboard hints, and
 * two buttons for the window's guide. Opening it pushes an event and asks the core whether a
 * screenshot shortcut is in conflict, and a message found is shown under the shortcuts. The open
 * state belongs to the parent, so closing and resuming are passed up through callbacks, while the
 * reminder switch acts directly on the live run. The texts come from constant lists of keys that
 * are translated on each render.
 */
import { Button } from 'antd';
import { useEffect, useEffectEvent, useState } from 'react';
import type { HelpVia } from '#shared/guides/keys';
import {
  formatAcceleratorForDisplay,
  isSameAccelerator,
  SHORTCUT_ACTIONS,
  type ShortcutAction,
} from '#shared/prefs/accelerator';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { type TextKey, t } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { isComposing, useWindowEvent } from '../../frame/dom-events';
import { CloseButton } from '../../frame/widgets/close-button';
import { FocusReturn } from '../../frame/widgets/focus-return';
import { Note } from '../../frame/widgets/note';
import { Tag } from '../../frame/widgets/tag';
import { useGuideEnv } from '../guide-env';
import type { GuideRun } from '../use-guide';
import './help-panel.css';

/**
 * The Record type makes the compiler ask for a label whenever a shortcut action is added. The
 * order of the rows comes from SHORTCUT_ACTIONS and not from here.
 */
const SHORTCUT_LABELS: Readonly<Record<ShortcutAction, TextKey>> = {
  toggleFloating: 'guide.help.keyToggleWindow',
  togglePause: 'guide.help.keyPause',
  markQuestion: 'guide.help.keyMark',
  screenshotSelect: 'guide.help.keyScreenshotSelect',
  screenshotFullscreen: 'guide.help.keyScreenshotFull',
};

/**
 * Shown in this order. TextList uses the text key as React key as well, so a key may stand here
 * only once.
 */
const MOUSE: readonly TextKey[] = [
  'guide.help.mouseComposeQuestion',
  'guide.help.mouseTranscript',
  'guide.help.mouseSplit',
  'guide.help.mouseShiftScreenshot',
  'guide.help.mouseSelectAnswer',
  'guide.help.mouseThumbnail',
];

/**
 * Unlike the two lists around it, this one is joined into a single line with dots between the
 * names.
 */
const BUTTONS: readonly TextKey[] = [
  'guide.help.buttonRegenerate',
  'guide.help.buttonCopy',
  'guide.help.buttonLatest',
  'guide.help.buttonSources',
  'guide.help.buttonHide',
  'guide.help.buttonEnd',
];

const KEYBOARD: readonly TextKey[] = [
  'guide.help.keyboardSwitch',
  'guide.help.keyboardEnter',
  'guide.help.keyboardEsc',
];

interface HelpPanelProps {
  open: boolean;
  /**
   * Goes into the opening event and changes nothing in what is shown.
   */
  via: HelpVia;
  liveRun: GuideRun;
  onClose(): void;
  onResumeGuide(): void;
}

/** All that the floating window can do, and the only way to its guide. */
export function FloatingHelpPanel({ open, via, liveRun, onClose, onResumeGuide }: HelpPanelProps) {
  const { events } = useGuideEnv();
  const [conflict, setConflict] = useState<string>();

  // As an effect event it sees the latest via without being a dependency. The effect below depends
  // on open alone, so a new via while the panel is open doesn't log a second opening.
  const onOpened = useEffectEvent(() => {
    events.push('help_panel_opened', { via });
    core()
      .invoke('screenshot:shortcut-conflict')
      .then(
        (found) => setConflict(found?.message),
        () => {
          // What was known before is the best there is.
        },
      );
  });
  useEffect(() => {
    if (open) onOpened();
  }, [open]);

  useWindowEvent('keydown', (event) => {
    // The listener stays on the window while the panel is closed, hence the check of open. An
    // Escape already handled elsewhere, or one that belongs to an input method's composition, must
    // not close the panel.
    if (!open || event.key !== 'Escape' || event.defaultPrevented || isComposing(event)) return;
    event.preventDefault();
    onClose();
  });

  // Has to come after the hooks, which must run in the same order on each render. The component
  // stays mounted while closed, so the last conflict message is kept until the next answer.
  if (!open) return null;
  const { hasUnfinished, resumePosition, record } = liveRun;
  // The index counts from 0 and the text from 1: index 2 of 7 reads as 3 of 7. Used only when
  // there is something unfinished; otherwise the button offers a replay.
  const position = { current: resumePosition.index + 1, total: resumePosition.total };
  return (
    <div className="qv-help" role="dialog" aria-label={t('guide.help.title')}>
      <FocusReturn />
      <div className="qv-help-head">
        <h2>{t('guide.help.title')}</h2>
        <CloseButton label={t('guide.help.closeLabel')} onClick={onClose} />
      </div>
      <h3>{t('guide.help.shortcuts')}</h3>
      <dl>
        {SHORTCUT_ACTIONS.map((action) => (
          <ShortcutRow key={action} action={action} />
        ))}
      </dl>
      {conflict && <Note tone="error">{conflict}</Note>}
      <h3>{t('guide.help.mouse')}</h3>
      <TextList texts={MOUSE} />
      <h3>{t('guide.help.buttons')}</h3>
      <p>{BUTTONS.map((key) => t(key)).join(' · ')}</p>
      <h3>{t('guide.help.keyboard')}</h3>
      <TextList texts={KEYBOARD} />
      <fieldset aria-label={t('guide.tips')}>
        <Button size="small" onClick={onResumeGuide}>
          {hasUnfinished ? t('guide.help.resume', position) : t('guide.help.replay')}
        </Button>
        <Button
          type="link"
          size="small"
          onClick={() => (record.dontRemind ? liveRun.reenable : liveRun.dontRemind)('help_panel')}
        >
          {t(record.dontRemind ? 'guide.help.reenable' : 'guide.help.dontRemindThis')}
        </Button>
      </fieldset>
      <Note>{t('guide.help.shortcutsHint')}</Note>
    </div>
  );
}

function ShortcutRow({ action }: { action: ShortcutAction }) {
  const { copy, isMac } = useGuideEnv();
  const byDefault = defaultPrefsFor(core().platform).shortcuts[action];
  // An action without a shortcut of its own, or with an empty one, shows the platform's default.
  // The tag for a customized shortcut appears only if what is shown differs from that default.
  const accelerator = copy.shortcuts?.[action] || byDefault;
  return (
    <div>
      <dt>{t(SHORTCUT_LABELS[action])}</dt>
      <dd>
        <code>{formatAcceleratorForDisplay(accelerator, isMac)}</code>
        {!isSameAccelerator(accelerator, byDefault, isMac) && (
          <Tag>{t('guide.help.customized')}</Tag>
        )}
      </dd>
    </div>
  );
}

function TextList({ texts }: { texts: readonly TextKey[] }) {
  return (
    <ul>
      {texts.map((key) => (
        <li key={key}>{t(key)}</li>
      ))}
    </ul>
  );
}
