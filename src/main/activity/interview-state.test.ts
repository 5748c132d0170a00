import { expect, test, vi } from 'vitest';
import { isInterviewActive, onInterviewStateChange, setInterviewActive } from './interview-state';

const told = vi.hoisted(() => [] as unknown[]);
vi.mock('../bridge/tell', () => ({ tellAll: (...event: unknown[]) => told.push(event) }));

test('everybody hears of a change once, whoever of them fails', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const heard: boolean[] = [];
  onInterviewStateChange(() => {
    throw new Error('broken listener');
  });
  const stop = onInterviewStateChange((active) => heard.push(active));

  setInterviewActive(true);
  setInterviewActive(true);
  setInterviewActive(false);
  stop();
  setInterviewActive(true);

  expect(heard).toEqual([true, false]);
  expect(told).toEqual([
    ['interview:active', { active: true }],
    ['interview:active', { active: false }],
    ['interview:active', { active: true }],
  ]);
  expect(isInterviewActive()).toBe(true);
});
