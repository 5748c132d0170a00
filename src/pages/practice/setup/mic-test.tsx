/*
 * Lets the user try the microphone from the setup page and see its level as bars. The running flag
 * drives everything: setting it starts a preview through an effect, and clearing it, or leaving
 * the page, runs the end that runTest returned. A test that goes well stops itself after a time
 * limit.
 */
import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { createLevelThrottle } from '#shared/audio/practice-capture';
import { clamp } from '#shared/base/clamp';
import { t } from '#shared/text/i18n';
import { Timer } from '#shared/time/timer';
import { chosenDevices, requestAudioPreview } from '../../frame/audio-preview';
import { core, tryCore } from '../../frame/bridge';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { FieldError } from '../../frame/widgets/field';
import { SettingRow } from '../../frame/widgets/setting-row';
import { LevelBars } from '../level-bars';

const MIC_TEST_MS = 10_000;
const LEVEL_PERIOD_MS = 50;
/**
 * The raw level that fills the bars. An rms of 0.1 shows as 0.5, and 0.3 would be 1.5 but is
 * clamped to 1.
 */
const FULL_RMS = 0.2;

export function PracticeMicTest({ disabled }: { disabled: boolean }) {
  const label = usePreferencesStore(({ audio }) => audio.inputLabel);
  const [isRunning, setRunning] = useState(false);
  const [level, setLevel] = useState(0);
  const [error, setError] = useState<string>();

  useEffect(() => {
    if (!isRunning) return;
    // Cleared on a new start and not at the end, so the message of a failed test stays readable.
    setError(undefined);
    return runTest(setLevel, setError, () => setRunning(false));
  }, [isRunning]);

  return (
    <SettingRow
      title={label || t('practice.config.defaultMic')}
      detail={<LevelBars shape="test" level={level} />}
      below={error && <FieldError>{error}</FieldError>}
    >
      <Button size="small" disabled={disabled && !isRunning} onClick={() => setRunning(!isRunning)}>
        {t(isRunning ? 'practice.config.stop' : 'practice.config.testMic')}
      </Button>
    </SettingRow>
  );
}

/** Shows the microphone's level until the returned end is called; `onOver` asks for that. */
function runTest(
  onLevel: (level: number) => void,
  onTrouble: (message: string) => void,
  onOver: () => void,
): () => void {
  const limit = new Timer(pageClock);
  const isDue = createLevelThrottle(LEVEL_PERIOD_MS);
  let isStopped = false;
  const show = (level: number): void => {
    if (isDue(pageClock.now())) onLevel(clamp(level, 0, 1));
  };
  // Levels can come by either event, and only the first kind needs scaling. Listening begins
  // before the preview is asked for, so no early level is missed.
  const ends = [
    core().on('audio:input-level', ({ rms }) => show(rms / FULL_RMS)),
    core().on('practice:mic-level', ({ level }) => show(level)),
  ];

  const { inputUid } = chosenDevices(usePreferencesStore.getState().audio);
  const devices = { inputUid, outputUid: '', micOnly: true };
  void requestAudioPreview(core().invoke, devices).then(async (trouble) => {
    const audio = trouble && (await tryCore('audio:state'));
    // The user may have stopped or left during the waits above. Going on would set a timer after
    // the end had already cleared it.
    if (isStopped) return;
    if (trouble) onTrouble(trouble.message);
    // The default may be heard in the place of a microphone that is off.
    if (!trouble || (audio?.running && !audio.micIssue)) limit.set(MIC_TEST_MS, onOver);
    else onOver();
  });

  return () => {
    isStopped = true;
    limit.clear();
    for (const end of ends) end();
    // This also ends a start on its way. A stop at its late answer could end the next page's preview.
    void tryCore('audio:stop-preview');
    // Comes after the listeners are gone, so no late level can raise the bars again.
    onLevel(0);
  };
}
