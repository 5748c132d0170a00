import type { Call } from '../call';
import type { FilePart } from './file-part';

type FormPart = string | { readonly file: FilePart; readonly fileName: string };

/** A call of the table that serves every kind of client. */
export interface CoreCall<Reply = unknown> extends Call<Reply> {
  /** Part of signing in: a 401 answers the request and ends no session. */
  readonly skipUnauthorized?: true;
  /** Sent as a multipart form, in place of a body. */
  readonly form?: Readonly<Record<string, FormPart>>;
  /** Fails for a reply that can't be trusted. */
  readonly check?: (reply: unknown) => Reply;
}

export const signingIn = <Reply>(call: Call<Reply>): CoreCall<Reply> => ({
  ...call,
  skipUnauthorized: true,
});

/** How a kind of client reaches the server. */
export interface ApiTransport {
  /** Gives the `data` of the reply's envelope. */
  request(call: CoreCall): Promise<unknown>;
  /** Gives the reply as it is. */
  binary(call: CoreCall): Promise<unknown>;
  /** Opens an event stream. */
  stream(call: CoreCall): Promise<ReadableStream<Uint8Array>>;
}
