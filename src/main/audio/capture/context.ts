import type { AudioMode, CaptureError, DeviceKind } from '#shared/audio/capture';
import type { MicIssueKind } from '#shared/audio/mic-issue';
import type { PermissionCheckResult, PermissionKind } from '#shared/permissions/permission';
import type { Clock } from '#shared/time/clock';
import type { LiveContext } from '../../activity/live-context';
import type { RecognitionRuns } from '../runs/recognition-runs';
import type { NotifyMainWindow } from '../runs/run';
import type { LoadedCapture } from './native-module';

export const CHANNEL_OF = { input: 'me', output: 'interviewer' } as const;

export interface AudioPipelineOptions {
  readonly clock: Clock;
  readonly platform: string;
  readonly live: LiveContext;
  readonly runs: RecognitionRuns;
  readonly notifyAllWindows: LiveContext['notify'];
  readonly notifyMainWindow: NotifyMainWindow;
  loadCapture(): LoadedCapture | undefined;
  checkPermission(kind: PermissionKind): PermissionCheckResult;
  requestPermission(kind: PermissionKind): Promise<PermissionCheckResult>;
  /** Told before a device opens, which waits for it, and whenever capture has ended. */
  onCapture(running: boolean): Promise<void>;
}

/** What pages can ask about capture. It outlasts a failed start, so that they can. */
export interface CaptureStatus {
  mode: AudioMode;
  /** The empty text is the system's default. */
  uids: Record<DeviceKind, string>;
  micIssue: MicIssueKind | null;
  lastCaptureError: CaptureError | null;
  /** While it is off, a practice hears silence. */
  practiceListening: boolean;
}

/** What the pipeline's owner hands to its parts. */
export interface CaptureContext extends AudioPipelineOptions {
  readonly status: CaptureStatus;
}
