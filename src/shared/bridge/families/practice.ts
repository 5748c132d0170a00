import type {
  PracticeCaptureErrorEvent,
  PracticeLevelEvent,
  PracticeSpeechEvent,
} from '#shared/audio/practice-capture';
import { event, mainWindow } from '#shared/bridge/rows';
import type { InterviewActiveChange } from '#shared/interview/live-state';
import type {
  PracticeAttachRequest,
  PracticeAttachResult,
  PracticeCaptureRequest,
  PracticeCaptureResult,
  PracticeEndRequest,
  PracticeEndResult,
  PracticeExpiredEvent,
} from '#shared/practice/core-link';
import type { PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';

/** A practice session and its microphone. */
export const practice = {
  requests: {
    'practice:attach': mainWindow<[PracticeAttachRequest], PracticeAttachResult>(),
    'practice:start-capture': mainWindow<[PracticeCaptureRequest], PracticeCaptureResult>(),
    'practice:listen': mainWindow<[{ on: boolean }], { ok: true }>(),
    'practice:user-action': mainWindow<[], { ok: true }>(),
    'practice:reset-turn': mainWindow<[{ said: string }], { ok: true }>(),
    // Completes when all that was said has been told. What takes longer is given up, and never told.
    'practice:finish-words': mainWindow<[{ withinMs: number }], { ok: true }>(),
    'practice:stop-capture': mainWindow<[], { ok: true }>(),
    'practice:end': mainWindow<[PracticeEndRequest], PracticeEndResult>(),
    /** All but those that are held up, which still wait for their last answer. */
    'practice:replay-ends': mainWindow<
      [which: { token: string; ownerId: string; heldUp: string[] }],
      { pending: number }
    >(),
  },
  messages: {},
  events: {
    'practice:transcript': event<[PartialEvent | SentenceEvent]>(),
    'practice:speech-edge': event<[PracticeSpeechEvent]>(),
    'practice:mic-level': event<[PracticeLevelEvent]>(),
    'practice:capture-error': event<[PracticeCaptureErrorEvent]>(),
    'practice:turn-ended': event<[]>(),
    // The window was closed to the tray: its page saves the answer in hand, and asks for the end.
    'practice:put-away': event<[]>(),
    /** From its start to its end. */
    'practice:active': event<[InterviewActiveChange]>(),
    'practice:expired': event<[PracticeExpiredEvent]>(),
  },
};
