import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import type { ApiEnvelope } from '#shared/api/envelope';
import { sleep } from '#shared/time/clock';
import { type AreaSteering, type OpenAreas, openAreas } from './areas';
import type { ServerClock } from './clock';
import { json, Reply } from './replies';
import { findEndpoint, Refusal } from './routes';
import { answerVerbs, type Decision, type Outcome, type Steering, takeDecision } from './steering';
import { decodeBody, readBody, send } from './wire';
import { type Addresses, createWorld, type World } from './world';

/**
 * A path below this loses the prefix and is looked up among `endpoints`; anything else goes to
 * `outside`. The slash counts: "/api/v1" alone is outside.
 */
export const API_PATH = '/api/v1';

/** Those headers that tell who sent a request; the rest is the transport's business. */
const LOGGED_HEADERS = [
  'authorization',
  'content-type',
  'x-app-version',
  'x-client-capabilities',
  'x-device-fingerprint',
  'x-platform',
  'x-quorvel-knowledge-events',
  'x-qv-round',
];

/**
 * An entry is logged before its reply exists, and the same object is filled in later, so a reader
 * may still see it change.
 */
export interface LoggedRequest {
  /** For example "POST /auth/refresh": the path, without the API base, with its query. */
  request: string;
  headers: Record<string, string>;
  body: unknown;
  /** The status of the reply; null while there is none, and for good when none got through. */
  status: number | null;
  /** The client went away before the reply was whole. */
  calledOff?: true;
}

/** Answers requests, by the world's state or as a test has decided. */
export class Api {
  readonly log: LoggedRequest[] = [];
  /**
   * The verbs read the private fields when called, not when this object is made, so after a reset
   * they act on the new world.
   */
  readonly steer: Steering = {
    ...answerVerbs((decision) => this.#decisions.push(decision)),
    passTime: (ms) => this.#clock.moveOn(ms),
    signIn: (phone, device) => {
      const { accounts, sessions } = this.#world;
      const account = accounts.findOrCreate(phone);
      return { ...sessions.open(account, device), user: account.profile, isNewUser: false };
    },
    signInElsewhere: (phone) => void this.steer.signIn(phone, 'another computer'),
    reset: () => this.#reset(),
  };
  readonly #clock: ServerClock;
  readonly #tokenKey: Buffer;
  readonly #addresses: Addresses;
  /**
   * Emptied in place by a reset, like the log: the arrays stay the same, only their content goes.
   */
  readonly #decisions: Decision[] = [];
  /** The connections on which something is still owed: a reply, the rest of a stream, a socket. */
  readonly #busy = new Set<Socket>();
  #world: World;
  #areas: OpenAreas;

  constructor(clock: ServerClock, tokenKey: Buffer, addresses: Addresses) {
    this.#clock = clock;
    this.#tokenKey = tokenKey;
    this.#addresses = addresses;
    this.#world = createWorld(clock, tokenKey, addresses);
    this.#areas = openAreas(this.#world);
  }

  get captchaText(): string | null {
    return this.#world.captchas.latestText;
  }

  /**
   * To be asked for again after a reset: verbs kept from before still steer the world that was
   * given up.
   */
  get areas(): AreaSteering {
    return this.#areas.steering;
  }

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = 'GET', headers, socket } = request;
    // `request.url` holds only path and query, and URL needs a host to parse them.
    const url = new URL(`http://stand-in${request.url}`);
    const isApi = url.pathname.startsWith(`${API_PATH}/`);
    const path = isApi ? url.pathname.slice(API_PATH.length) : url.pathname;
    const raw = await readBody(request).catch(() => null);
    if (!raw) return; // the client went away
    const body = await decodeBody(raw, headers['content-type']);
    const logged: LoggedRequest = {
      request: `${method} ${path}${url.search}`,
      headers: pickHeaders(headers),
      body,
      status: null,
    };
    this.log.push(logged);

    // The socket leaves the busy set before it is destroyed. The close handler then finds nothing
    // to delete and doesn't put the end down to the client.
    const cut = (): void => {
      this.#busy.delete(socket);
      socket.destroy();
    };
    this.#busy.add(socket);
    response.once('close', () => {
      if (this.#busy.delete(socket) && !response.writableEnded) logged.calledOff = true;
    });

    const decision = takeDecision(this.#decisions, method, path);
    if (decision?.afterMs) await sleep(this.#clock, decision.afterMs);
    if (decision?.cue) await decision.cue.given;
    const outcome = decision?.outcome ?? { kind: 'work' };
    const reply = await carryOut(outcome, () =>
      replyOf(() => {
        // Looked up only after the waits, so the areas are those of this moment, not of the
        // request's arrival.
        const found = findEndpoint(this.#areas[isApi ? 'endpoints' : 'outside'], method, path);
        if (!found) throw new Refusal(404, `no endpoint for ${method} ${path}`);
        return found.endpoint({ params: found.params, query: url.searchParams, headers, body });
      }),
    );
    // The connection stays open and busy until the client gives up, which marks the entry as
    // called off, or until `stop` destroys it.
    if (reply === 'silence') return;
    if (reply === 'cut') return cut();
    // Set before sending, so that the log shows the status while a stream is still running.
    logged.status = reply.status;
    if (reply.body.kind === 'socket') socket.once('close', () => this.#busy.delete(socket));
    const trouble = ('trouble' in outcome && outcome.trouble) || {};
    // Part of the reply may be out already, so a failure here can't become an error reply; the
    // connection is cut instead.
    await send(reply, { response, clock: this.#clock, trouble, cut }).catch((error) => {
      console.error('[stand-in server]', error);
      cut();
    });
  }

  /** Gives up all that is under way, as a server does that goes down. */
  stop(): void {
    for (const socket of this.#busy) socket.destroy();
    this.#busy.clear();
    this.#clock.reset();
  }

  /**
   * Stopping comes first, so the clock is reset before the new world is made with it. The areas
   * hold on to the world they were opened with and have to be opened anew.
   */
  #reset(): void {
    this.stop();
    this.log.length = 0;
    this.#decisions.length = 0;
    this.#world = createWorld(this.#clock, this.#tokenKey, this.#addresses);
    this.#areas = openAreas(this.#world);
  }
}

async function carryOut(
  outcome: Outcome,
  work: () => Promise<Reply>,
): Promise<Reply | 'silence' | 'cut'> {
  switch (outcome.kind) {
    case 'work':
      return work();
    // The endpoint's effects remain, though the client never learns of them.
    case 'drop-reply':
      await work();
      return 'cut';
    case 'answer':
      return replyOf(() => outcome.data);
    case 'refuse':
      // Thrown inside `replyOf`, so that it takes the same way as an endpoint's own refusal.
      // Status 409 with only an `errorCode` in the details gives code 409, that `errorCode` and
      // the message "refused by a test".
      return replyOf(() => {
        const { message = 'refused by a test', ...details } = outcome.details;
        throw new Refusal(outcome.status, message, details);
      });
    // Only "silence" and "cut" are left here, and the return type holds the compiler to that: a
    // new kind needs its own case.
    default:
      return outcome.kind;
  }
}

/**
 * Turns a result or an error into a reply. A finished `Reply` passes unchanged, nothing at all
 * becomes null data, and an error other than a `Refusal` is printed and answered with 500.
 */
async function replyOf(work: () => unknown): Promise<Reply> {
  try {
    const data = (await work()) ?? null;
    if (data instanceof Reply) return data;
    return json({ code: 0, data, message: null, errorCode: null } satisfies ApiEnvelope);
  } catch (error) {
    const refusal = error instanceof Refusal ? error : new Refusal(500, String(error));
    if (refusal !== error) console.error('[stand-in server]', error);
    const { status, message, details } = refusal;
    const envelope: ApiEnvelope = {
      code: status,
      data: null,
      message,
      errorCode: null,
      ...details,
    };
    return json(envelope, { status });
  }
}

/**
 * Node gives header names in lower case, so the list has to be in lower case too. Absent headers
 * are left out.
 */
function pickHeaders(headers: IncomingHttpHeaders): Record<string, string> {
  const known = LOGGED_HEADERS.flatMap((name) => {
    const value = headers[name];
    return value === undefined ? [] : [[name, String(value)]];
  });
  return Object.fromEntries(known);
}
