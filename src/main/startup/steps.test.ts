import { expect, test } from 'vitest';
import { runStartSteps } from './steps';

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
