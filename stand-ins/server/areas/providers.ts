/*
 * Plays the login providers for WeChat, Alipay and Douyin, for signing in and for binding to an
 * account. `issue` hands out a ticket and the provider's address; the consent page leads back to
 * the callback, which finds the ticket by its `state` and stores what `resultOfScan` decides. The
 * client meanwhile polls the ticket, and the session is opened in that poll. An identity without
 * an owner needs a phone number first, which `bindPhone` takes with a binding token. Tickets,
 * tokens and bonds live in memory for as long as this area does.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import {
  LOGIN_PROVIDERS,
  type LoginProvider,
  type LoginProviders,
  type LoginResult,
  type TicketPollResult,
} from '#shared/api/session';
import { WECHAT_FRAME_ORIGIN } from '#shared/deployment-settings';
import { PROVIDER_PAGES } from '#shared/session/provider-addresses';
import { text } from '../body';
import type { Account } from '../people/accounts';
import { type Area, type Call, type Endpoints, Refusal } from '../routes';
import type { World } from '../world';
import {
  callbackPage,
  consentPage,
  PROVIDER_NAMES,
  SCAN_QUESTION,
  SCANNERS,
} from './providers-pages';
import { logIn, logInByCode } from './sign-in';

const TICKET_LIFE_SECONDS = 300;
const BINDING_LIFE_SECONDS = 600;

/** Who we are to each provider, and what we ask of it. */
const APPLICATIONS: Record<LoginProvider, Record<string, string>> = {
  wechat: { appid: 'wx5f3a9c0e7b1d2468', scope: 'snsapi_login', response_type: 'code' },
  alipay: { app_id: '2021000000000001', scope: 'auth_user' },
  douyin: { client_key: 'awstandin0000001', scope: 'user_info', response_type: 'code' },
};

interface StoredTicket {
  readonly provider: LoginProvider;
  /**
   * Goes to the client that asked for the ticket but not into the provider's address, so knowing
   * the `state` isn't enough to poll.
   */
  readonly pollSecret: string;
  /** Passes through the provider, and names the ticket when it comes back. */
  readonly state: string;
  readonly untilMs: number;
  /** Who wants to bind the provider's account; nobody in a login. */
  readonly binder: Account | undefined;
  /** A session is opened for the installation that asks for the result. */
  result: TicketPollResult | { signsIn: Account };
}

/** A person as one provider knows them. */
interface Identity {
  readonly provider: LoginProvider;
  /**
   * The `code` that came back from the consent page, such as 'own-account'.
   */
  readonly name: string;
}

/** Signing in with an account of another provider. */
export function providers(world: World) {
  const { accounts, clock, sessions, smsCodes } = world;
  // Keeps the order of issue, on which `newestTicket` relies. Tickets stay in it after they
  // expire.
  const tickets = new Map<string, StoredTicket>();
  const awaitingPhone = new Map<string, { identity: Identity; untilMs: number }>();
  let bonds: (Identity & { account: Account })[] = [];

  // A bond to an account that no longer exists doesn't count, so its identity is free again.
  const ownerOf = ({ provider, name }: Identity): Account | undefined =>
    bonds.find((one) => one.provider === provider && one.name === name && accounts.has(one.account))
      ?.account;

  // The bond and the flag in the profile must change together: `ownerOf` goes by the one,
  // `bindPhone` and the DELETE endpoints by the other.
  function unbind(provider: LoginProvider, account: Account): void {
    bonds = bonds.filter((one) => one.provider !== provider || one.account !== account);
    account.profile[`${provider}Bound`] = false;
  }

  function bind(identity: Identity, account: Account): void {
    // Drops the account's earlier bond with this provider, so that a new one replaces it instead
    // of standing beside it.
    unbind(identity.provider, account);
    bonds.push({ ...identity, account });
    account.profile[`${identity.provider}Bound`] = true;
  }

  function issue(provider: LoginProvider, binder?: Account) {
    const { origin, path, callbackPath } = PROVIDER_PAGES[provider];
    const [ticketId, pollSecret, state] = [randomUUID(), secret(), secret()];
    const untilMs = clock.now() + TICKET_LIFE_SECONDS * 1000;
    tickets.set(ticketId, {
      provider,
      pollSecret,
      state,
      untilMs,
      binder,
      result: { status: 'PENDING' },
    });
    const redirect_uri = world.origin() + callbackPath;
    const query = new URLSearchParams({ ...APPLICATIONS[provider], redirect_uri, state });
    // The name of the field depends on the provider: WeChat's address is a `qrUrl`, that of the
    // others an `authorizeUrl`.
    const address = {
      [provider === 'wechat' ? 'qrUrl' : 'authorizeUrl']: `${origin}${path}?${query}`,
    };
    return { ticketId, pollSecret, expiresIn: TICKET_LIFE_SECONDS, ...address };
  }

  // Decides in this order: an identity owned by somebody else can't be bound, a binder gets the
  // bond, a known owner is signed in, and a stranger must give a phone number. Binding again what
  // is one's own already succeeds.
  function resultOfScan({ provider, binder }: StoredTicket, name: string): StoredTicket['result'] {
    const identity = { provider, name };
    const owner = ownerOf(identity);
    if (binder && owner && owner !== binder) {
      return provider === 'wechat'
        ? { status: 'FAILED', message: '该微信已绑定其他账号' }
        : { status: 'CONFLICT' };
    }
    if (binder) {
      bind(identity, binder);
      return { status: 'BOUND' };
    }
    if (owner) return { signsIn: owner };
    // The token has its own ten minutes, counted from the scan, and outlives the ticket.
    const bindingToken = secret();
    awaitingPhone.set(bindingToken, {
      identity,
      untilMs: clock.now() + BINDING_LIFE_SECONDS * 1000,
    });
    return { status: 'NEED_PHONE', bindingToken, expiresIn: BINDING_LIFE_SECONDS };
  }

  // A ticket takes one answer from the callback: once the result isn't PENDING, a second visit
  // finds it closed. At exactly `untilMs` it has expired.
  const isOpen = ({ result, untilMs }: StoredTicket): boolean =>
    'status' in result && result.status === 'PENDING' && clock.now() < untilMs;

  function poll(call: Call): TicketPollResult {
    const ticket = tickets.get(call.params.id ?? '');
    // An unknown ticket and a wrong secret get the same refusal, so the reply doesn't tell whether
    // the ticket exists.
    if (!ticket || ticket.pollSecret !== call.headers['x-poll-secret']) {
      throw new Refusal(404, 'no such ticket');
    }
    // Checked before the result, so even a ticket that was confirmed reads as EXPIRED after 300
    // seconds.
    if (clock.now() >= ticket.untilMs) return { status: 'EXPIRED' };
    if ('signsIn' in ticket.result) {
      // The first poll after the scan opens the session and stores the reply in the ticket. Later
      // polls get that same reply and open no further session.
      ticket.result = { status: 'SUCCESS', ...logIn(world, call, ticket.result.signsIn, false) };
    }
    return ticket.result;
  }

  function bindPhone(call: Call): LoginResult {
    const token = text(call.body, 'bindingToken');
    const waiting = awaitingPhone.get(token);
    if (!waiting || clock.now() >= waiting.untilMs) throw new Refusal(404, 'no such binding');
    const { provider } = waiting.identity;
    return logInByCode(world, call, (account) => {
      // Thrown before the token is deleted, so the person can try again with another phone while
      // the token lasts.
      if (account.profile[`${provider}Bound`]) {
        throw new Refusal(409, `该手机号已绑定其他${PROVIDER_NAMES[provider]}`);
      }
      awaitingPhone.delete(token);
      bind(waiting.identity, account);
    });
  }

  const endpoints: Endpoints = {
    'GET /auth/providers': (): LoginProviders => ({
      wechatLogin: true,
      alipayLogin: true,
      douyinLogin: true,
    }),
    'GET /auth/wechat/tickets/{id}': poll,
    'GET /auth/oauth/tickets/{id}': poll,
    'POST /auth/wechat/phone-binding': bindPhone,
    'POST /auth/oauth/phone-binding': bindPhone,
  };
  const outside: Endpoints = {};

  for (const provider of LOGIN_PROVIDERS) {
    // WeChat has paths of its own, as in `/auth/wechat/tickets`, and the others share a prefix, as
    // in `/auth/oauth/alipay/tickets`.
    const name = provider === 'wechat' ? provider : `oauth/${provider}`;
    const { origin, path } = PROVIDER_PAGES[provider];
    endpoints[`POST /auth/${name}/tickets`] = () => issue(provider);
    endpoints[`POST /auth/${name}/bind-tickets`] = (call) => {
      const binder = sessions.accountOf(call);
      // Binding asks for an SMS code to the account's own phone, spent before a ticket is issued.
      smsCodes.spend(binder.profile.phone, text(call.body, 'code'));
      return issue(provider, binder);
    };
    endpoints[`GET /auth/${name}/callback`] = ({ query }) => {
      const ticket = [...tickets.values()].find(({ state }) => state === query.get('state'));
      // An unknown `state` leaves the provider undefined, so this also catches a missing ticket,
      // besides one of another provider.
      if (ticket?.provider !== provider || !isOpen(ticket)) return callbackPage('授权已失效');
      const code = query.get('code');
      // The link for refusing carries no `code`, which makes the ticket FAILED.
      ticket.result = code ? resultOfScan(ticket, code) : { status: 'FAILED' };
      return callbackPage(code ? '已确认，请回到 Quorvel' : '已取消授权');
    };
    endpoints[`DELETE /user/${name}`] = (call) => {
      const account = sessions.accountOf(call);
      if (!account.profile[`${provider}Bound`]) {
        throw new Refusal(400, `当前账号未绑定${PROVIDER_NAMES[provider]}`);
      }
      unbind(provider, account);
    };
    outside[`GET /sites/${new URL(origin).host}${path}`] = ({ query }) =>
      consentPage(provider, query);
  }
  // Never answers, so the hidden frame of the consent page keeps waiting as it would for a scan.
  outside[`GET /sites/${new URL(WECHAT_FRAME_ORIGIN).host}/connect/${SCAN_QUESTION}`] = () =>
    new Promise(() => {});

  function newestTicket(): StoredTicket {
    const ticket = [...tickets.values()].at(-1);
    if (!ticket) throw new Error('Nobody has asked for a ticket');
    return ticket;
  }

  const steer = {
    /** The person agrees on their phone to the newest ticket. */
    scan(): void {
      // Sets the result directly, without the callback and without asking whether the ticket is
      // still open.
      newestTicket().result = resultOfScan(newestTicket(), SCANNERS.own);
    },
    /** Moves the newest ticket to any state. */
    settle(result: TicketPollResult): void {
      newestTicket().result = result;
    },
    /** The account with which the person scans belongs to this phone already. */
    bind(provider: LoginProvider, phone: string): void {
      // Calls the function `bind` above, not this method, whose name isn't in scope here. The
      // account is created if the phone has none.
      bind({ provider, name: SCANNERS.own }, accounts.findOrCreate(phone));
    },
  };
  return { endpoints, outside, steer } satisfies Area;
}

/**
 * 32 random bytes make 43 characters that can stand in an address unescaped.
 */
const secret = (): string => randomBytes(32).toString('base64url');
