import type { OutgoingHttpHeaders } from 'node:http';
import type { WebSocket } from 'ws';

/** What an endpoint gives where its reply is no envelope. */

interface Head {
  status?: number;
  headers?: OutgoingHttpHeaders;
}

/** A chunk of a streamed reply, or a wait on the server's clock before the next. */
export type Piece = string | Uint8Array | { pauseMs: number };

/** From a generator, the next piece is asked for only while the client listens. */
export type Pieces = Iterable<Piece> | AsyncIterable<Piece>;

type ReplyBody =
  | { kind: 'whole'; content: string | Uint8Array }
  | { kind: 'stream'; pieces: Pieces }
  | { kind: 'socket'; serve(socket: WebSocket): void };

export class Reply {
  constructor(
    readonly status: number,
    readonly headers: OutgoingHttpHeaders,
    readonly body: ReplyBody,
  ) {}
}

function reply(type: string, body: ReplyBody, { status = 200, headers }: Head): Reply {
  return new Reply(status, { 'Content-Type': type, ...headers }, body);
}

/** A file, a page, a sound. */
export function raw(type: string, content: string | Uint8Array, head: Head = {}): Reply {
  return reply(type, { kind: 'whole', content }, head);
}

export function json(value: unknown, head: Head = {}): Reply {
  return raw('application/json; charset=utf-8', JSON.stringify(value), head);
}

function streamed(type: string, pieces: Pieces, head: Head = {}): Reply {
  return reply(type, { kind: 'stream', pieces }, head);
}

export function eventStream(pieces: Pieces): Reply {
  return streamed('text/event-stream; charset=utf-8', pieces);
}

/** One event of an event stream. A text goes as it is, anything else as JSON. */
export function frame(data: unknown, event?: string): string {
  const lines = (typeof data === 'string' ? data : JSON.stringify(data)).split('\n');
  const name = event === undefined ? '' : `event: ${event}\n`;
  return `${name}${lines.map((line) => `data: ${line}\n`).join('')}\n`;
}

export function pause(ms: number): Piece {
  return { pauseMs: ms };
}

/** Accepts a WebSocket. To turn one away, the endpoint throws or gives any other reply. */
export function acceptSocket(
  serve: (socket: WebSocket) => void,
  headers: OutgoingHttpHeaders = {},
): Reply {
  return new Reply(101, headers, { kind: 'socket', serve });
}
