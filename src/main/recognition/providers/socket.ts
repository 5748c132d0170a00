import { WebSocket } from 'ws';
import { isRecord } from '#shared/base/is-record';
import { parseJson } from '#shared/base/parse-json';
import type { Clock } from '#shared/time/clock';
import { watchLine } from './line-watch';
import { AsrOpenError } from './session';

export interface SocketListener {
  opened(): void;
  /** Only text frames that hold a JSON object get here. */
  message(message: Record<string, unknown>): void;
  /** The upgrade was refused, or the connection broke. */
  failed(error: AsrOpenError): void;
  /** With `isDead`, the line has died without a close: what it took last has reached nobody. */
  closed(code: number, isDead?: boolean): void;
}

export interface ProviderSocket {
  /** Whether the socket took the frame: text as text, bytes as binary. */
  send(frame: string | Uint8Array): boolean;
  /** Ends with a closing handshake, or drops the connection at once. */
  end(gracefully: boolean): void;
}

export type SocketFactory = (
  url: string,
  headers: Readonly<Record<string, string>>,
  listener: SocketListener,
) => ProviderSocket;

export const closedBeforeReady = (code: number) =>
  new AsrOpenError('NETWORK', `closed before ready: ${code}`);

export const notConstructed = () => new AsrOpenError('NETWORK', 'websocket construction failed');

/** The providers write a number as text now and then. Anything else is not a number. */
export function numberIn(value: unknown): number | undefined {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
}

/** `trust` stands in for the usual authorities. */
export function webSockets(clock: Clock, trust?: { ca: string }): SocketFactory {
  return (url, headers, listener) => {
    // Audio doesn't get smaller by compression, only later.
    const socket = new WebSocket(url, { headers, perMessageDeflate: false, ...trust });
    let isDead = false;
    socket.on('open', () => {
      watchLine(socket, clock, () => {
        isDead = true;
        socket.terminate();
      });
      listener.opened();
    });
    socket.on('message', (data, isBinary) => {
      const message = isBinary ? undefined : parseJson(data.toString());
      if (isRecord(message)) listener.message(message);
    });
    // Whoever listens for a refusal has to end it: the library then leaves the request as it is.
    socket.on('unexpected-response', (_request, response) => {
      const status = response.statusCode ?? 0;
      const code = status === 401 || status === 403 ? 'AUTH' : 'NETWORK';
      response.resume();
      listener.failed(new AsrOpenError(code, `handshake rejected: HTTP ${status}`));
      socket.terminate();
    });
    socket.on('error', (error: NodeJS.ErrnoException) => {
      listener.failed(new AsrOpenError('NETWORK', `socket error: ${error.code ?? 'unknown'}`));
    });
    socket.on('close', (code) => listener.closed(code, isDead));

    return {
      send(frame) {
        // A closing socket would swallow the frame without a word.
        if (socket.readyState !== WebSocket.OPEN) return false;
        socket.send(frame);
        return true;
      },
      end: (gracefully) => (gracefully ? socket.close(1000) : socket.terminate()),
    };
  };
}
