/*
 * Runs a script of the application as a forked Node process and passes messages between the two.
 * The host module is imported ahead of the script and sets up the other end. Transferred ports
 * can't cross the process boundary, so they stay here and only their numbers travel. The child's
 * exit becomes an `exit` event and, unless the code is 0, a `child-process-gone` on `app`.
 */
import { type ChildProcess, fork } from 'node:child_process';
import { constants } from 'node:os';
import type { Readable } from 'node:stream';
import type { ForkOptions } from 'electron';
import { app } from '../app';
import { ShellEvent, strict, strictEmitter } from '../strict';
import type { MessagePortMain, UtilityMessage } from './message-port';

/** The newest process of each service. */
const services = new Map<string | undefined, ChildProcess>();

/** A script of the application in a process of its own. */
class UtilityProcess extends strictEmitter('UtilityProcess', [
  'spawn',
  'message',
  'exit',
  'error',
]) {
  readonly #child: ChildProcess;
  readonly #ports = new Map<number, MessagePortMain>();
  #lastPort = 0;

  constructor(modulePath: string, args: string[], options: ForkOptions) {
    super();
    const host = new URL('./utility-host.js', import.meta.url).href;
    this.#child = fork(modulePath, args, {
      execArgv: ['--import', host, ...(options.execArgv ?? [])],
      ...(options.env ? { env: { ...options.env } } : {}),
      serialization: 'advanced',
      silent: options.stdio === 'pipe',
      ...(options.cwd ? { cwd: options.cwd } : {}),
    });
    // A second fork under the same name takes the entry over, so `crashService` then reaches only
    // the newer process.
    services.set(options.serviceName, this.#child);
    this.#child.once('spawn', () => this.emit('spawn'));
    this.#child.on('message', (message) => this.#receive(message as UtilityMessage));
    this.#child.once('exit', (code, signal) => {
      // Node gives either a code or a signal: after SIGKILL the code is null and the signal's
      // number, 9, takes its place.
      const exitCode = code ?? (signal ? constants.signals[signal] : 1);
      this.emit('exit', exitCode);
      if (exitCode !== 0) this.#reportGone(exitCode, signal, options.serviceName);
    });
  }

  get pid(): number | undefined {
    return this.#child.exitCode === null ? this.#child.pid : undefined;
  }

  get stdout(): Readable | null {
    return this.#child.stdout;
  }

  get stderr(): Readable | null {
    return this.#child.stderr;
  }

  postMessage(data: unknown, transfer: MessagePortMain[] = []): void {
    const ports = transfer.map((port) => {
      const id = ++this.#lastPort;
      this.#ports.set(id, port);
      // What the port's other end posts goes to the child under this number, and `#receive` uses
      // the same number for the way back. The first port gets 1.
      port.forwardTo((sent) => this.#send({ kind: 'port', port: id, data: sent }));
      return id;
    });
    this.#send({ kind: 'message', data, ports });
  }

  kill(): boolean {
    return this.#child.kill();
  }

  #send(message: UtilityMessage): void {
    // Once the channel has closed, messages are dropped, since `send` would fail with an error.
    if (this.#child.connected) this.#child.send(message);
  }

  #receive(message: UtilityMessage): void {
    if (message.kind === 'message') this.emit('message', message.data);
    else this.#ports.get(message.port)?.postMessage(message.data);
  }

  #reportGone(exitCode: number, signal: string | null, serviceName = 'Node Utility Process') {
    app.emit('child-process-gone', new ShellEvent(), {
      type: 'Utility',
      reason: signal ? 'killed' : 'abnormal-exit',
      exitCode,
      serviceName: 'node.mojom.NodeService',
      name: serviceName,
    });
  }
}

export const utilityProcess = strict('utilityProcess', {
  fork: (modulePath: string, args: string[] = [], options: ForkOptions = {}) =>
    new UtilityProcess(modulePath, args, options),
});

export const utilityControls = {
  /** Ends a service's process as a crash would. Says whether there was one. */
  crashService: (name: string): boolean => services.get(name)?.kill('SIGKILL') ?? false,
};
