/*
 * Checks that a start given up is reported and ends with code 1, even where the error box itself
 * throws.
 */
import { expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { reportException } from '../reports/report-error';
import { Departure } from './departure';
import { giveUpStart } from './failed-start';

/**
 * Hoisted, because vi.mock is moved above the imports and its factory needs this function by then.
 */
const showErrorBox = vi.hoisted(() => vi.fn());
vi.mock('electron', () => ({ dialog: { showErrorBox } }));
vi.mock('../reports/report-error', () => ({ reportException: vi.fn() }));

test('a start that fails is reported, told and ended, with a desktop or without one', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  showErrorBox.mockImplementation(() => {
    throw new Error('no display');
  });
  const exit = vi.fn();
  const error = new Error('no keyboard');

  giveUpStart(new Departure([], exit, new FakeClock()), 'shortcuts', error);

  // The exit hangs on the promise of the cleanup, so even without any steps it comes only after
  // giveUpStart has returned.
  await vi.waitFor(() => expect(exit).toHaveBeenCalledWith(1));
  expect(showErrorBox).toHaveBeenCalledWith(
    'Quorvel 无法启动',
    expect.stringMatching(/no keyboard$/),
  );
  expect(reportException).toHaveBeenCalledWith('startup_failed', error, { step: 'shortcuts' });
});
