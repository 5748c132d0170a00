/*
 * Runs whole page sessions against a local server, with a played browser and a fake core. The
 * windows of a test share page storage and the core, while each has its own API client and store,
 * so what one window knows of another has to travel. Tests steer the server's next replies, hold
 * some back with a cue, and then compare three things: the state of a window, the record in
 * storage, and the statuses in the server's log. Much is written or passed on after a call has
 * returned, which is why many checks wait.
 */
import {
  afterAll,
  afterEach,
  beforeAll,
  beforeEach,
  describe,
  expect,
  onTestFinished,
  test,
  vi,
} from 'vitest';
import { lastConfigKey } from '#shared/launch/last-config';
import { SEALED_PREFIX } from '#shared/session/sealed-secret';
import { SESSION_KEY } from '#shared/session/session-key';
import type { Clock } from '#shared/time/clock';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { raw } from '../../../../stand-ins/server/replies';
import { LOGIN, SMS_CODE } from '../../../../stand-ins/server/seed';
import { type RunningServer, startServer } from '../../../../stand-ins/server/server';
import { newCue } from '../../../../stand-ins/server/steering';
import { type Api, createApi } from '../api/api';
import { playBrowser } from '../testing/browser';
import { FakeCore } from '../testing/fake-core';
import { pageClock } from '../time/page-clock';
import { type AuthStore, createPageSession, type PageSession } from './auth-store';

const DAY_MS = 86_400_000;
/**
 * Once the server's time has moved on by this much, it answers the access token with 401, while
 * the refresh token still works.
 */
const TOKEN_LIFE_MS = 7 * DAY_MS;
const OTHER_PHONE = '13800138000';

let server: RunningServer;
let core: FakeCore;
let clock: Clock;
/**
 * Every session opened in a test, so that closeWindows can stop them all.
 */
let open: PageSession[] = [];

beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.close());

beforeEach(() => {
  // Storage and core are new for each test and have to be there before a window opens, since its
  // start reads the stored session.
  playBrowser();
  core = new FakeCore();
  // One test puts a fake clock here, and the next must not inherit it.
  clock = pageClock;
  // One server serves all the tests. They compare whole lists of answers, so each relies on
  // starting with an empty log.
  server.steer.reset();
});
afterEach(closeWindows);

interface TestWindow {
  readonly api: Api;
  readonly session: AuthStore;
  readonly events: PageSession['events'];
}

/** A window of the application; all of them share the page storage and the core. */
async function openWindow(): Promise<TestWindow> {
  const api = createApi(server.url);
  const session = createPageSession(api, clock);
  open.push(session);
  await session.start();
  return {
    api,
    events: session.events,
    // Read anew at each access. Taking session out of the window keeps the state of that moment:
    // its methods go on working, but its fields no longer follow the store.
    get session() {
      return session.useAuthStore.getState();
    },
  };
}

async function signedInWindow(): Promise<TestWindow> {
  const window = await openWindow();
  await window.session.passwordLogin(LOGIN.phone, LOGIN.password);
  // The login returns before its tokens are sealed and written. Without this wait, a second window
  // or a restart could find no session yet.
  await vi.waitFor(() => expect(record().isLoggedIn).toBe(true));
  return window;
}

function closeWindows(): void {
  for (const session of open) session.stop();
  open = [];
}

/** Everything ends at once; what was written down is there at the next start. */
function crash(): void {
  // Read first, because the new browser starts with empty storage. Only this record is carried
  // over; whatever the windows and the old core held in memory is lost.
  const stored = localStorage.getItem(SESSION_KEY) ?? '';
  closeWindows();
  playBrowser();
  localStorage.setItem(SESSION_KEY, stored);
  core = new FakeCore();
}

/**
 * With nothing stored, the fields read as undefined instead of failing, so that the checks can be
 * repeated until the record is there.
 */
const record = () => JSON.parse(localStorage.getItem(SESSION_KEY) ?? '{"state":{}}').state;

/**
 * The statuses for one path, in the order of the log. A request is listed as soon as it arrives,
 * so the length also counts those whose reply is still held back.
 */
const answered = (path: string): (number | null)[] =>
  server.log.filter(({ request }) => request.endsWith(path)).map(({ status }) => status);

/**
 * Never rejects: a failure becomes its message, so a test can start a request now and look at its
 * end later.
 */
const outcome = (request: Promise<unknown>): Promise<string> =>
  request.then(
    () => 'answered',
    (error: Error) => error.message,
  );

test('clearing the cache signs no window out, not even for a moment, nor the next start', async () => {
  const main = await signedInWindow();
  const floating = await openWindow();
  const changes: unknown[] = [];
  // Any sign-out in between would raise this in one of the windows, even if the session came back
  // at once.
  for (const { events } of [main, floating]) events.accountChanged.on((to) => changes.push(to));
  core.answer('app:clear-cache', () => {
    localStorage.clear();
    // Clearing storage from outside a page reaches it as a storage event without a key, and this
    // is that event.
    dispatchEvent(new StorageEvent('storage'));
    return true as const;
  });

  expect([await main.session.clearCache(), changes]).toEqual([true, []]);
  // Only what is in storage survives this, so the next start also proves that the session was
  // written down again after the clearing.
  crash();
  expect((await openWindow()).session.isLoggedIn).toBe(true);
});

describe('when the server no longer takes the token', () => {
  test('three requests at once lead to one refresh, and each is repeated', async () => {
    const { api, session } = await signedInWindow();
    server.steer.passTime(TOKEN_LIFE_MS);

    const names = await Promise.all([1, 2, 3].map(async () => (await api.getProfile()).nickname));

    expect(names).toEqual(['林知夏', '林知夏', '林知夏']);
    expect(answered('/auth/refresh')).toEqual([200]);
    // Each of the three is refused once and then repeated with the new token, and the single
    // refresh lies between the two rounds.
    expect(answered('/user/profile')).toEqual([401, 401, 401, 200, 200, 200]);
    expect(session.isLoggedIn).toBe(true);
  });

  test('a refresh that is cut off signs nobody out, and the next one succeeds', async () => {
    const window = await signedInWindow();
    server.steer.passTime(TOKEN_LIFE_MS);
    // Only this one refresh loses its reply. The three requests share its failure, and the later
    // one refreshes again with the tokens that the window still has.
    server.steer.next('POST /auth/refresh').dropReply();

    const { api } = window;
    expect(await Promise.all([1, 2, 3].map(() => outcome(api.getProfile())))).toEqual([
      '网络异常，请检查网络后重试',
      '网络异常，请检查网络后重试',
      '网络异常，请检查网络后重试',
    ]);
    expect(window.session.isLoggedIn).toBe(true);
    expect(await outcome(api.getProfile())).toBe('answered');
  });

  // 400 and 401 are an answer about the token itself and end the session. The others speak of a
  // timeout, of too many requests or of a gateway, and say nothing about who is signed in.
  test.each([
    { status: 400, isLoggedIn: false },
    { status: 401, isLoggedIn: false },
    { status: 408, isLoggedIn: true },
    { status: 429, isLoggedIn: true },
    { status: 502, isLoggedIn: true },
  ])('a refresh answered with $status leaves isLoggedIn $isLoggedIn', async (expected) => {
    const window = await signedInWindow();
    server.steer.passTime(TOKEN_LIFE_MS);
    server.steer.next('POST /auth/refresh').refuse(expected.status);

    await outcome(window.api.getProfile());

    expect(window.session.isLoggedIn).toBe(expected.isLoggedIn);
  });

  // Neither reply comes from the application's server, so neither may count as new tokens or as a
  // refusal.
  test.each([
    ['a page that another network puts', '<html>请先登录酒店网络</html>'],
    ['a line that a router writes', raw('text/plain', '404 page not found', { status: 404 })],
  ])('%s in place of the new tokens changes nothing', async (_what, reply) => {
    const window = await signedInWindow();
    const before = window.session.token;
    server.steer.passTime(TOKEN_LIFE_MS);
    server.steer.next('POST /auth/refresh').answer(reply);

    await outcome(window.api.getProfile());

    // This rules out a sign-out too, which would have set the token to null.
    expect(window.session.token).toBe(before);
  });

  test('a crash before the new one is written down signs nobody out', async () => {
    const { api } = await signedInWindow();
    server.steer.passTime(TOKEN_LIFE_MS);
    // Sealing never ends, so the renewed tokens stay in memory and the record keeps the old ones.
    core.answer('secret:seal', () => new Promise(() => {}));
    void api.getProfile();
    await vi.waitFor(() => expect(answered('/auth/refresh')).toEqual([200]));
    void api.getPracticeCapabilities();
    await vi.waitFor(() => expect(answered('/practice/capabilities')).toHaveLength(1));

    crash();

    // The record still holds the tokens from before the refresh, and that access token has run
    // out. The request succeeds only if the server takes the old refresh token a second time.
    const restarted = await openWindow();
    expect(await outcome(restarted.api.getProfile())).toBe('answered');
  });

  test('nor the new one, the session ends', async () => {
    const window = await signedInWindow();
    // The repeat with the new token is refused as well. That gives two answers of 401 around one
    // refresh, and no second refresh is tried.
    server.steer.always('GET /user/profile').refuse(401);

    await outcome(window.api.getProfile());

    expect([answered('/user/profile'), answered('/auth/refresh')]).toEqual([[401, 401], [200]]);
    expect(window.session.isLoggedIn).toBe(false);
  });

  // Each case has what happens while the first request is out, then the expected statuses of the
  // profile requests and of the refreshes. In the first case the only refresh is the one made
  // meanwhile, and the request is just repeated. In the second there is neither a repeat nor a
  // refresh.
  test.each<[string, (window: TestWindow) => Promise<unknown>, number[][]]>([
    [
      'has given a new one meanwhile, that is taken',
      ({ session }) => session.refreshTokens(),
      [[401, 200], [200]],
    ],
    [
      'somebody else has signed in meanwhile, nothing is sent in their name',
      async ({ api, session }) => {
        await api.sendSms(OTHER_PHONE);
        await session.smsLogin(OTHER_PHONE, SMS_CODE);
      },
      [[401], []],
    ],
  ])('but %s', async (_what, change, expected) => {
    const window = await signedInWindow();
    const refusal = newCue();
    // The refusal is held back until the cue, so that the change surely comes between the request
    // and its answer.
    server.steer.next('GET /user/profile').until(refusal).refuse(401);

    const late = outcome(window.api.getProfile());
    await change(window);
    refusal.give();
    await late;

    expect([answered('/user/profile'), answered('/auth/refresh')]).toEqual(expected);
    expect(window.session.isLoggedIn).toBe(true);
  });

  test('a late refusal leaves whoever has signed in since alone', async () => {
    const { api, session } = await signedInWindow();
    server.steer.passTime(TOKEN_LIFE_MS);
    const refusal = newCue();
    server.steer.next('POST /auth/refresh').until(refusal).refuse(401);

    const late = outcome(api.getProfile());
    // The refresh has to be with the server before the logout, or there would be no late refusal
    // to test.
    await vi.waitFor(() => expect(answered('/auth/refresh')).toHaveLength(1));
    session.logout();
    await api.sendSms(OTHER_PHONE);
    await session.smsLogin(OTHER_PHONE, SMS_CODE);
    refusal.give();
    await late;

    // The stored number is masked, 13800138000 becoming 138****8000, so this is the record of the
    // second person, untouched by the refusal meant for the first.
    await vi.waitFor(() => expect(record().user?.phone).toBe('138****8000'));
  });

  test('keeps what a person chose last for the same person alone, unless they asked for it', async () => {
    const { api, session } = await signedInWindow();
    const key = lastConfigKey(record().user?.id ?? '');
    const isKept = (): boolean => localStorage.getItem(key) !== null;
    localStorage.setItem(key, '{}');
    // The session ends without the person asking for it, so the choice waits to see who signs in
    // next.
    session.handleUnauthorized();
    await session.passwordLogin(LOGIN.phone, LOGIN.password);
    expect(isKept()).toBe(true);

    session.handleUnauthorized();
    await api.sendSms(OTHER_PHONE);
    await session.smsLogin(OTHER_PHONE, SMS_CODE);
    expect(isKept()).toBe(false);

    // The key is still that of the first person while the second one is signed in, so the logout
    // clears more than the choice of whoever leaves.
    localStorage.setItem(key, '{}');
    session.logout();
    expect(isKept()).toBe(false);
  });

  test('because the account signed in elsewhere, people are told so, once', async () => {
    const window = await signedInWindow();
    server.steer.next('*').refuse(401, { errorCode: 'SESSION_REPLACED' });

    await outcome(window.api.getProfile());
    // The session has already ended here, and a second call must not say it again: the exact text
    // below would not match a message shown twice.
    window.session.handleUnauthorized();

    expect(window.session).toMatchObject({ isLoggedIn: false, token: null, user: null });
    // A session replaced elsewhere ends at the first refusal, without a try to renew it.
    expect(answered('/auth/refresh')).toEqual([]);
    await vi.waitFor(() =>
      expect(document.body.textContent).toBe('您的账号已在其他设备登录，本设备已下线'),
    );
  });
});

describe('several windows', () => {
  test('follow a login, a renewal and a logout of any of them', async () => {
    const floating = await openWindow();
    const main = await signedInWindow();
    // The window was open before the login, so it gets the token without starting anew.
    await vi.waitFor(() => expect(floating.session.token).toBe(main.session.token));

    expect(await floating.session.refreshTokens()).toEqual({ kind: 'renewed' });
    await vi.waitFor(() => expect(main.session.token).toBe(floating.session.token));

    main.session.logout();
    await vi.waitFor(() => expect(floating.session.isLoggedIn).toBe(false));
  });

  test('ask for new tokens once between them', async () => {
    const main = await signedInWindow();
    const floating = await openWindow();
    server.steer.passTime(TOKEN_LIFE_MS);

    // Both windows hold the same expired token and find out at the same moment. One of them
    // refreshes, and the other has to take what that one was given.
    const both = [outcome(main.api.getProfile()), outcome(floating.api.getProfile())];

    expect(await Promise.all(both)).toEqual(['answered', 'answered']);
    expect(answered('/auth/refresh')).toEqual([200]);
    expect(main.session.token).toBe(floating.session.token);
  });

  test('stay signed out when new tokens arrive after the logout', async () => {
    const main = await signedInWindow();
    const floating = await openWindow();
    const newTokens = newCue();
    server.steer.next('POST /auth/refresh').until(newTokens).work();

    const late = floating.session.refreshTokens();
    await vi.waitFor(() => expect(answered('/auth/refresh')).toHaveLength(1));
    main.session.logout();
    // The logout has to be in the shared record before the new tokens are let through, or they
    // might arrive ahead of it.
    await vi.waitFor(() => expect(record().isLoggedIn).toBe(false));
    newTokens.give();

    // The server did give new tokens, but there is no session left for them, so the caller hears
    // of a refusal and neither the window nor the record gets them.
    expect(await late).toEqual({ kind: 'refused' });
    expect([floating.session.token, record().isLoggedIn]).toEqual([null, false]);
  });

  test('keep a login that one of them has made while another one was refused', async () => {
    const main = await signedInWindow();
    const floating = await openWindow();
    server.steer.passTime(TOKEN_LIFE_MS);
    // One cue holds back the server's refusal, the other the core's opening of sealed tokens.
    // Together they put the floating window where it has been refused but can't yet read the new
    // login.
    const [refusal, opening] = [newCue(), newCue()];
    const sealedBefore = record().token;
    server.steer.next('POST /auth/refresh').until(refusal).refuse(401);
    core.answer('secret:open', async (sealed) => {
      await opening.given;
      return atob(sealed.slice(SEALED_PREFIX.length));
    });

    const late = outcome(floating.api.getProfile());
    await vi.waitFor(() => expect(answered('/auth/refresh')).toHaveLength(1));
    await main.session.passwordLogin(LOGIN.phone, LOGIN.password);
    // Compares the sealed form, which shows that the second login has reached storage and not just
    // the main window's memory.
    await vi.waitFor(() => expect(record().token).not.toBe(sealedBefore));
    refusal.give();
    await vi.waitFor(() => expect(answered('/auth/refresh')).toEqual([401]));
    // Given only after the refusal has gone out. A window that signed out without waiting for the
    // stored tokens would lose the login made in the main one.
    opening.give();

    expect(await late).toBe('answered');
    expect(floating.session.token).toBe(main.session.token);
  });

  test('help one that opens when the system can no longer open what it sealed', async () => {
    const main = await signedInWindow();
    // From here on the record is of no use to a window that opens, which can get the tokens only
    // with the help of one that has them.
    core.answer('secret:open', () => undefined as never);

    const floating = await openWindow();

    expect(floating.session.token).toBe(main.session.token);
  });
});

test('the window that signs in or out hears why, and every window hears of the account', async () => {
  const [main, floating] = [await openWindow(), await openWindow()];
  // All three events go into one list for each window, so their order is checked as well: the
  // change of account comes before the reason for it.
  const [inMain, inFloating] = [main, floating].map(({ events }) => {
    const heard: string[] = [];
    events.signedIn.on(({ user }) => heard.push(`in: ${user.nickname}`));
    events.signedOut.on(({ reason }) => heard.push(`out: ${reason}`));
    events.accountChanged.on(({ userId }) => heard.push(userId ? 'somebody' : 'nobody'));
    return heard;
  });

  await main.session.passwordLogin(LOGIN.phone, LOGIN.password);
  await vi.waitFor(() => expect(floating.session.isLoggedIn).toBe(true));
  // Adds nothing to either list, since new tokens for the same person are no change of account.
  await main.session.refreshTokens();
  main.session.logout();
  await vi.waitFor(() => expect(floating.session.isLoggedIn).toBe(false));
  // This window has already followed the logout, so it hears the reason "forced" but no second
  // change of account.
  floating.session.handleUnauthorized();

  expect(inMain).toEqual(['somebody', 'in: 林知夏', 'nobody', 'out: logout']);
  expect(inFloating).toEqual(['somebody', 'nobody', 'out: forced']);
});

describe('on disk', () => {
  test('the user can be read and the tokens cannot', async () => {
    const { session } = await signedInWindow();

    expect(record()).toMatchObject({ isLoggedIn: true, user: { nickname: '林知夏' } });
    // The whole list of fields, so that anything more written to disk fails here.
    expect(Object.keys(record())).toEqual(['token', 'refreshToken', 'user', 'isLoggedIn']);
    expect(localStorage.getItem(SESSION_KEY)).not.toContain(session.token);
    expect(localStorage.getItem(SESSION_KEY)).not.toContain(session.refreshToken);

    closeWindows();
    // The core is the same one, so it can open what it sealed, and the token comes back as it was.
    const restarted = await openWindow();
    expect(restarted.session).toMatchObject({ token: session.token, isLoggedIn: true });
  });

  test('the phone number is masked, and a window that has heard the whole one keeps it', async () => {
    const main = await signedInWindow();
    const floating = await openWindow();
    expect(localStorage.getItem(SESSION_KEY)).not.toContain(LOGIN.phone);

    // This window started from the masked record and learns the whole number only from the server.
    await floating.session.refreshProfile();
    // The renewal writes the record again, with the masked number, and the main window takes its
    // token from there. Neither may take the masked number along with it.
    await floating.session.refreshTokens();
    await vi.waitFor(() => expect(main.session.token).toBe(floating.session.token));

    expect([main, floating].map(({ session }) => session.user?.phone)).toEqual([
      LOGIN.phone,
      LOGIN.phone,
    ]);
  });

  test('a login that finds no room says so, and lasts as long as its window', async () => {
    const window = await openWindow();
    // From here on every write to storage fails, as with a full disk quota.
    const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new DOMException('Setting the value exceeded the quota.', 'QuotaExceededError');
    });
    onTestFinished(() => full.mockRestore());

    await window.session.passwordLogin(LOGIN.phone, LOGIN.password);
    await vi.waitFor(() => expect(document.body.textContent).toContain('登录状态无法保存'));
    // The expired token forces a renewal, which now has to work from the tokens in memory alone.
    server.steer.passTime(TOKEN_LIFE_MS);

    expect(await outcome(window.api.getProfile())).toBe('answered');
    expect(localStorage.getItem(SESSION_KEY)).toBeNull();
  });

  test('a session that an older release left in the clear goes on, sealed', async () => {
    const { session } = await signedInWindow();
    const { token, refreshToken, user } = session;
    closeWindows();
    // The tokens stand here as they are, without the sealed prefix.
    const plain = { state: { token, refreshToken, user, isLoggedIn: true }, version: 0 };
    localStorage.setItem(SESSION_KEY, JSON.stringify(plain));

    const updated = await openWindow();

    expect(updated.session).toMatchObject({ token, refreshToken, isLoggedIn: true });
    // The window can be used before the record has been rewritten, so the sealing is waited for.
    await vi.waitFor(() => expect(localStorage.getItem(SESSION_KEY)).not.toContain(token));
  });

  // A token goes out in a request header, which can hold neither Chinese characters nor a line
  // break. Kept in use, such a token could make even the login request fail before it is sent.
  test.each(['', '令牌', 'a.b\nc'])(
    'the damaged token %j signs nobody in, and keeps nobody out',
    async (token) => {
      const { user } = server.steer.signIn(LOGIN.phone, 'this computer');
      localStorage.setItem(
        SESSION_KEY,
        JSON.stringify({ state: { token, user, isLoggedIn: true } }),
      );
      const window = await openWindow();
      expect(window.session).toMatchObject({ isLoggedIn: false, token: null });
      await window.session.passwordLogin(LOGIN.phone, LOGIN.password);
      expect((await window.api.getProfile()).nickname).toBe('林知夏');
    },
  );

  test('a login whose tokens are still being sealed does not undo the logout after it', async () => {
    const { session } = await openWindow();
    const sealing = newCue();
    // A value that is easy to find again, should it be written after all.
    const sealed = sealing.given.then(() => 'sealed:v1:late');
    core.answer('secret:seal', () => sealed);

    await session.passwordLogin(LOGIN.phone, LOGIN.password);
    // The logout comes while the login still waits for its sealed tokens, so two writes are under
    // way and the later decision has to win.
    session.logout();
    sealing.give();
    await sealed;

    await vi.waitFor(() => expect(record().isLoggedIn).toBe(false));
    expect(localStorage.getItem(SESSION_KEY)).not.toContain('late');
  });

  test('nothing of the tokens lies where the system has no encryption: windows share them', async () => {
    // The core gives nothing back, as on a system without encryption.
    core.answer('secret:seal', () => undefined as never);
    const main = await signedInWindow();
    const floating = await openWindow();

    // The second window has the token although the record doesn't, so it came from somewhere other
    // than storage.
    expect(floating.session.token).toBe(main.session.token);
    expect(localStorage.getItem(SESSION_KEY)).not.toContain(main.session.token);

    closeWindows();
    const restarted = await openWindow();
    // The core is still the same one, yet the session is gone: without encryption it lasts no
    // longer than the windows that hold it.
    expect(restarted.session.isLoggedIn).toBe(false);
  });
});

test('a text-message login says where the person came from, and the core hears of it', async () => {
  const link = { source: 'campus', medium: 'poster', campaign: 'autumn' };
  core.answer('attribution:take', () => link);
  const { session, api } = await openWindow();
  await api.sendSms(OTHER_PHONE);

  await session.smsLogin(OTHER_PHONE, SMS_CODE);

  // The login is the last request in the log, and its body has to match in full, so the source
  // travels with the phone number and the code.
  expect(server.log.at(-1)?.body).toEqual({
    phone: OTHER_PHONE,
    code: SMS_CODE,
    attribution: link,
  });
  // These two ask only that the core has heard both messages, whatever their order.
  expect(core.heard).toContainEqual(['statistics:login-kind', 'new']);
  expect(core.heard).toContainEqual(['attribution:clear']);
});

test.each([
  { clockIs: 'right', aheadMs: 0, refreshes: [] },
  { clockIs: 'a day ahead', aheadMs: DAY_MS, refreshes: [200] },
])(
  'every minute the profile is read anew; the tokens once when the clock is $clockIs',
  async (given) => {
    // Starts from the real time, which the tokens' dates are measured against, and adds how far
    // this computer's clock is wrong.
    const fakeClock = new FakeClock(Date.now() + given.aheadMs);
    // Has to be set before the window opens, because openWindow hands the clock to the session.
    clock = fakeClock;
    await signedInWindow();

    // One more profile is read after each minute. With the clock a day ahead the tokens are
    // renewed in the first minute, and the list is still [200] after the second, so a wrong clock
    // doesn't cause a refresh every time.
    for (const profiles of [[200], [200, 200]]) {
      await fakeClock.advance(60_000);
      await vi.waitFor(() => expect(answered('/user/profile')).toEqual(profiles));
      await vi.waitFor(() => expect(answered('/auth/refresh')).toEqual(given.refreshes));
    }
  },
);
