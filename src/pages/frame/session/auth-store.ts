import { create, type StoreApi, type UseBoundStore } from 'zustand';
import { isRefusal } from '#shared/api/failure';
import type { LoginResult, UserProfile } from '#shared/api/session';
import { removeLegacyLastConfig } from '#shared/launch/last-config';
import { SESSION_KEY } from '#shared/session/session-key';
import {
  REFRESH_AFTER_MS,
  shouldRefreshInBackground,
  singleFlight,
} from '#shared/session/session-refresh';
import { type Clock, every } from '#shared/time/clock';
import { type Api, api } from '../api/api';
import type { RefreshOutcome } from '../api/client';
import { tryCore } from '../bridge';
import { pageClock } from '../time/page-clock';
import { readLogin, readTokens } from './login-reply';
import {
  type AccountChanged,
  SessionEvents,
  type SignedIn,
  type SignedOut,
} from './session-events';
import { showNotKeptNotice, showSignedOutNotice } from './session-notices';
import { type Session, SIGNED_OUT } from './session-record';
import { keepSessionTraces } from './session-traces';
import { SharedSession } from './shared-session';

const SESSION_CHECK_MS = 60_000;

/** Only one window at a time asks for new tokens: an old pair works once. */
const REFRESH_LOCK = 'quorvel-session-refresh';

export interface AuthStore extends Session {
  /** Fails with the server's refusal, and changes nothing then. */
  smsLogin(phone: string, code: string): Promise<void>;
  passwordLogin(phone: string, password: string): Promise<void>;
  /** Takes over a login that another flow has completed. */
  adoptLogin(token: string, user: UserProfile, refreshToken?: string | null): void;
  logout(): void;
  /** The server has ended the session: signs out and says why. */
  handleUnauthorized(errorCode?: string): void;
  refreshTokens(): Promise<RefreshOutcome>;
  /** Begins to renew a login that is a day old. */
  renewAgedLogin(): void;
  /** What the server has just taken as `changed` is shown at once, also if it can't be read now. */
  refreshProfile(changed?: Partial<UserProfile>): Promise<void>;
  /** Clears the cache, and with it page storage, without signing anybody out. Gives whether it did. */
  clearCache(): Promise<boolean>;
}

type Login = Omit<LoginResult, 'refreshToken'> & { refreshToken?: string | null };

export interface PageSession {
  readonly useAuthStore: UseBoundStore<StoreApi<AuthStore>>;
  readonly events: SessionEvents;
  start(): Promise<void>;
  stop(): void;
}

/** The session as one window lives with it: what signs in and out, and what keeps it alive. */
export function createPageSession(client: Api, clock: Clock): PageSession {
  const session = (): AuthStore => useAuthStore.getState();
  const events = new SessionEvents();
  const shared = new SharedSession(
    { get: session, set: (changed) => useAuthStore.setState(changed) },
    clock,
  );
  /** On a computer whose clock is a day ahead of the server's, every new token looks old. */
  let renewedAtMs = Number.NEGATIVE_INFINITY;
  let profileReads = 0;
  /** The newest read whose profile is shown, or that began with a change of it. */
  let shownRead = 0;

  function enter({ token, refreshToken = null, user, isNewUser }: Login): void {
    void shared.signIn({ token, refreshToken, user, isLoggedIn: true }).then((outcome) => {
      if (outcome === 'no room') showNotKeptNotice();
    });
    events.signedIn.raise({ user, isNewUser });
  }

  function leave(reason: SignedOut['reason']): void {
    const userId = session().user?.id ?? null;
    void shared.signOut();
    events.signedOut.raise({ reason, userId });
  }

  /** Under the lock: takes what another window has achieved meanwhile, or asks the server. */
  async function renew(aged: Session): Promise<RefreshOutcome> {
    const isOvertaken = async (): Promise<boolean> => {
      await shared.catchUp();
      const { token, user } = session();
      return token !== null && token !== aged.token && user?.id === aged.user?.id;
    };
    if (await isOvertaken()) return { kind: 'renewed' };
    const { token, refreshToken } = session();
    if (!refreshToken || token !== aged.token) return { kind: 'refused' };
    try {
      const pair = readTokens(await client.refreshSession(refreshToken));
      const isWanted = session().refreshToken === refreshToken;
      if (isWanted && (await shared.renew(pair))) return { kind: 'renewed' };
    } catch (error) {
      if (!isRefusal(error)) return { kind: 'failed', error };
    }
    // The server may have refused this session because another window has just begun a new one.
    return { kind: (await isOvertaken()) ? 'renewed' : 'refused' };
  }

  const refreshTokens = singleFlight(async () => {
    const aged = session();
    const outcome = await navigator.locks.request(REFRESH_LOCK, () => renew(aged));
    if (outcome.kind === 'renewed') renewedAtMs = clock.now();
    return outcome;
  });

  async function refreshProfile(changed?: Partial<UserProfile>): Promise<void> {
    const { token, user } = session();
    if (!token || !user) return;
    const read = ++profileReads;
    const show = (profile: UserProfile): void => {
      shownRead = read;
      void shared.updateUser(profile);
    };
    if (changed) show({ ...user, ...changed });
    const profile = await client.getProfile();
    const isStillTheirs = session().token === token && session().user?.id === user.id;
    if (isStillTheirs && profile.id === user.id && read >= shownRead) show(profile);
  }

  function renewAgedLogin(): void {
    const { token, refreshToken } = session();
    const nowMs = clock.now();
    const isDue = shouldRefreshInBackground(token, refreshToken, nowMs);
    if (isDue && nowMs - renewedAtMs >= REFRESH_AFTER_MS) void refreshTokens();
  }

  function checkSession(): void {
    renewAgedLogin();
    refreshProfile().catch(() => {
      // The next check is a minute away.
    });
  }

  function followOthers({ key, newValue }: StorageEvent): void {
    // Without a key, the whole storage was cleared.
    if (key !== SESSION_KEY && key !== null) return;
    // A record that is gone may be on its way back: see `keepThrough`.
    void (newValue === null ? shared.catchUp() : shared.follow());
  }

  const useAuthStore: PageSession['useAuthStore'] = create<AuthStore>()(() => ({
    ...SIGNED_OUT,
    async smsLogin(phone, code) {
      const attribution = await tryCore('attribution:take');
      enter(readLogin(await client.smsLogin(phone, code, attribution)));
    },
    async passwordLogin(phone, password) {
      enter(readLogin(await client.passwordLogin(phone, password)));
    },
    adoptLogin: (token, user, refreshToken = null) => enter({ token, user, refreshToken }),
    logout: () => leave('logout'),
    handleUnauthorized(errorCode) {
      if (session().isLoggedIn) showSignedOutNotice(errorCode);
      leave('forced');
    },
    refreshTokens,
    renewAgedLogin,
    refreshProfile,
    clearCache: async () => (await shared.keepThrough(() => tryCore('app:clear-cache'))) === true,
  }));

  keepSessionTraces(events, clock);
  useAuthStore.subscribe(({ user }, before) => {
    if (user?.id === before.user?.id) return;
    events.accountChanged.raise({
      userId: user?.id ?? null,
      previousUserId: before.user?.id ?? null,
    });
  });

  client.connectSession({
    tokenGetter: () => session().token,
    ownerGetter: () => session().user?.id ?? null,
    refreshHandler: refreshTokens,
    onUnauthorized: (errorCode) => session().handleUnauthorized(errorCode),
  });

  let endCheck = (): void => {};
  return {
    useAuthStore,
    events,
    async start() {
      removeLegacyLastConfig(localStorage);
      window.addEventListener('storage', followOthers);
      endCheck = every(clock, SESSION_CHECK_MS, checkSession);
      await shared.follow();
    },
    stop() {
      endCheck();
      window.removeEventListener('storage', followOthers);
      shared.stop();
    },
  };
}

const pageSession = createPageSession(api, pageClock);

/** The signed-in session, for components; `useAuthStore.getState()` for everybody else. */
export const { useAuthStore } = pageSession;

/** Somebody has signed in, in this window. Like the two below, it gives back its end. */
export const onSignedIn = (listener: (event: SignedIn) => void): (() => void) =>
  pageSession.events.signedIn.on(listener);

/** This window has ended the session. */
export const onSignedOut = (listener: (event: SignedOut) => void): (() => void) =>
  pageSession.events.signedOut.on(listener);

/** The user is another one or nobody: also by what another window did, and when a stored session opens. */
export const onAccountChanged = (listener: (event: AccountChanged) => void): (() => void) =>
  pageSession.events.accountChanged.on(listener);

/**
 * Opens the stored session and keeps it alive while the page lives. Before this completes nobody
 * knows whether someone is signed in: the first screen waits for it. It never asks the server.
 */
export const startSession = pageSession.start;
