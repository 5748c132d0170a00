/*
 * Checks which reports get through and how often, with times passed in as numbers so that no clock
 * is needed.
 */
import { expect, test, vi } from 'vitest';
import { allowPreflightReport, parsePreflightReport } from './preflight-report';

vi.mock('electron', () => ({ app: {} }));
vi.mock('../config/load-config', () => ({ appConfig: {} }));

const report = { check: 'server', result: 'late-pass', duration: 'over-10s' };

test.each([
  [{ ...report, phone: '13812345678' }, report],
  [{ ...report, result: 'fail' }, undefined],
  [{ ...report, duration: undefined }, undefined],
  [{ ...report, check: 'constructor' }, undefined],
  [[report], undefined],
  [null, undefined],
])('of %j goes on %j', (input, kept) => {
  expect(parsePreflightReport(input)).toEqual(kept);
});

test('each outcome is passed on three times a minute at most', () => {
  // The minute slides: at 60_000 the pass at 0 no longer counts, so there is room for one, and
  // 60_001 must wait. Refused tries at 30_000 and 59_999 use up nothing.
  const timesMs = [0, 10_000, 20_000, 30_000, 59_999, 60_000, 60_001, 70_000];
  expect(timesMs.filter((ms) => allowPreflightReport('server:slow', ms))).toEqual([
    0, 10_000, 20_000, 60_000, 70_000,
  ]);
  expect(allowPreflightReport('account:slow', 30_000)).toBe(true);
});
