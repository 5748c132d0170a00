import type { MicIssueKind } from '#shared/audio/mic-issue';
import type { PermissionStatus } from '#shared/permissions/permission';

/** From this level on, the microphone counts as speaking where no model says better. */
export const MIC_SPEECH_RMS_THRESHOLD = 0.005;

/** From this level on, the computer plays something. Windows hands it over behind the volume. */
export function systemSoundRms(platform: string): number {
  return platform === 'win32' ? 0.0005 : 0.005;
}

/** What capture runs for: a live interview, a look at the meters, or a practice. */
export type AudioMode = 'stt' | 'preview' | 'practice';

export type DeviceKind = 'input' | 'output';

export interface AudioDevice {
  /** Where a device is asked for, the empty text means the system's default. */
  uid: string;
  name: string;
  isDefault: boolean;
}

/** Why capture or recognition doesn't work, with a text for the person. */
export interface SttErrorEvent {
  code: string;
  message: string;
  /** With the codes of a missing permission. */
  permission?: 'microphone' | 'screen';
  status?: PermissionStatus;
}

export interface CaptureError extends SttErrorEvent {
  kind: DeviceKind;
}

export interface AudioState {
  micIssue: MicIssueKind | null;
  running: boolean;
  mode: AudioMode;
  inputUid: string;
  outputUid: string;
  lastCaptureError: CaptureError | null;
  /** The interviewer's side has reached a provider in this run. */
  sttConnected: boolean;
  interviewerFramesFlowing: boolean;
}

/** As the capture module reports it: a level from 0 to 1, and a time in seconds. */
export interface AudioLevelEvent {
  rms: number;
  ts: number;
}

export interface InterviewerFramesEvent {
  flowing: boolean;
}
