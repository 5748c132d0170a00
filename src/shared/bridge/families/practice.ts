import type {
  PracticeCaptureErrorEvent,
  PracticeLevelEvent,
  PracticeSpeechEvent,
} from '#shared/audio/practice-capture';
import { event, mainWindow } from '#shared/bridge/rows';
import type { PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';

/** A practice session and its microphone. */
export const practice = {
  requests: {
    'practice:attach': mainWindow(),
    'practice:start-capture': mainWindow(),
    'practice:listen': mainWindow(),
    'practice:user-action': mainWindow(),
    'practice:reset-turn': mainWindow(),
    'practice:stop-capture': mainWindow(),
    'practice:end': mainWindow(),
    'practice:replay-ends': mainWindow<[login: { token: string; ownerId: string }], unknown>(),
  },
  messages: {},
  events: {
    'practice:transcript': event<[PartialEvent | SentenceEvent]>(),
    'practice:speech-edge': event<[PracticeSpeechEvent]>(),
    'practice:mic-level': event<[PracticeLevelEvent]>(),
    'practice:capture-error': event<[PracticeCaptureErrorEvent]>(),
    'practice:turn-ended': event(),
    'practice:expired': event(),
  },
};
