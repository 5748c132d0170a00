/*
 * Gives a forked script its `process.parentPort`, carried by Node's own channel between parent and
 * child. A message from the core goes to `parentPort`, or by its number to a port that was
 * transferred earlier. Messages for `parentPort` wait until the script listens for them.
 */
import { endWithStarter } from '../../starter';
import { strictEmitter } from '../strict';
import { MessagePortMain, type UtilityMessage } from './message-port';

/** Loaded ahead of a utility process's script, to give it the line to the core that it expects. */

const ports = new Map<number, MessagePortMain>();
const send = (message: UtilityMessage) => process.send?.(message);

class ParentPort extends strictEmitter('process.parentPort') {
  /** Messages that came before the script was there to listen. */
  #waiting: object[] | undefined = [];

  constructor() {
    super();
    this.on('newListener', (name) => {
      // Node emits `newListener` before it adds the listener, so emptying the queue at once would
      // lose what waits.
      if (name === 'message') setImmediate(() => this.#start());
    });
  }

  postMessage(data: unknown): void {
    send({ kind: 'message', data, ports: [] });
  }

  receive(event: object): void {
    if (this.#waiting) this.#waiting.push(event);
    else this.emit('message', event);
  }

  #start(): void {
    const waiting = this.#waiting ?? [];
    this.#waiting = undefined;
    for (const event of waiting) this.emit('message', event);
  }
}

function openPort(id: number): MessagePortMain {
  const { port1, port2 } = MessagePortMain.pair();
  // The script gets the other end: what it posts there comes out here and leaves under the port's
  // number.
  port2.forwardTo((data) => send({ kind: 'port', port: id, data }));
  ports.set(id, port2);
  return port1;
}

const parentPort = new ParentPort();
Object.defineProperty(process, 'parentPort', { value: parentPort });
process.on('message', (message: UtilityMessage) => {
  if (message.kind === 'port') ports.get(message.port)?.postMessage(message.data);
  else parentPort.receive({ data: message.data, ports: message.ports.map(openPort) });
});
endWithStarter();
