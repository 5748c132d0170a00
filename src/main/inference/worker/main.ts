/*
 * Connects an `InferenceWorker` to whoever started the process: over a transferred message port in
 * a utility process, over Node's own channel in a forked child. Either way, incoming messages go
 * to `handle` and answers leave through the function given to `workerThatSends`.
 */
import { setImmediate } from 'node:timers/promises';
import { stopwatchMs } from '../../time/system-clock';
import type { WorkerToHostMessage } from '../protocol';
import { InferenceWorker } from './inference-worker';
import { loadModels } from './onnx-models';

/** The program of the process in which the models run, so that they never hold up the core. */

const EXIT = { parentGone: 0, unhandledFailure: 1, noPort: 2 };

function workerThatSends(send: (message: WorkerToHostMessage) => void): InferenceWorker {
  return new InferenceWorker({
    send,
    load: loadModels,
    // Goes once round the event loop, where waiting messages are delivered. A resolved promise
    // would stay among the microtasks and let none in.
    letMessagesIn: () => setImmediate(),
    now: stopwatchMs,
  });
}

process.on('unhandledRejection', () => process.exit(EXIT.unhandledFailure));

if (process.parentPort) {
  // Only the port counts here; the message's content isn't looked at.
  process.parentPort.once('message', ({ ports: [port] }) => {
    if (!port) process.exit(EXIT.noPort);
    const worker = workerThatSends((message) => port.postMessage(message));
    port.on('message', ({ data }) => worker.handle(data));
    port.start();
  });
} else if (process.send) {
  const worker = workerThatSends((message) => process.send?.(message));
  process.on('message', (message) => worker.handle(message));
  process.on('disconnect', () => process.exit(EXIT.parentGone));
} else {
  throw new Error('The inference worker must be started as a utility process or a forked child');
}
