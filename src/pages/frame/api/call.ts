/**
 * One request to the server, written down before anything is sent. An endpoint is a row of a
 * table: a function from the caller's arguments to its call.
 */

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** Members without a value are left out of the address. */
export type Query = Readonly<Record<string, string | number | undefined>>;

interface CallOptions {
  readonly query?: Query;
  readonly headers?: Readonly<Record<string, string>>;
  readonly timeoutMs?: number;
  readonly signal?: AbortSignal;
}

declare const replyType: unique symbol;

export interface Call<Reply = unknown> extends CallOptions {
  readonly method: Method;
  /** Relative to the API base, with a slash in front. */
  readonly path: string;
  /** A form travels as a form, anything else as JSON. */
  readonly body?: unknown;
  /** The reply is sound, not an envelope. */
  readonly wantsSpeech?: true;
  /** Never there when the program runs: it only carries the type. */
  readonly [replyType]?: Reply;
}

export type Endpoint = (...args: never[]) => Call;
type EndpointTable = Readonly<Record<string, Endpoint>>;

/** What a table offers once it is bound to a transport: the same names, each sending its call. */
type Bound<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends (...args: infer Args) => Call<infer Reply>
    ? (...args: Args) => Promise<Reply>
    : never;
};

export const get = <Reply = unknown>(path: string, options?: CallOptions): Call<Reply> => ({
  method: 'GET',
  path,
  ...options,
});

export interface Speech {
  readonly audio: ArrayBuffer;
  readonly mimeType: string;
}

export const getSpeech = (path: string, options?: CallOptions): Call<Speech> => ({
  ...get(path, options),
  wantsSpeech: true,
});

export const post = <Reply = unknown>(
  path: string,
  body?: unknown,
  options?: CallOptions,
): Call<Reply> => ({ method: 'POST', path, body, ...options });

export const put = <Reply = unknown>(path: string, body?: unknown): Call<Reply> => ({
  method: 'PUT',
  path,
  body,
});

export const patch = <Reply = unknown>(
  path: string,
  body: unknown,
  options?: CallOptions,
): Call<Reply> => ({ method: 'PATCH', path, body, ...options });

export const remove = <Reply = void>(path: string): Call<Reply> => ({ method: 'DELETE', path });

/** Builds a path; what the caller put in can't leave its place in it. */
export function at(parts: TemplateStringsArray, ...ids: readonly (string | number)[]): string {
  return String.raw({ raw: parts }, ...ids.map((id) => encodeURIComponent(id)));
}

export function bindEndpoints<Table extends EndpointTable>(
  table: Table,
  send: (call: Call) => Promise<unknown>,
): Bound<Table> {
  const bound = Object.entries(table).map(([name, endpoint]) => [
    name,
    (...args: never[]) => send(endpoint(...args)),
  ]);
  return Object.fromEntries(bound);
}
