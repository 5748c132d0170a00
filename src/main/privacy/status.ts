import { release } from 'node:os';
import { isRecord } from '#shared/base/is-record';
import type { PermissionKind } from '#shared/permissions/permission';
import {
  buildPrivacyStatus,
  contentProtectionSupportFor,
  type PrivacyStatus,
} from '#shared/privacy/privacy-status';
import { answer } from '../bridge/answer';
import { queryOsAutoLaunch } from '../config/login-item';
import { checkPermission } from '../permissions/permissions';
import { getPrefs } from '../prefs/prefs-bridge';
import { systemClock } from '../time/system-clock';
import { contentProtectionEnabled } from './content-protection';

/** How well the candidate is protected at this moment; built anew each time, and never failing. */
export function getPrivacyStatus(microphones: number | null = null): PrivacyStatus {
  const { app, appearance, screenshot } = getPrefs();
  const { platform } = process;
  return buildPrivacyStatus(
    {
      platform,
      contentProtection: contentProtectionEnabled(),
      contentProtectionSupport: contentProtectionSupportFor(platform, release()),
      autoCapture: screenshot.autoCaptureEnabled,
      microphone: permissionStatus('microphone'),
      ...(microphones !== null && { microphoneDevice: microphones > 0 ? 'present' : 'missing' }),
      // On macOS, hearing what others say takes the right to record the screen.
      systemAudio: permissionStatus('screen'),
      autoLaunch: queryOsAutoLaunch() ?? app.autoLaunch,
      alwaysOnTop: appearance.alwaysOnTop,
      mainAlwaysOnTop: app.mainAlwaysOnTop === true,
    },
    systemClock.now(),
  );
}

export function registerPrivacyIPC(countMicrophones: () => Promise<number | null>): void {
  answer('privacy:status', {
    read: [(options) => ({ checkDevice: isRecord(options) && options.checkDevice === true })],
    reply: async (options) =>
      getPrivacyStatus(options?.checkDevice ? await countMicrophones() : null),
  });
}

function permissionStatus(kind: PermissionKind): string {
  try {
    return checkPermission(kind).status;
  } catch {
    return 'unknown';
  }
}
