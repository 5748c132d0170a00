import { strictEmitter } from '../strict';
import { MessagePortMain, type UtilityMessage } from './message-port';

/** Loaded ahead of a utility process's script, to give it the line to the core that it expects. */

const ports = new Map<number, MessagePortMain>();
const send = (message: UtilityMessage) => process.send?.(message);

class ParentPort extends strictEmitter('process.parentPort') {
  postMessage(data: unknown): void {
    send({ kind: 'message', data, ports: [] });
  }
}

function openPort(id: number): MessagePortMain {
  const { port1, port2 } = MessagePortMain.pair();
  port2.forwardTo((data) => send({ kind: 'port', port: id, data }));
  ports.set(id, port2);
  return port1;
}

const parentPort = new ParentPort();
Object.defineProperty(process, 'parentPort', { value: parentPort });
process.on('message', (message: UtilityMessage) => {
  if (message.kind === 'port') ports.get(message.port)?.postMessage(message.data);
  else parentPort.emit('message', { data: message.data, ports: message.ports.map(openPort) });
});
process.on('disconnect', () => process.exit(0));
