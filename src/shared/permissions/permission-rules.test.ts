/*
 * Tests two rules about starting the application anew: when a hint at a restart is offered, and
 * for which reason a request to restart is refused. Each table starts from a base object that gets
 * through, and a row overrides only the facts that make its case different.
 */
import { expect, test } from 'vitest';
import { RELAUNCH_HINT_WINDOW_MS, shouldOfferRelaunch } from './mac-permission-recover';
import { type RelaunchRequest, relaunchRefusalOf } from './relaunch-refusal';

/**
 * Four seconds have passed since the settings were opened (5000 - 1000), which leaves the hint on.
 */
const back = { platform: 'darwin', status: 'denied', settingsOpenedAt: 1000, now: 5000 } as const;

test.each([
  ['back from the settings, access still missing', {}, true],
  ['exactly half an hour later', { now: 1000 + RELAUNCH_HINT_WINDOW_MS }, true],
  ['a moment after that', { now: 1001 + RELAUNCH_HINT_WINDOW_MS }, false],
  ['the clock was set back meanwhile', { now: 999 }, false],
  ['the settings were never opened', { settingsOpenedAt: undefined }, false],
  ['access is there', { status: 'granted' as const }, false],
  ['the computer is managed', { status: 'restricted' as const }, false],
  ['Windows needs no restart', { platform: 'win32' }, false],
])('%s: hint at a restart %s', (_when, facts, hint) => {
  expect(shouldOfferRelaunch({ ...back, ...facts })).toBe(hint);
});

const mainFrame = { processId: 4, routingId: 1 };
/**
 * The sender's frame is a copy, so the base case passes only because the ids are compared, not the
 * objects.
 */
const request: RelaunchRequest = {
  hasWindow: true,
  senderIsMainWindow: true,
  senderFrame: { ...mainFrame },
  mainFrame,
  interviewActive: false,
};

// Rows with two faults pin the order of the checks: a foreign sender during an interview gives
// 'sender-mismatch'. Two frames without ids don't match either, though both ids are equally
// undefined.
test.each<[Partial<RelaunchRequest>, string | undefined]>([
  [{}, undefined],
  [{ hasWindow: false, senderIsMainWindow: false }, 'no-window'],
  [{ senderIsMainWindow: false, interviewActive: true }, 'sender-mismatch'],
  [{ senderFrame: null }, 'frame-gone'],
  [{ senderFrame: { processId: 4, routingId: 2 } }, 'frame-mismatch'],
  [{ senderFrame: { processId: 5, routingId: 1 } }, 'frame-mismatch'],
  [{ senderFrame: {}, mainFrame: {} }, 'frame-mismatch'],
  [{ interviewActive: true, practiceActive: true }, 'interview-active'],
  [{ practiceActive: true }, 'practice-active'],
])('a restart asked for with %j is refused as %s', (facts, reason) => {
  expect(relaunchRefusalOf({ ...request, ...facts })).toBe(reason);
});
