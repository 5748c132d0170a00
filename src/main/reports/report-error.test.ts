import { beforeEach, expect, test, vi } from 'vitest';
import { reportError, reportException } from './report-error';
import { describeThrown, RecentReports } from './report-rules';

const posted = vi.hoisted((): { url: string; init: RequestInit }[] => []);

vi.mock('electron', () => ({
  app: {
    isPackaged: false,
    getAppPath: () => '/nowhere',
    getVersion: () => '4.2.0',
    whenReady: async () => {},
  },
  net: {
    async fetch(url: string, init: RequestInit) {
      posted.push({ url, init });
      throw new TypeError('fetch failed');
    },
  },
}));
vi.mock('../config/load-config', () => ({
  appConfig: { apiBase: 'https://quorvel.example/api/v1', version: '0.0.0' },
}));

const bodies = () => posted.map(({ init }) => JSON.parse(String(init.body)));

beforeEach(() => {
  posted.length = 0;
});

test('a failure is posted as one small record, and the server being away harms nobody', async () => {
  const error = new Error('m'.repeat(600));
  error.stack = 's'.repeat(20_000);
  reportException('main_uncaught', error);

  await vi.waitFor(() => expect(posted).toHaveLength(1));
  expect(posted[0]?.url).toBe('https://quorvel.example/api/v1/system/client-error');
  expect(posted[0]?.init).toMatchObject({
    method: 'POST',
    credentials: 'omit',
    headers: { 'Content-Type': 'application/json' },
  });
  expect(bodies()).toEqual([
    {
      kind: 'main_uncaught',
      message: 'm'.repeat(512),
      stack: 's'.repeat(10_240),
      context: { internal: true },
      platform: process.platform,
      appVersion: '4.2.0',
    },
  ]);
});

test('no token and no user name leaves with a report, wherever it stands', async () => {
  const token = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiI3In0.b7Qx-2f_9aZ';
  const error = new Error(`${'m'.repeat(500)} ${token}`);
  error.stack = `Error\n  at fetch (Bearer ${token})\n  at /Users/zhangsan/app/index.js`;
  const session = { refreshToken: 'r-5f1c0d', headers: [`Bearer ${token}`] };
  reportException('auto_update', error, { session });
  reportException('auto_update', `${'t'.repeat(500)} Bearer 0123456789abcdef`);

  await vi.waitFor(() => expect(posted).toHaveLength(2));
  const sent = posted.map(({ init }) => init.body).join();
  expect(sent).toContain('Bearer [token]');
  expect(sent).not.toMatch(/eyJ|r-5f1c0d|0123|zhangsan/);
});

test('a context that cannot be written costs the report, not the caller', async () => {
  const context: Record<string, unknown> = {};
  context.self = context;
  expect(() => reportError({ kind: 'loop', message: 'x', context })).not.toThrow();
  await Promise.resolve();
  expect(posted).toEqual([]);
});

test('a failure that repeats itself is sent once a second', () => {
  const recent = new RecentReports();
  const failure = { kind: 'stt', message: `${'same beginning '.repeat(5)}, path 1` };
  const sent = [0, 500, 1000, 1500, 2000].filter((ms) => recent.admit(failure, ms));
  expect(sent).toEqual([0, 1000, 2000]);

  const sameStart = { kind: 'stt', message: `${'same beginning '.repeat(5)}, path 2` };
  expect(recent.admit(sameStart, 2010)).toBe(false);
  expect(recent.admit({ ...sameStart, kind: 'audio' }, 2010)).toBe(true);
});

test.each([
  [new TypeError(''), 'TypeError'],
  [Object.assign(new Error(), { message: 404 }), '404'],
  ['plain text', 'plain text'],
  [{ code: 7 }, '{"code":7}'],
  [undefined, 'undefined'],
  [10n, '10'],
  [Object.create(null), '{}'],
  [Object.assign(Object.create(null), { big: 10n }), '[object Object]'],
])('whatever is thrown has a text: %#', (thrown, message) => {
  expect(describeThrown(thrown).message).toBe(message);
});
