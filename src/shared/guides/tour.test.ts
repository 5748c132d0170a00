import { expect, test } from 'vitest';
import type { PermissionStatus } from '#shared/permissions/permission';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { trapFocusIndex } from './keys';
import { micAction, screenAction } from './setup';
import {
  anchorVisible,
  floatingGuideMode,
  maskGapOffset,
  tallPlacement,
  waitForAnchor,
} from './tour';

test('the tour needs 680 by 480', () => {
  expect([
    floatingGuideMode(680, 480),
    floatingGuideMode(679, 600),
    floatingGuideMode(900, 479),
  ]).toEqual(['full', 'strip', 'strip']);
});

test.each([
  ['at the window’s edge', { left: 2.7, top: 40, width: 20, height: 20 }, true, undefined, [2, 6]],
  ['tall, at the left', { left: 0, top: 60, width: 280, height: 241 }, true, 'right', [0, 6]],
  ['tall, at the right', { left: 280, top: 60, width: 400, height: 241 }, true, 'left', [6, 6]],
  [
    'scrolled just out of sight',
    { left: 9, top: -20, width: 20, height: 20 },
    false,
    undefined,
    [6, 0],
  ],
  ['hidden', { left: 9, top: 9, width: 0, height: 0 }, false, undefined, [6, 6]],
])('an anchor that is %s', (_, rect, ...expected) => {
  expect([
    anchorVisible(rect, 680, 480),
    tallPlacement(rect, 680, 480),
    maskGapOffset(rect),
  ]).toEqual(expected);
});

test('an anchor is looked for until the very end of its time, unless the wait is called off', async () => {
  const clock = new FakeClock();
  const beganMs = clock.now();
  const story: unknown[] = [];
  const wait = () =>
    waitForAnchor({
      clock,
      timeoutMs: 250,
      probe: () => story.push(clock.now() - beganMs) < 0,
      onReady: () => story.push('ready'),
      onMissing: () => story.push('missing'),
    });
  wait();
  await clock.advance(1000);
  wait()();
  await clock.advance(1000);
  expect(story).toEqual([0, 100, 200, 250, 'missing', 1000]);
});

test('Tab goes round in a card', () => {
  const presses = [
    [2, false],
    [0, true],
    [1, false],
    [-1, true],
    [-1, false],
  ] as const;
  expect(presses.map(([active, shift]) => trapFocusIndex(3, active, shift))).toEqual([
    0,
    2,
    undefined,
    2,
    0,
  ]);
});

test.each<[PermissionStatus, ...string[]]>([
  ['granted', 'done', 'done', 'done'],
  ['not-determined', 'request', 'done', 'request'],
  ['unknown', 'request', 'done', 'open-settings'],
  ['denied', 'open-settings', 'open-settings', 'open-settings'],
  ['restricted', 'blocked', 'blocked', 'blocked'],
])('what to do about a permission that is %s', (status, ...expected) => {
  expect([micAction(status, 'mac'), micAction(status, 'win'), screenAction(status, 'mac')]).toEqual(
    expected,
  );
});
