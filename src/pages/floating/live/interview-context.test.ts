/*
 * Checks which context a page gets when the reply to its question and a pushed event compete: an
 * event that comes first makes the reply void, and after leaving neither arrives.
 */
import { expect, test } from 'vitest';
import type { AppBridge } from '#shared/bridge/app-bridge';
import { subscribeInterviewContext } from './interview-context';

test.each([
  ['the reply, when nothing else happens', [], ['asked']],
  ['only the event that came before the reply', ['event'], ['told']],
  ['nothing once it has left', ['leave', 'event'], []],
])('a page gets %s', async (_what, meanwhile, expected) => {
  const applied: string[] = [];
  const listeners = new Set<(context: object) => void>();
  // Only `on` and `invoke` are provided, hence the cast.
  const bridge = {
    on: (_name: string, listener: (context: object) => void) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    invoke: async () => ({ interviewId: 'asked' }),
  } as unknown as AppBridge;

  const leave = subscribeInterviewContext(bridge, (context) =>
    applied.push(context?.interviewId ?? 'none'),
  );
  // These steps run before any await, so the reply is still outstanding.
  for (const step of meanwhile) {
    if (step === 'leave') leave();
    else for (const listener of listeners) listener({ interviewId: 'told' });
  }
  // Gives the reply its turn before the result is compared.
  await Promise.resolve();

  expect(applied).toEqual(expected);
});
