import type { IncomingHttpHeaders } from 'node:http';
import type { ApiEnvelope, ServerErrorCode } from '#shared/api/envelope';

/** A method and a path below the API base; `{name}` stands for one segment. */
export type Route = `${'GET' | 'HEAD' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'} /${string}`;

/** One request as an endpoint sees it. */
export interface Call {
  readonly params: Readonly<Record<string, string>>;
  readonly query: URLSearchParams;
  readonly headers: IncomingHttpHeaders;
  readonly body: unknown;
}

/** Gives the `data` of the envelope or a `Reply` of its own, or throws a `Refusal`. */
export type Endpoint = (call: Call) => unknown;

export interface Endpoints {
  [route: Route]: Endpoint;
}

/** What an area of the product adds to the server. It is made anew, with its state, at each reset. */
export interface Area {
  readonly endpoints: Endpoints;
  /** What others than the API serve: feeds, pages, sockets. Their paths begin at the root. */
  readonly outside?: Endpoints;
  /** The area's own verbs for tests, which find them as `server.areas.<name>`. */
  readonly steer?: object;
}

export type RefusalDetails = Partial<Pick<ApiEnvelope, 'data' | 'activeMode'>> & {
  errorCode?: ServerErrorCode;
  /** The lines of a tailored résumé that still lack a figure. */
  lineIds?: string[];
};

/**
 * Why a request fails. People get to read a Chinese message; an English one is for developers,
 * and the pages put a text of their own in its place.
 */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly details: RefusalDetails = {},
  ) {
    super(message);
  }
}

/** The named segments, as they stand in the path, when the route fits the request; else null. */
export function matchRoute(
  route: string,
  method: string,
  path: string,
): Record<string, string> | null {
  const [routeMethod, routePath = ''] = route.split(' ');
  const wanted = routePath.split('/');
  const given = path.split('/');
  if (routeMethod !== method || wanted.length !== given.length) return null;
  const params: Record<string, string> = {};
  for (const [index, segment] of wanted.entries()) {
    const actual = given[index] ?? '';
    const name = /^\{(.+)\}$/.exec(segment)?.[1];
    if (name && actual) params[name] = actual;
    else if (segment !== actual) return null;
  }
  return params;
}

/** The endpoint for a request. A route that spells the path out wins over one with a name in it. */
export function findEndpoint(
  endpoints: Endpoints,
  method: string,
  path: string,
): { endpoint: Endpoint; params: Record<string, string> } | null {
  const [found] = Object.entries(endpoints)
    .flatMap(([route, endpoint]) => {
      const named = matchRoute(route, method, path);
      return named ? [{ endpoint, named: Object.entries(named) }] : [];
    })
    .sort((one, other) => one.named.length - other.named.length);
  if (!found) return null;
  const params = found.named.map(([name, value]) => [name, decodeURIComponent(value)]);
  return { endpoint: found.endpoint, params: Object.fromEntries(params) };
}
