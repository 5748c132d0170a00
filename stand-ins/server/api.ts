import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import type { ApiEnvelope } from '#shared/api/envelope';
import { sleep } from '#shared/time/clock';
import { capabilities } from './areas/capabilities';
import { interviews } from './areas/interviews';
import { signIn } from './areas/sign-in';
import { system } from './areas/system';
import type { ServerClock } from './clock';
import { type Endpoints, findEndpoint, Refusal } from './routes';
import { answerVerbs, type Decision, type Outcome, type Steering, takeDecision } from './steering';
import { readBody, sendJson } from './wire';
import { createWorld, type World } from './world';

export const API_PATH = '/api/v1';

/** Every area with its endpoints; a new one joins here. */
const AREAS = [signIn, capabilities, interviews, system];

/** Those headers that tell who sent a request; the rest is the transport's business. */
const LOGGED_HEADERS = [
  'authorization',
  'content-type',
  'x-app-version',
  'x-client-capabilities',
  'x-device-fingerprint',
  'x-platform',
];

export interface LoggedRequest {
  /** For example "POST /auth/refresh": the path below the API base with its query. */
  request: string;
  headers: Record<string, string>;
  body: unknown;
  /** The status of the reply; null while there is none, and for good when none got through. */
  status: number | null;
}

interface Reply {
  status: number;
  envelope: ApiEnvelope;
}

/** Answers the requests to the API, by the world's state or as a test has decided. */
export class Api {
  readonly log: LoggedRequest[] = [];
  readonly steer: Steering = {
    ...answerVerbs((decision) => this.#decisions.push(decision)),
    passTime: (ms) => this.#clock.moveOn(ms),
    signInElsewhere: (phone) => {
      const { accounts, sessions } = this.#world;
      sessions.open(accounts.findOrCreate(phone), 'another computer');
    },
    reset: () => this.#reset(),
  };
  readonly #clock: ServerClock;
  readonly #tokenKey: Buffer;
  readonly #decisions: Decision[] = [];
  readonly #leftHanging = new Set<Socket>();
  #world: World;
  #endpoints: Endpoints;

  constructor(clock: ServerClock, tokenKey: Buffer) {
    this.#clock = clock;
    this.#tokenKey = tokenKey;
    this.#world = createWorld(clock, tokenKey);
    this.#endpoints = endpointsOf(this.#world);
  }

  get captchaText(): string | null {
    return this.#world.captchas.latestText;
  }

  async answer(request: IncomingMessage, response: ServerResponse, url: URL): Promise<void> {
    const { method = 'GET', headers } = request;
    const path = url.pathname.slice(API_PATH.length);
    const raw = await readBody(request).catch(() => null);
    if (!raw) return; // the client went away
    const logged: LoggedRequest = {
      request: `${method} ${path}${url.search}`,
      headers: pickHeaders(headers),
      body: readable(raw, headers),
      status: null,
    };
    this.log.push(logged);

    const decision = takeDecision(this.#decisions, method, path);
    if (decision?.afterMs) await sleep(this.#clock, decision.afterMs);
    const reply = await carryOut(decision?.outcome ?? { kind: 'work' }, () =>
      replyOf(() => {
        const found = findEndpoint(this.#endpoints, method, path);
        if (!found) throw new Refusal(404, `no endpoint for ${method} ${path}`);
        const { endpoint, params } = found;
        return endpoint({ params, query: url.searchParams, headers, body: logged.body });
      }),
    );
    if (reply === 'silence') {
      this.#leftHanging.add(request.socket);
      return;
    }
    if (reply === 'cut') {
      request.socket.destroy();
      return;
    }
    logged.status = reply.status;
    sendJson(response, reply.status, reply.envelope);
  }

  #reset(): void {
    // A server that comes back has lost the connections on which it owed an answer.
    for (const socket of this.#leftHanging) socket.destroy();
    this.#leftHanging.clear();
    this.log.length = 0;
    this.#decisions.length = 0;
    this.#clock.backToNow();
    this.#world = createWorld(this.#clock, this.#tokenKey);
    this.#endpoints = endpointsOf(this.#world);
  }
}

function endpointsOf(world: World): Endpoints {
  return Object.assign({}, ...AREAS.map((area) => area(world)));
}

async function carryOut(
  outcome: Outcome,
  work: () => Promise<Reply>,
): Promise<Reply | 'silence' | 'cut'> {
  switch (outcome.kind) {
    case 'work':
      return work();
    case 'drop-reply':
      await work();
      return 'cut';
    case 'answer':
      return replyOf(() => outcome.data);
    case 'refuse':
      return replyOf(() => {
        const { message = 'refused by a test', ...details } = outcome.details;
        throw new Refusal(outcome.status, message, details);
      });
    default:
      return outcome.kind;
  }
}

async function replyOf(work: () => unknown): Promise<Reply> {
  try {
    const data = (await work()) ?? null;
    return { status: 200, envelope: { code: 0, data, message: null, errorCode: null } };
  } catch (error) {
    const refusal = error instanceof Refusal ? error : new Refusal(500, String(error));
    if (refusal !== error) console.error('[stand-in server]', error);
    const { status, message, details } = refusal;
    return { status, envelope: { code: status, data: null, message, errorCode: null, ...details } };
  }
}

function pickHeaders(headers: IncomingHttpHeaders): Record<string, string> {
  const known = LOGGED_HEADERS.flatMap((name) => {
    const value = headers[name];
    return value === undefined ? [] : [[name, String(value)]];
  });
  return Object.fromEntries(known);
}

/** JSON as its value, anything else as its bytes. */
function readable(raw: Buffer, headers: IncomingHttpHeaders): unknown {
  if (raw.length === 0) return undefined;
  if (!headers['content-type']?.startsWith('application/json')) return raw;
  try {
    return JSON.parse(raw.toString());
  } catch {
    return raw;
  }
}
