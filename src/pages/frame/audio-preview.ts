import type { CaptureError } from '#shared/audio/capture';
import type { AppBridge } from '#shared/bridge/app-bridge';
import type { AudioPrefs } from '#shared/prefs/prefs';
import { t } from '#shared/text/i18n';

type AudioPreviewError = Pick<CaptureError, 'kind' | 'code' | 'message'>;

/** Empty for the system's default. */
interface PreviewDevices {
  inputUid: string;
  outputUid: string;
}

export function chosenDevices({ inputDeviceUid, outputDeviceUid }: AudioPrefs): PreviewDevices {
  return { inputUid: inputDeviceUid ?? '', outputUid: outputDeviceUid ?? '' };
}

/** Starts the capture that moves the level meters. Never fails: it gives what is wrong, or null. */
export async function requestAudioPreview(
  invoke: AppBridge['invoke'],
  devices: PreviewDevices & { micOnly?: boolean },
): Promise<AudioPreviewError | null> {
  const unexplained = {
    kind: 'input',
    code: 'PREVIEW_START',
    message: t('audio.previewStartFailed'),
  } as const;
  const answer = await invoke('audio:start-preview', devices).catch(() => undefined);
  if (!answer) return unexplained;
  if (saysSomething(answer.error)) return answer.error;
  // Capture that ran already answers without an error, though one of its sides may be dead.
  const state = await invoke('audio:state').catch(() => undefined);
  if (saysSomething(state?.lastCaptureError)) return state.lastCaptureError;
  return answer.ok ? null : unexplained;
}

function saysSomething(error: CaptureError | null | undefined): error is CaptureError {
  return Boolean(error?.message.trim());
}
