/*
 * Checks when an interview counts as stale: once its ending has taken 15 seconds, where one
 * millisecond less is still fine, or when its floating window is missing although it is no longer
 * starting.
 */
import { expect, test } from 'vitest';
import { staleInterviewReason } from '#shared/interview/stale';

const nowMs = 100_000;
const alive = { active: true, starting: false, floatingOpen: true, nowMs };

test.each([
  { life: 'runs', facts: alive, reason: undefined },
  { life: 'ends', facts: { ...alive, endStartedAtMs: nowMs - 14_999 }, reason: undefined },
  { life: 'can’t end', facts: { ...alive, endStartedAtMs: nowMs - 15_000 }, reason: 'end-stuck' },
  { life: 'lost its window', facts: { ...alive, floatingOpen: false }, reason: 'no-floating' },
  {
    life: 'waits for its window',
    facts: { ...alive, floatingOpen: false, starting: true },
    reason: undefined,
  },
])('an interview that $life: $reason', ({ facts, reason }) => {
  expect(staleInterviewReason(facts)).toBe(reason);
});
