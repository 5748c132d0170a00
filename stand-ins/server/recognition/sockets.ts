/*
 * Connects sockets to protocol listeners and lets a test spoil the connections of one channel. A
 * listener is built around a reply bound to its socket, then gets binary frames as bytes and text
 * frames as parsed JSON. The troubles act on the sockets open at that moment, so one opened later
 * works normally.
 */
import type { WebSocket } from 'ws';
import type { SttChannel } from '#shared/audio/channel';
import { parseJson } from '#shared/base/parse-json';

/** One protocol's side of a socket. */
export interface Listener {
  /** With what the frame holds as JSON, or nothing. */
  onText(message: unknown): void;
  onBinary(bytes: Buffer): void;
}

export interface Reply {
  send(message: object): void;
  close(): void;
}

/** The providers' open sockets, and the troubles that a test can give them. */
export class ProviderSockets {
  readonly #open = new Map<WebSocket, SttChannel>();
  readonly #deaf = new WeakSet<WebSocket>();
  readonly #dead = new WeakSet<WebSocket>();

  serve(socket: WebSocket, channel: SttChannel, listen: (reply: Reply) => Listener): void {
    const listener = listen({
      send: (message) => socket.send(JSON.stringify(message)),
      close: () => socket.close(1000),
    });
    this.#open.set(socket, channel);
    socket.on('close', () => this.#open.delete(socket));
    socket.on('ping', (data) => !this.#dead.has(socket) && socket.pong(data));
    socket.on('message', (data: Buffer, isBinary) => {
      // Messages can still come in while a socket is closing; they are dropped, so a listener that
      // has closed its reply hears nothing more.
      if (this.#deaf.has(socket) || socket.readyState !== socket.OPEN) return;
      if (isBinary) listener.onBinary(data);
      else listener.onText(parseJson(data.toString()));
    });
  }

  cut(channel: SttChannel): void {
    // Ends the connection without a closing handshake, unlike the close with code 1000 above.
    for (const socket of this.#of(channel)) socket.terminate();
  }

  silence(channel: SttChannel): void {
    for (const socket of this.#of(channel)) this.#deaf.add(socket);
  }

  killLine(channel: SttChannel): void {
    this.silence(channel);
    for (const socket of this.#of(channel)) this.#dead.add(socket);
  }

  #of(channel: SttChannel): WebSocket[] {
    // A copy, so sockets can leave the map while a caller walks the list.
    return [...this.#open].flatMap(([socket, own]) => (own === channel ? socket : []));
  }
}
