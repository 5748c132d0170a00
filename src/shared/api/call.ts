import { fieldsOf, isRecord } from '#shared/base/is-record';
import { joinPresent } from '#shared/text/join-present';
import type { CallLimits } from './call-watch';
import { ApiFailure } from './failure';
import type { RawReply } from './raw-reply';

/**
 * One request to the server, written down before anything is sent. An endpoint is a row of a
 * table: a function from the caller's arguments to its call.
 */

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** Members without a value are left out of the address. */
type Query = Readonly<Record<string, string | number | undefined>>;

export type HeaderMap = Readonly<Record<string, string>>;

export interface CallOptions extends CallLimits {
  readonly query?: Query;
  readonly headers?: HeaderMap;
  /** A longer body fails the call. */
  readonly maxBytes?: number;
  /** A redirect fails the call, as a lost connection does. */
  readonly redirect?: 'error';
}

export interface Call<Reply = unknown> extends CallOptions {
  readonly method: Method;
  /** Relative to the API base, with a slash in front. */
  readonly path: string;
  /** A form travels as a form, anything else as JSON. */
  readonly body?: unknown;
  /** Makes the result of a successful reply. Without it, that is the `data` of the envelope. */
  readonly read?: (reply: RawReply) => Promise<Reply>;
}

type EndpointTable = Readonly<Record<string, (...args: never[]) => Call>>;

/** What a table offers once it is bound to a sender: the same names, each sending its call. */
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

const withBody =
  (method: Method) =>
  <Reply = unknown>(path: string, body?: unknown, options?: CallOptions): Call<Reply> => ({
    method,
    path,
    body,
    ...options,
  });

export const post = withBody('POST');
export const put = withBody('PUT');
export const patch = withBody('PATCH');

export const remove = <Reply = void>(
  path: string,
  body?: unknown,
  options?: CallOptions,
): Call<Reply> => withBody('DELETE')(path, body, options);

/** The call whose `data` goes through a reader, which fails for what can't be trusted. */
export const checked = <Reply>(call: Call, check: (data: unknown) => Reply): Call<Reply> => ({
  ...call,
  read: async (reply) => check(await reply.data()),
});

/**
 * What stands for nothing in a reply: '' for a text, null for one that may be missing, and [] for a list.
 * The brackets of a list hold the same of each entry, which may be no more than {}, and then the member
 * that a mere text stands for.
 */
export type Blanks<Data> = Data extends string
  ? '' | null
  : Data extends readonly (infer Entry)[]
    ? readonly [] | readonly [Blanks<Entry>, (keyof Entry)?]
    : { readonly [Name in keyof Data]?: Blanks<NonNullable<Data[Name]>> };

type AnyBlanks = '' | null | [AnyBlanks?, string?] | { [name: string]: AnyBlanks };

/**
 * The call whose `data` has these blanks also where the server writes null for them, or leaves them
 * out. Models write a record in place of a text, or a text in place of a list: that is read as what it
 * should be. From a list of records it leaves out what is none: a single null would take down the whole
 * page that walks through the list.
 */
export const withBlanks = <Reply>(call: Call<Reply>, blanks: Blanks<Reply>): Call<Reply> => ({
  ...call,
  async read(reply) {
    const { code, data } = await reply.envelope();
    // Only the server's own envelope says that there is nothing, or that something is done.
    if (!data && code !== 0) throw new ApiFailure('foreign');
    if (Array.isArray(blanks) && data && !Array.isArray(data)) throw new ApiFailure('unreadable');
    return readWith(blanks)(data);
  },
});

/** Reads data by its blanks, for a reply that some callers can do without: nothing stays nothing. */
export const readWith =
  <Data>(blanks: Blanks<Data>) =>
  (data: unknown): Data =>
    filled(data, blanks as AnyBlanks) as Data;

function filled(value: unknown, blanks: AnyBlanks): unknown {
  if (!blanks) return wordsOf(value) ?? blanks ?? value;
  if (Array.isArray(blanks)) {
    const [ofEach, ofText] = blanks;
    const list = entriesOf(value);
    if (ofEach === undefined) return list;
    if (!ofEach) return list.map(wordsOf).filter(Boolean);
    return list
      .map((entry) => (ofText && typeof entry === 'string' ? { [ofText]: entry } : entry))
      .filter(isRecord)
      .map((entry) => filled(entry, ofEach));
  }
  if (!value) return value;
  const fields = fieldsOf(value);
  const members = Object.entries(blanks)
    .map(([name, ofMember]) => [name, filled(fields[name], ofMember)] as const)
    .filter(([, member]) => member !== undefined);
  return { ...fields, ...Object.fromEntries(members) };
}

/** A list in one text has a line for each entry. */
function entriesOf(value: unknown): unknown[] {
  if (Array.isArray(value)) return value;
  if (typeof value === 'string') return value.split('\n').filter((line) => line.trim());
  return isRecord(value) ? [value] : [];
}

/** Those of a list or a record stand in lines. A name is told where it is one for people: "优点：…". */
function wordsOf(value: unknown): string | undefined {
  if (typeof value === 'string') return value;
  if (typeof value === 'number') return String(value);
  if (typeof value === 'boolean') return '';
  if (Array.isArray(value)) return joinPresent(value.map(wordsOf), '\n');
  if (!isRecord(value)) return undefined;
  const lines = Object.entries(value).map(([name, member]) => {
    const words = wordsOf(member);
    return words && /\P{ASCII}/u.test(name) ? `${name}：${words}` : words;
  });
  return joinPresent(lines, '\n');
}

/** Builds a path; what the caller put in can't leave its place in it. */
export function at(parts: TemplateStringsArray, ...ids: readonly (string | number)[]): string {
  return String.raw({ raw: parts }, ...ids.map((id) => encodeURIComponent(id)));
}

type FormPart = string | { readonly file: Blob; readonly fileName: string };

/** A multipart body with the parts in this order; those without a value are left out. */
export function form(parts: Readonly<Record<string, FormPart | undefined>>): FormData {
  const body = new FormData();
  for (const [name, part] of Object.entries(parts)) {
    if (typeof part === 'string') body.append(name, part);
    else if (part) body.append(name, part.file, part.fileName);
  }
  return body;
}

export function bindEndpoints<Table extends EndpointTable>(
  table: Table,
  sender: { send(call: Call): Promise<unknown> },
): Bound<Table> {
  const bound = Object.entries(table).map(([name, endpoint]) => [
    name,
    async (...args: never[]) => sender.send(endpoint(...args)),
  ]);
  return Object.fromEntries(bound);
}
