import type { FeedbackCapabilities } from '#shared/api/capabilities';
import type { Area } from '../routes';
import type { World } from '../world';

/** What people tell the makers, and the replies. */
export function feedback({ sessions }: World) {
  return {
    endpoints: {
      'GET /feedbacks/capabilities': (call): FeedbackCapabilities => {
        sessions.callerOf(call);
        return {
          v2: false,
          satisfaction: false,
          unreadReplies: 0,
          showcase: false,
        };
      },
    },
  } satisfies Area;
}
