import { expect, test, vi } from 'vitest';
import {
  allowPreflightReport,
  handlePreflightReport,
  parsePreflightReport,
} from './preflight-report';

const bodies = vi.hoisted((): string[] => []);

vi.mock('electron', () => ({
  app: {
    isPackaged: false,
    getAppPath: () => '/nowhere',
    getVersion: () => '4.2.0',
    whenReady: async () => {},
  },
  net: {
    async fetch(_url: string, { body }: { body: string }) {
      bodies.push(body);
      return new Response();
    },
  },
}));
vi.mock('../config/load-config', () => ({ appConfig: { apiBase: 'https://quorvel.example' } }));

const report = { check: 'server', result: 'late-pass', duration: 'over-10s' } as const;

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
  const timesMs = [0, 10_000, 20_000, 30_000, 59_999, 60_000, 60_001, 70_000];
  expect(timesMs.filter((ms) => allowPreflightReport('server:slow', ms))).toEqual([
    0, 10_000, 20_000, 60_000, 70_000,
  ]);
  expect(allowPreflightReport('account:slow', 30_000)).toBe(true);
});

test('a page that checks again and again is heard three times', async () => {
  for (let times = 0; times < 4; times++) handlePreflightReport(report);
  await vi.waitFor(() => expect(bodies).toHaveLength(3));
  expect(JSON.parse(bodies[0] ?? '')).toEqual({
    kind: 'preflight_event',
    message: 'server:late-pass',
    context: { ...report, internal: true },
    platform: process.platform,
    appVersion: '4.2.0',
  });
});
