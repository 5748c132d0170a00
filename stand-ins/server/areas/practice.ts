import type { PracticeCapabilities } from '#shared/api/capabilities';
import type { Area } from '../routes';
import type { World } from '../world';

/** Practice sessions and their reports. */
export function practice({ sessions }: World) {
  return {
    endpoints: {
      'GET /practice/capabilities': (call): PracticeCapabilities => {
        sessions.callerOf(call);
        return {
          enabled: false,
          ttsEnabled: false,
          limits: { questionCounts: [3, 5, 8] },
        };
      },
    },
  } satisfies Area;
}
