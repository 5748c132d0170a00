import { strictEmitter } from '../strict';

/** One end of a channel. What arrives before `start` waits. */
export class MessagePortMain extends strictEmitter('MessagePortMain', ['message']) {
  #deliver: (data: unknown) => void = () => {};
  #waiting: unknown[] | undefined = [];

  static pair(): { port1: MessagePortMain; port2: MessagePortMain } {
    const port1 = new MessagePortMain();
    const port2 = new MessagePortMain();
    port1.#deliver = (data) => port2.#receive(data);
    port2.#deliver = (data) => port1.#receive(data);
    return { port1, port2 };
  }

  postMessage(data: unknown): void {
    this.#deliver(structuredClone(data));
  }

  start(): void {
    const waiting = this.#waiting ?? [];
    this.#waiting = undefined;
    for (const data of waiting) this.#emitLater(data);
  }

  close(): void {
    this.#deliver = () => {};
    setImmediate(() => this.emit('close'));
  }

  /** Hands this end to another process: whatever arrives goes there instead. */
  forwardTo(send: (data: unknown) => void): void {
    this.on('message', ({ data }: { data: unknown }) => send(data));
    this.start();
  }

  #receive(data: unknown): void {
    if (this.#waiting) this.#waiting.push(data);
    else this.#emitLater(data);
  }

  #emitLater(data: unknown): void {
    setImmediate(() => this.emit('message', { data, ports: [] }));
  }
}

export class MessageChannelMain {
  readonly port1: MessagePortMain;
  readonly port2: MessagePortMain;

  constructor() {
    const { port1, port2 } = MessagePortMain.pair();
    this.port1 = port1;
    this.port2 = port2;
  }
}

/** What the core and a utility process send each other; `port` names a transferred end. */
export type UtilityMessage =
  | { kind: 'message'; data: unknown; ports: number[] }
  | { kind: 'port'; port: number; data: unknown };
