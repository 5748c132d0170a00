/*
 * Checks the two ways of running start steps: one row ends at its first failure, the other goes on
 * whatever its steps do.
 */
import { expect, test, vi } from 'vitest';
import { runLaterSteps, runStartSteps } from './steps';

test('the first step that fails is told, and nothing is built on top of it', () => {
  const diary: string[] = [];
  runStartSteps(
    [
      ['preferences', () => diary.push('preferences')],
      [
        'shortcuts',
        () => {
          throw new Error('no keyboard');
        },
      ],
      ['window', () => diary.push('window')],
    ],
    (step, error) => diary.push(`${step}: ${(error as Error).message}`),
  );
  expect(diary).toEqual(['preferences', 'shortcuts: no keyboard']);
});

test('behind the window a step that fails, at once or later, is told and holds up no other', async () => {
  const begun: string[] = [];
  const failed: string[] = [];
  // The four steps throw, reject, never settle and simply succeed.
  runLaterSteps(
    [
      ['statistics', () => JSON.parse('{')],
      ['reminders', () => Promise.reject(new Error('no key'))],
      ['updates', () => new Promise(() => {})],
      ['warm-up', () => begun.push('warm-up')],
    ],
    (step) => failed.push(step),
  );
  // Looked at without waiting: the last step has begun by the time the call returns, while
  // failures, even that of the step that throws at once, are told a little later.
  expect(begun).toEqual(['warm-up']);
  await vi.waitFor(() => expect(failed).toEqual(['statistics', 'reminders']));
});
