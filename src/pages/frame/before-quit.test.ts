/*
 * Checks what quitting and signing out wait for, on a stopped clock and with promises that the
 * tests settle by hand.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { endBeforeQuit, finishBeforeQuit, finishBeforeSignOut, followQuit } from './before-quit';
import { FakeCore } from './testing/fake-core';
import { stopTime } from './testing/stop-time';

test('quitting leaves the field, and waits for its save and the one that has waited for that', async () => {
  const core = new FakeCore();
  const pass = stopTime();
  const ends: (() => void)[] = [];
  const save = () => finishBeforeQuit(new Promise<void>((resolve) => void ends.push(resolve)));
  const field = document.body.appendChild(document.createElement('input'));
  // The second save begins only when the first is done, so it doesn't exist yet when quitting
  // starts to wait.
  field.addEventListener('blur', () => void save().then(save));
  field.focus();
  const isFinished = async (): Promise<boolean> => {
    await pass(100);
    return core.heard.some(([name]) => name === 'quit:finished');
  };

  const stopFollowing = followQuit();
  core.tell('quit:finish');
  const steps = [await isFinished()];
  for (const at of [0, 1]) {
    // `ends[1]` is there only after the first save has ended and time has passed, hence the check
    // between the two.
    ends[at]?.();
    steps.push(await isFinished());
  }
  expect(steps).toEqual([false, false, true]);
  stopFollowing();
  field.remove();
});

test('a sign-out that has waited long enough ends nothing that begins after it', async () => {
  const pass = stopTime();
  // The promise's executor runs at once, so by the next line this is the real `resolve`.
  let answer = (): void => {};
  const slow = finishBeforeQuit(new Promise<void>((resolve) => (answer = resolve)));
  const signedOut = finishBeforeSignOut();
  // The sign-out is over by now, though `slow` is still open.
  await pass(2500);
  await signedOut;

  const end = vi.fn(async () => {});
  // Registered only after the sign-out, so the late answer of `slow` must not set it off.
  onTestFinished(endBeforeQuit(end));
  answer();
  await slow;
  await pass(1000);
  expect(end).not.toHaveBeenCalled();
});
