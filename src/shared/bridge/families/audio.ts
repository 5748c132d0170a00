/*
 * Declares what pages and the core say to each other about sound, as names with typed rows. A
 * request row gives the argument tuple first and the reply second, and each one here is open to
 * any page. Levels, frames and microphone trouble travel as events, which have arguments but no
 * reply.
 */
import type {
  AudioDevice,
  AudioLevelEvent,
  AudioState,
  CaptureError,
  DeviceKind,
  InterviewerFramesEvent,
} from '#shared/audio/capture';
import type { SttChannel } from '#shared/audio/channel';
import type { LoopbackDiagSnapshot } from '#shared/audio/loopback-diagnostics';
import type { MicIssue } from '#shared/audio/mic-issue';
import { anyPage, event } from '#shared/bridge/rows';

/** Devices, levels and what is wrong with the sound. */
export const audio = {
  requests: {
    'audio:devices': anyPage<[], Record<DeviceKind, AudioDevice[]>>(),
    /** It can be `ok` with an error: the system output is heard, and the microphone isn't. */
    'audio:start-preview': anyPage<
      [
        devices?: {
          /**
           * These fields may be missing or be passed as undefined, also under exact optional
           * types, so a caller can hand on a choice that hasn't been made.
           */
          inputUid?: string | undefined;
          outputUid?: string | undefined;
          micOnly?: boolean | undefined;
        },
      ],
      { ok: boolean; error?: CaptureError | null }
    >(),
    'audio:stop-preview': anyPage<[], { ok: true }>(),
    'audio:switch-device': anyPage<
      [choice: { kind: DeviceKind; deviceUid?: string | undefined }],
      { ok: boolean; error?: 'invalid kind' }
    >(),
    'audio:state': anyPage<[], AudioState>(),
    'audio:loopback-diagnostics': anyPage<[], LoopbackDiagSnapshot | null>(),
  },
  messages: {},
  events: {
    /** Dormant: no page listens. */
    'audio:speaking-side': event<[{ speaker: SttChannel }]>(),
    'audio:mic-issue': event<[MicIssue]>(),
    'audio:interviewer-frames': event<[InterviewerFramesEvent]>(),
    'audio:input-level': event<[AudioLevelEvent]>(),
    'audio:output-level': event<[AudioLevelEvent]>(),
  },
};
