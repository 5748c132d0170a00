import { buildPrivacyStatus, type PrivacyStatus, type PrivacyStatusInput } from '../privacy-status';

/** For tests: the status of a Mac on which all is well, but for what is given. */
export function fakePrivacy(facts: Partial<PrivacyStatusInput> = {}, nowMs = 0): PrivacyStatus {
  return buildPrivacyStatus(
    {
      platform: 'darwin',
      contentProtection: true,
      contentProtectionSupport: 'full',
      autoCapture: false,
      microphone: 'granted',
      systemAudio: 'granted',
      autoLaunch: false,
      alwaysOnTop: true,
      mainAlwaysOnTop: false,
      ...facts,
    },
    nowMs,
  );
}
