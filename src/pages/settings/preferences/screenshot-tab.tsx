import { App } from 'antd';
import { useState } from 'react';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { t } from '#shared/text/i18n';
import { core } from '../../frame/bridge';
import { ConfirmDialog } from '../../frame/widgets/dialog';
import { List } from '../../frame/widgets/list';
import { ChoiceRow, SliderRow, SwitchRow } from '../rows';
import { usePreferences } from '../use-preferences';
import { PhraseListEditor } from './phrase-list-editor';

const SENSITIVITIES = {
  strict: 'settings.screenshot.strict',
  normal: 'settings.screenshot.standard',
  aggressive: 'settings.screenshot.aggressive',
} as const;

const MANUAL_MODES = {
  select: 'settings.screenshot.modeSelect',
  fullscreen: 'settings.screenshot.modeFull',
} as const;

const PHRASE_LISTS = [
  ['triggerPhrases', 'settings.screenshot.triggers'],
  ['excludePhrases', 'settings.screenshot.excludes'],
] as const;

export function ScreenshotTab() {
  const [screenshot, change] = usePreferences('screenshot');
  const isAutomatic = screenshot.autoCaptureEnabled;
  const defaults = defaultPrefsFor(core().platform).screenshot;
  return (
    <List>
      <AutoCaptureRow />
      <SwitchRow
        title={t('settings.screenshot.hideFloating')}
        detail={t('settings.screenshot.hideFloatingDesc')}
        value={screenshot.hideFloatingDuringCapture}
        onChange={(hideFloatingDuringCapture) => change({ hideFloatingDuringCapture })}
      />
      {isAutomatic && <TriggerRows />}
      <ChoiceRow
        title={t('settings.screenshot.manualDefault')}
        detail={t('settings.screenshot.manualDefaultDesc')}
        labels={MANUAL_MODES}
        value={screenshot.defaultManualMode}
        onChange={(defaultManualMode) => change({ defaultManualMode })}
      />
      {isAutomatic &&
        PHRASE_LISTS.map(([list, title]) => (
          <PhraseListEditor
            key={list}
            title={t(title)}
            placeholder={t(`${title}Placeholder`)}
            phrases={screenshot[list]}
            defaultPhrases={defaults[list]}
            onChange={(phrases) => change({ [list]: phrases })}
          />
        ))}
    </List>
  );
}

/** It sends pictures of the screen without a key being pressed, so it is turned on only knowingly. */
function AutoCaptureRow() {
  const { message } = App.useApp();
  const [{ autoCaptureEnabled }, change] = usePreferences('screenshot');
  const [isAsking, setAsking] = useState(false);

  function turnOn(): void {
    setAsking(false);
    void change({ autoCaptureEnabled: true });
    message.success(t('settings.screenshot.autoEnabled'));
  }

  return (
    <>
      <SwitchRow
        title={t('settings.screenshot.auto')}
        detail={t('settings.screenshot.autoDesc')}
        value={autoCaptureEnabled}
        onChange={(on) => (on ? setAsking(true) : change({ autoCaptureEnabled: false }))}
      />
      <ConfirmDialog
        open={isAsking}
        title={t('settings.screenshot.autoTitle')}
        confirmLabel={t('settings.screenshot.autoOk')}
        onConfirm={turnOn}
        onCancel={() => setAsking(false)}
      >
        <div className="qv-preferences-paragraphs">{t('settings.screenshot.autoContent')}</div>
      </ConfirmDialog>
    </>
  );
}

function TriggerRows() {
  const [{ sensitivity, cooldownMs, countdownMs }, change] = usePreferences('screenshot');
  return (
    <>
      <ChoiceRow
        title={t('settings.screenshot.sensitivity')}
        detail={t('settings.screenshot.sensitivityDesc')}
        labels={SENSITIVITIES}
        value={sensitivity}
        onChange={(chosen) => change({ sensitivity: chosen })}
      />
      <SliderRow
        title={t('settings.screenshot.cooldown')}
        detail={t('settings.screenshot.cooldownDesc')}
        min={5}
        max={60}
        format={(seconds) => `${seconds}s`}
        value={Math.round(cooldownMs / 1000)}
        onChange={(seconds) => change({ cooldownMs: seconds * 1000 })}
      />
      <SliderRow
        title={t('settings.screenshot.countdown')}
        detail={t('settings.screenshot.countdownDesc')}
        min={0}
        max={5}
        step={0.5}
        format={(seconds) => `${seconds.toFixed(1)}s`}
        value={countdownMs / 1000}
        onChange={(seconds) => change({ countdownMs: Math.round(seconds * 1000) })}
      />
    </>
  );
}
