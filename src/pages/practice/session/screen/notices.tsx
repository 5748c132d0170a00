/*
 * Lists the troubles of a running session, each as a status bar with the buttons that help, if
 * there are any. Unlike views that replace each other, these notices are tested one by one, so
 * several can stand together. What they show comes from the run state and the online hook; only
 * the device list is local, and its presence is what opens the microphone picker. The picker
 * closes itself first and then hands the chosen device to the capture code.
 */
import { App, Button, Select } from 'antd';
import { useState } from 'react';
import type { AudioDevice } from '#shared/audio/capture';
import type { CaptureFailureReason } from '#shared/practice/core-link';
import { isAnswering } from '#shared/practice/flow';
import { type TextKey, t } from '#shared/text/i18n';
import { tryCore } from '../../../frame/bridge';
import { useOnline } from '../../../frame/hooks/use-online';
import { usePreferencesStore } from '../../../frame/stores/preferences-store';
import { ConfirmDialog } from '../../../frame/widgets/dialog';
import { submitAnswer } from '../answering';
import { pickMic } from '../capture';
import { canReplay, replayQuestion } from '../reading';
import { isBusy, useRun, useRunState } from '../run';
import { ShortAnswerPrompt } from './aids';
import { PracticeStatusBar } from './status-bar';

/**
 * The Record type demands a text for each failure reason, so a new reason can't be left without
 * one.
 */
const MIC_TEXTS: Readonly<Record<CaptureFailureReason, TextKey>> = {
  MIC_UNAVAILABLE: 'practice.states.noSound',
  MIC_PERMISSION: 'practice.states.noMicPermission',
  STT_UNAVAILABLE: 'practice.states.sttUnavailable',
};

/** What is wrong, each with its way out. */
export function Notices() {
  const run = useRun();
  const isOnline = useOnline();
  const flow = useRunState((state) => state.flow);
  const micStatus = useRunState((state) => state.micStatus);
  const isSilent = useRunState((state) => state.silenceHint);
  const asksForMore = useRunState((state) => state.shortPrompt);
  const busy = useRunState(isBusy);
  const isReplayable = useRunState(canReplay);
  // Undefined means that the picker is closed. An empty list still opens it, since an empty array
  // is truthy, and then only the default microphone can be chosen.
  const [devices, setDevices] = useState<AudioDevice[]>();
  const { phase, ttsNotice, error, pendingSubmit } = flow;
  // Shared by the offline notice, which calls it directly, and the silence notice, which counts
  // the choice first.
  const toTyping = (): void => run.dispatch({ type: 'switchToTyping' });

  async function openMicPicker(): Promise<void> {
    // Counted before the devices are fetched, so the press counts even if the list never comes.
    run.track('practice.silence_hint_action', { action: 'switch-mic' });
    // A call that yields nothing becomes an empty list, so the button still opens the picker.
    setDevices((await tryCore('audio:devices'))?.input ?? []);
  }
  function silenceToTyping(): void {
    run.track('practice.silence_hint_action', { action: 'to-text' });
    toTyping();
  }

  // The silence hint yields to the offline and microphone notices, which already name a cause. An
  // error is held back while the run is busy, so it doesn't stand beside the attempt that may
  // clear it. Retry needs both a pending submission and an error that calls for it; any other
  // error shows its message alone.
  return (
    <div className="qv-session-notices">
      {!isOnline && (
        <PracticeStatusBar kind="network" text={t('practice.states.reconnecting')}>
          {phase === 'listening' && (
            <Button size="small" onClick={toTyping}>
              {t('practice.session.switchToType')}
            </Button>
          )}
        </PracticeStatusBar>
      )}
      {isSilent && isOnline && !micStatus && (
        <PracticeStatusBar
          kind="silence"
          text={t('practice.session.silenceTitle')}
          detail={t('practice.session.silenceDesc')}
        >
          <Button size="small" type="primary" onClick={openMicPicker}>
            {t('practice.session.switchMic')}
          </Button>
          <Button size="small" onClick={silenceToTyping}>
            {t('practice.session.switchToType')}
          </Button>
        </PracticeStatusBar>
      )}
      {micStatus && <PracticeStatusBar kind="mic" text={t(MIC_TEXTS[micStatus])} />}
      {ttsNotice && isAnswering(flow) && (
        <PracticeStatusBar
          kind="speech"
          text={t(
            ttsNotice === 'failed'
              ? 'practice.states.speechFailed'
              : 'practice.states.speechDisabled',
          )}
        >
          {isReplayable && (
            <Button size="small" onClick={() => replayQuestion(run)}>
              {t('practice.interviewer.replay')}
            </Button>
          )}
        </PracticeStatusBar>
      )}
      {error?.message && !busy && (
        <PracticeStatusBar kind="error" text={error.message}>
          {pendingSubmit && error.action === 'retry' && (
            <Button size="small" onClick={() => submitAnswer(run)}>
              {t('interview.config.retry')}
            </Button>
          )}
        </PracticeStatusBar>
      )}
      {asksForMore && <ShortAnswerPrompt />}
      {devices && <MicPicker devices={devices} onClose={() => setDevices(undefined)} />}
    </div>
  );
}

function MicPicker({ devices, onClose }: { devices: AudioDevice[]; onClose(): void }) {
  const run = useRun();
  const { message } = App.useApp();
  // The initialiser reads the saved preference once, on mounting. Later changes to the store don't
  // move the selection under the person's hand.
  const [uid, setUid] = useState(() => usePreferencesStore.getState().audio.inputDeviceUid);
  // A saved device that has been unplugged isn't in the list, so nothing is found and the select
  // falls back to the default entry.
  const chosen = devices.find((device) => device.uid === uid);

  // pickMic gets undefined when the default is chosen, and a truthy result is treated as a
  // failure.
  async function pick(): Promise<void> {
    // Closing comes before the wait, so the dialog doesn't linger while the microphone opens. The
    // error message belongs to the surrounding App, so it can still appear after this component is
    // gone.
    onClose();
    if (await pickMic(run, chosen)) void message.error(t('audio.picker.inputOpenFailed'));
  }
  return (
    <ConfirmDialog
      open
      title={t('audio.picker.micName')}
      confirmLabel={t('practice.session.switchMic')}
      onConfirm={pick}
      onCancel={onClose}
    >
      <Select
        className="qv-session-mic"
        aria-label={t('audio.picker.micName')}
        value={chosen?.uid ?? ''}
        virtual={false}
        options={[
          { value: '', label: t('practice.config.defaultMic') },
          ...devices.map((device) => ({ value: device.uid, label: device.name })),
        ]}
        onChange={setUid}
      />
    </ConfirmDialog>
  );
}
