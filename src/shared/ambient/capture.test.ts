/*
 * Takes one capture state through two overlapping reasons and checks that the callback hears only
 * the first arrival and the last departure.
 */
import { expect, test, vi } from 'vitest';
import { createCaptureState } from './capture';

test('silence is announced when its first reason comes and when its last one goes', () => {
  const announced = vi.fn();
  const state = createCaptureState(announced);

  expect(state.set('pipeline', true)).toBe(true);
  expect(state.set('interview', true)).toBe(false);
  // The reasons come sorted, although 'pipeline' was set first.
  expect(state.snapshot()).toEqual({ active: true, reasons: ['interview', 'pipeline'] });
  expect(state.set('pipeline', false)).toBe(false);
  expect(state.set('pipeline', false)).toBe(false);
  expect(state.set('interview', false)).toBe(true);

  expect(announced.mock.calls).toEqual([
    [{ active: true, reasons: ['pipeline'] }],
    [{ active: false, reasons: [] }],
  ]);
});
