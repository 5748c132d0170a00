/*
 * Starts the process in which the models run and gives the supervisor a handle to it. Messages go
 * over a `MessageChannelMain`: the child gets `port2` with its first message, and `port1` stays
 * here behind `post` and `onMessage`.
 */
import { fileURLToPath } from 'node:url';
import { app, MessageChannelMain, utilityProcess } from 'electron';
import { resolveSttModelsDir } from './model-files';
import type { InferenceWorkerHandle } from './supervisor';

/** The build puts it beside the core's own file. */
const WORKER_FILE = 'inference-worker.js';

export function modelsDirOfThisBuild(): string {
  const { resourcesPath } = process;
  const { isPackaged } = app;
  return resolveSttModelsDir({ isPackaged, resourcesPath, appPath: app.getAppPath() });
}

export function spawnInferenceWorker(): InferenceWorkerHandle {
  const workerPath = fileURLToPath(new URL(WORKER_FILE, import.meta.url));
  const child = utilityProcess.fork(workerPath, [], { serviceName: 'stt-inference' });
  let onExit: ((code: number | undefined) => void) | undefined;
  // An error may be followed by an exit, so the listener is taken out before it is called and
  // hears of one end at most. After an error it gets no code.
  function reportEnd(code?: number): void {
    const listener = onExit;
    onExit = undefined;
    listener?.(code);
  }
  child.on('exit', reportEnd);
  child.on('error', (type, location) => {
    console.warn(`[SttInfer] utility process error: ${type} at ${location}`);
    reportEnd();
  });

  const { port1, port2 } = new MessageChannelMain();
  child.postMessage({ t: 'port' }, [port2]);
  port1.start();
  return {
    post: (message) => port1.postMessage(message),
    onMessage: (listener) => port1.on('message', ({ data }) => listener(data)),
    onExit(listener) {
      onExit = listener;
    },
    kill() {
      try {
        port1.close();
      } catch {
        // It has gone with its other end.
      }
      // Has to run even if closing the port throws, which is why the catch above swallows that.
      child.kill();
    },
  };
}
