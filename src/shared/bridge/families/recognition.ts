import type { SttErrorEvent } from '#shared/audio/capture';
import { event } from '#shared/bridge/rows';
import type { TranscriptDrain } from '#shared/interview/transcript-drain';
import type { SttStatus } from '#shared/recognition/status';
import type { TranscriptEvent } from '#shared/recognition/transcript-event';

/** The words that are heard, and how recognition fares. */
export const recognition = {
  requests: {},
  messages: {},
  events: {
    'stt:status': event<[SttStatus]>(),
    'stt:error': event<[SttErrorEvent]>(),
    'stt:transcript': event<[TranscriptEvent | TranscriptDrain]>(),
  },
};
