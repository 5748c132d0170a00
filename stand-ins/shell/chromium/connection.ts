/*
 * Carries commands to Chromium and brings back replies and notices, as JSON messages that each end
 * in a NUL character. A session adds its own id to a command, and the connection numbers it and
 * keeps its promise until the reply with that number settles it. A message without a number goes
 * to the listeners of the session it names, or of the browser if it names none. Once reading
 * closes or writing fails, waiting commands are rejected and later ones fail at once.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { Protocol } from '../../../node_modules/playwright-core/types/protocol.js';

export type { Protocol };

type Commands = Protocol.CommandParameters;
type Results = Protocol.CommandReturnValues;
type Events = Protocol.Events;

interface Reply {
  id: number;
  result?: unknown;
  error?: { message: string };
}

interface Notice {
  method: string;
  params: unknown;
  sessionId?: string;
}

/** Speaks with Chromium over a pair of pipes. Chromium ends when they close, however we end. */
export class Connection {
  readonly browser: Session;
  readonly #sessions = new Map<string, Session>();
  readonly #waiting = new Map<
    number,
    { method: string; resolve(result: unknown): void; reject(error: Error): void }
  >();
  readonly #write: Writable;
  #lastId = 0;
  #closed = false;

  constructor(write: Writable, read: Readable) {
    this.#write = write;
    this.browser = new Session(this, undefined);
    // A picture comes in hundreds of pieces, so they are put together only once it is whole.
    let pieces: string[] = [];
    read.setEncoding('utf8');
    read.on('data', (chunk: string) => {
      // With `{"id":1` pending, the chunk `}\0{"id"` completes message 1 and leaves `{"id"` as the
      // start of the next. A chunk that ends in NUL leaves an empty piece, which joins harmlessly.
      const [first = '', ...more] = chunk.split('\0');
      pieces.push(first);
      for (const start of more) {
        this.#receive(JSON.parse(pieces.join('')) as Reply | Notice);
        pieces = [start];
      }
    });
    read.on('close', () => this.#close());
    write.on('error', () => this.#close());
  }

  /**
   * The same id gives the same object until it detaches, so listeners added by a caller get the
   * notices that #receive looks up by id.
   */
  session(id: string): Session {
    let session = this.#sessions.get(id);
    if (!session) {
      session = new Session(this, id);
      this.#sessions.set(id, session);
    }
    return session;
  }

  send(method: string, params: unknown, sessionId: string | undefined): Promise<unknown> {
    // After #close nothing settles a waiting command any more, so its promise would hang.
    if (this.#closed) return Promise.reject(new BrowserGone(method));
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      this.#waiting.set(id, { method, resolve, reject });
      this.#write.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #receive(message: Reply | Notice): void {
    if ('id' in message) {
      const command = this.#waiting.get(message.id);
      this.#waiting.delete(message.id);
      if (message.error) {
        command?.reject(new Error(`${command.method}: ${message.error.message}`));
      } else {
        command?.resolve(message.result);
      }
      return;
    }
    const session = message.sessionId ? this.session(message.sessionId) : this.browser;
    session.events.emit(message.method, message.params);
    // The params name the session that ended, which needn't be the one that gets the notice. Its
    // listeners go with it: the same id would then get a new, silent session.
    if (message.method === 'Target.detachedFromTarget') {
      this.#sessions.delete((message.params as { sessionId: string }).sessionId);
    }
  }

  #close(): void {
    if (this.#closed) return;
    this.#closed = true;
    for (const { method, reject } of this.#waiting.values()) reject(new BrowserGone(method));
    this.#waiting.clear();
  }
}

/** Chromium went away while a command was under way. */
class BrowserGone extends Error {
  constructor(method: string) {
    super(`${method}: Chromium has ended`);
  }
}

/** The browser itself, or one page or frame of it. */
export class Session {
  readonly events = new EventEmitter();

  constructor(
    readonly connection: Connection,
    readonly id: string | undefined,
  ) {}

  send<T extends keyof Commands>(method: T, params?: Commands[T]): Promise<Results[T]> {
    return this.connection.send(method, params ?? {}, this.id) as Promise<Results[T]>;
  }

  /** For commands whose page may close meanwhile, which then don't matter any more. */
  tell<T extends keyof Commands>(method: T, params?: Commands[T]): void {
    // Without the empty catch, a failed command would be an unhandled rejection, which ends Node
    // by default.
    this.send(method, params).catch(() => {});
  }

  on<T extends keyof Events>(event: T, listener: (params: Events[T]) => void): void {
    this.events.on(event, listener);
  }
}
