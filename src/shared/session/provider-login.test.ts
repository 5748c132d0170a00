import { describe, expect, test } from 'vitest';
import type { LoginProvider, TicketPollResult } from '#shared/api/session';
import { PendingBinding } from '#shared/session/pending-binding';
import { isProviderPage, PROVIDER_PAGES } from '#shared/session/provider-addresses';
import { formatCountdown, pollTicket } from '#shared/session/ticket-poll';
import { FakeClock } from '#shared/time/testing/fake-clock';

describe('the address of a provider’s page', () => {
  const API = 'https://api.quorvel.example';
  const WECHAT_BACK = `${API}/api/v1/auth/wechat/callback`;
  const GOOD = {
    wechat: { appid: 'wx0123456789ABCDef', scope: 'snsapi_login', response_type: 'code' },
    alipay: { app_id: '2021004100000001', scope: 'auth_user' },
    douyin: { client_key: 'aw7x9k2m', scope: 'user_info', response_type: 'code' },
  };

  function address(provider: LoginProvider, changed: object = {}): string {
    const { origin, path, callbackPath } = PROVIDER_PAGES[provider];
    const query = {
      ...GOOD[provider],
      state: 'a-_'.padEnd(43, '7'),
      redirect_uri: API + callbackPath,
    };
    const pairs = Object.entries({ ...query, ...changed });
    return `${origin}${path}?${pairs.map(([name, value]) => `${name}=${encodeURIComponent(value)}`).join('&')}`;
  }

  test.each<[LoginProvider, string, string?]>([
    ['wechat', `${address('wechat')}#wechat_redirect`],
    ['alipay', address('alipay')],
    ['douyin', address('douyin')],
    [
      'wechat',
      address('wechat', { redirect_uri: 'http://localhost:3000/api/v1/auth/wechat/callback' }),
      'http://localhost:3000',
    ],
  ])('of %s is taken when all of it is right', (provider, url, api = API) => {
    expect(isProviderPage(provider, url, `${api}/api/v2`)).toBe(true);
  });

  test.each<[string, LoginProvider, unknown]>([
    ['none', 'wechat', undefined],
    ['another provider’s', 'douyin', address('alipay')],
    ['without TLS', 'wechat', address('wechat').replace('https', 'http')],
    ['with a user', 'wechat', address('wechat').replace('//', '//me@')],
    ['another page', 'wechat', address('wechat').replace('qrconnect', 'qrconnect/x')],
    ['with a short state', 'wechat', address('wechat', { state: 'a'.repeat(42) })],
    ['back with a query', 'wechat', address('wechat', { redirect_uri: `${WECHAT_BACK}?next=1` })],
    [
      'back to others',
      'wechat',
      address('wechat', { redirect_uri: WECHAT_BACK.replace('quorvel', 'other') }),
    ],
    ['back to two places', 'wechat', `${address('wechat')}&redirect_uri=https://other.example`],
    ['with a fragment', 'alipay', `${address('alipay')}#x`],
    ['with 15 digits', 'alipay', address('alipay', { app_id: '202100410000000' })],
    ['asking for more', 'alipay', address('alipay', { scope: 'auth_user,auth_base' })],
    [
      'back to the wrong callback',
      'alipay',
      address('alipay', { redirect_uri: `${API}/api/v1/auth/oauth/douyin/callback` }),
    ],
    ['with a dash in its key', 'douyin', address('douyin', { client_key: 'aw7x-9k2m' })],
  ])('is refused: %s', (_, provider, url) => {
    expect(isProviderPage(provider, url, `${API}/api/v1`)).toBe(false);
  });
});

describe('the poll of a ticket', () => {
  /** Replies in their order: a status of the ticket, or that of a failure. Then it stays pending. */
  async function watch(replies: (string | number)[], { cancelledAfter = Infinity } = {}) {
    const clock = new FakeClock();
    const askedAt: number[] = [];
    const outcome = pollTicket({
      clock,
      deadlineMs: clock.now() + 120_000,
      isCancelled: () => askedAt.length >= cancelledAfter,
      async poll() {
        const reply = replies[askedAt.push(clock.now()) - 1] ?? 'PENDING';
        if (typeof reply === 'number') throw { status: reply };
        return { status: reply } as TicketPollResult;
      },
    });
    await clock.advance(200_000);
    const waits = askedAt.slice(1).map((at, round) => (at - (askedAt[round] ?? 0)) / 1000);
    return { status: (await outcome).status, waits };
  }

  test('slows down after a minute, and ends with the ticket’s life', async () => {
    expect(await watch([])).toEqual({
      status: 'EXPIRED',
      waits: [...Array(30).fill(2), 2.5, 3, 3.5, 4, 4.5, ...Array(8).fill(5)],
    });
  });

  test.each([
    [[500, 500, 500, 500, 'PENDING', 500, 'BOUND'], 'BOUND', [4, 4, 4, 4, 2, 4]],
    [[500, 502, 500, 500, 503], 'NETWORK', [4, 4, 4, 4]],
    [['PENDING', 404], 'EXPIRED', [2]],
  ])('answered %j comes to %s', async (replies, status, waits) => {
    expect(await watch(replies)).toEqual({ status, waits });
  });

  test('drops a login that arrives after it was called off', async () => {
    expect((await watch(['SUCCESS'], { cancelledAfter: 1 })).status).toBe('CANCELLED');
  });
});

test('a countdown rounds up, and stops at nothing', () => {
  expect([300_000, 61_500, -4000].map(formatCountdown)).toEqual(['5:00', '1:02', '0:00']);
});

test('a binding can be taken up at its own provider, until shortly before it expires', () => {
  const pending = new PendingBinding();
  pending.remember('wechat', 'first', 600, 0);
  expect(pending.resume('alipay', 0)).toBeUndefined();
  expect(pending.resume('wechat', 584_999)).toBe('first');
  expect(pending.resume('wechat', 585_000)).toBeUndefined();

  pending.remember('douyin', 'too short-lived', 15, 0);
  expect([pending.resume('wechat', 0), pending.resume('douyin', 0)]).toEqual([
    undefined,
    undefined,
  ]);
});
