/*
 * Checks crash reports and product events for their form and reports the server's health. Nothing
 * is stored: a well-formed report gets an empty success, a malformed one a 400.
 */
import { record, text } from '../body';
import { type Area, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';

const MESSAGE_MAX = 512;
const STACK_MAX = 10_240;
const EVENTS_MAX = 20;

export function system({ sessions }: World) {
  const endpoints: Endpoints = {
    // Both reports are only checked: whoever wants to see them reads the log of requests.
    'POST /system/client-error': ({ body }): void => {
      for (const member of ['kind', 'platform', 'appVersion']) text(body, member);
      const { message, stack = '' } = record(body);
      // Length is counted in UTF-16 units, so most emoji count as two. A missing stack passes as
      // an empty text, but a null one is refused.
      const fits = (value: unknown, max: number): boolean =>
        typeof value === 'string' && value.length <= max;
      if (!fits(message, MESSAGE_MAX) || !fits(stack, STACK_MAX)) {
        throw new Refusal(400, 'message or stack is missing or too long');
      }
    },

    'POST /product-events': (call): void => {
      // Called for its refusal alone: product events need a session, client errors don't.
      sessions.callerOf(call);
      for (const member of ['platform', 'appVersion']) text(call.body, member);
      const { events } = record(call.body);
      if (!Array.isArray(events) || events.length === 0 || events.length > EVENTS_MAX) {
        throw new Refusal(400, `events must be a list of 1 to ${EVENTS_MAX}`);
      }
      // One bad event refuses the whole batch.
      for (const event of events) {
        text(event, 'name');
        record(record(event).props);
        if (!Number.isInteger(record(event).at))
          throw new Refusal(400, 'at must be a whole number');
      }
    },

    'GET /system/health': () => ({ status: 'ok' }),
  };
  return { endpoints } satisfies Area;
}
