/*
 * Turns an unknown reply into feedback capabilities, where whatever is not plainly granted counts
 * as off.
 */
import type { FeedbackCapabilities } from '#shared/api/capabilities';
import { isRecord } from '#shared/base/is-record';

/**
 * Frozen because callers share this one object.
 */
export const FEEDBACK_CAPS_OFF: FeedbackCapabilities = Object.freeze({
  v2: false,
  satisfaction: false,
  unreadReplies: 0,
  showcase: false,
});

export function normalizeFeedbackCapabilities(raw: unknown): FeedbackCapabilities {
  if (!isRecord(raw)) return FEEDBACK_CAPS_OFF;
  const v2 = raw.v2 === true;
  const unread = Number.isFinite(raw.unreadReplies) ? Number(raw.unreadReplies) : 0;
  // Unread replies and the showcase depend on `v2`; satisfaction does not. With `v2`, 2.7 unread
  // becomes 2, while -3 and the string "5" become 0.
  return {
    v2,
    satisfaction: raw.satisfaction === true,
    unreadReplies: v2 ? Math.max(0, Math.floor(unread)) : 0,
    showcase: v2 && raw.showcase === true,
  };
}
