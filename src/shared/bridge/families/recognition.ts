import type { SttErrorEvent } from '#shared/audio/capture';
import { event } from '#shared/bridge/rows';

/** The words that are heard, and how recognition fares. */
export const recognition = {
  requests: {},
  messages: {},
  events: {
    'stt:status': event(),
    'stt:error': event<[SttErrorEvent]>(),
    'stt:transcript': event(),
  },
};
