/*
 * Builds the events that report why capture failed, and turns such an event into the error kept in
 * the capture status. The entries are functions, so each text is looked up when the failure
 * happens and not when the module loads. Their `code` and `permission` decide which side the error
 * is put down to.
 */
import type { CaptureError, DeviceKind, SttErrorEvent } from '#shared/audio/capture';
import type { PermissionCheckResult, PermissionStatus } from '#shared/permissions/permission';
import { t } from '#shared/text/i18n';

/** Why capture doesn't start, each with what the person can do about it. */
export const captureFailures = {
  noModule: () => ({ code: 'NATIVE_MODULE', message: t('system.audio.moduleMissing') }),
  notInitialized: () => ({ code: 'INIT_FAIL', message: t('system.audio.initFailed') }),
  // A message loses one closing "。" before it goes into the longer sentence. If it is missing, or
  // nothing remains of it, the general request for permission takes its place.
  micRefused: ({ status, message }: PermissionCheckResult) => ({
    code: 'PERMISSION_MIC',
    message: t('system.audio.micPermission', {
      // The sentence goes on behind it.
      message: message?.replace(/。$/, '') || t('system.audio.micPermissionAsk'),
    }),
    permission: 'microphone',
    status,
  }),
  // Here the permission request has let the start go on, and only the module's own check says no,
  // so the status is set by hand.
  micSwitchedOff: () => ({
    code: 'PERMISSION_MIC',
    message: t('system.audio.micDisabledWin'),
    permission: 'microphone',
    status: 'denied',
  }),
  micUnchecked: () => ({ code: 'PERMISSION_CHECK', message: t('system.audio.micCheckFailed') }),
  micClosed: (platform: string) => ({
    code: 'INPUT_CAPTURE_FAILED',
    message: t(platform === 'win32' ? 'system.audio.micBlocked' : 'system.audio.micFailed'),
  }),
  practiceMicClosed: () => ({
    code: 'INPUT_CAPTURE_FAILED',
    message: t('system.audio.micFailedShort'),
  }),
  screenRefused: (status: PermissionStatus) => ({
    code: 'PERMISSION_SCREEN',
    message: t('system.audio.systemAudioDenied'),
    permission: 'screen',
    status,
  }),
  outputClosed: (platform: string) => ({
    code: 'OUTPUT_CAPTURE_FAILED',
    message: t(
      platform === 'win32' ? 'system.audio.loopbackFailed' : 'system.audio.systemCaptureFailed',
    ),
  }),
  /** The default has taken the place of the chosen device. */
  replaced: (kind: DeviceKind) => ({
    code: kind === 'input' ? 'INPUT_CAPTURE_FAILED' : 'OUTPUT_CAPTURE_FAILED',
    message: t(`audio.picker.${kind}OpenFailed`),
  }),
} satisfies Record<string, (detail: never) => SttErrorEvent>;

/**
 * A refused screen permission counts as output although its code doesn't say so. Whatever isn't
 * known to concern the output becomes input, even a missing module, which stops both sides.
 */
export function captureErrorOf(failure: SttErrorEvent): CaptureError {
  const isOutput = failure.permission === 'screen' || failure.code === 'OUTPUT_CAPTURE_FAILED';
  return { kind: isOutput ? 'output' : 'input', ...failure };
}
