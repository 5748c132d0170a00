import { productEvents } from '../../frame/api/product-events/product-events';
import type { ProductEventName, ProductEventProps } from '../../frame/api/product-events/schema';

/** Dormant: while this is off, nothing is counted of a practice session. */
const PRACTICE_SESSION_EVENTS_ENABLED = false;

export type PracticeEndReason = ProductEventProps<'practice.session_ended'>['reason'];

/** Counts how one session went: each kind of event at most once. */
export function practiceSessionEvents(
  enabled = PRACTICE_SESSION_EVENTS_ENABLED,
): typeof productEvents.track {
  const told = new Set<ProductEventName>();
  return (name, ...props) => {
    if (!enabled || told.has(name)) return;
    if (name === 'practice.silence_hint_action' && !told.has('practice.silence_hint_shown')) return;
    told.add(name);
    productEvents.track(name, ...props);
  };
}
