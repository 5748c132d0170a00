import type {
  AppBridge,
  EventArgs,
  EventName,
  MessageName,
  RequestArgs,
  RequestName,
  RequestReply,
} from '#shared/bridge/app-bridge';
import { SEALED_PREFIX } from '#shared/session/sealed-secret';

type Answer = (...args: never[]) => unknown;

/**
 * The core as a page's test plays it. It seals secrets like the real one; every other request fails
 * until the test has given it an answer.
 */
export class FakeCore {
  /** What the page asked and said, in order: the name, then the arguments. */
  readonly heard: [name: RequestName | MessageName, ...args: unknown[]][] = [];
  readonly #answers = new Map<RequestName, Answer>();
  readonly #listeners = new Map<EventName, Set<(...args: unknown[]) => void>>();

  /** Becomes the core of this page. */
  constructor(platform = 'darwin') {
    this.answer('secret:seal', (secret) => SEALED_PREFIX + btoa(secret));
    this.answer('secret:open', (sealed) => atob(sealed.slice(SEALED_PREFIX.length)));
    Object.defineProperty(window, 'appBridge', {
      value: this.#bridge(platform),
      configurable: true,
    });
  }

  answer<N extends RequestName>(
    name: N,
    answer: (...args: RequestArgs<N>) => RequestReply<N> | Promise<RequestReply<N>>,
  ): void {
    this.#answers.set(name, answer as Answer);
  }

  tell<N extends EventName>(name: N, ...args: EventArgs<N>): void {
    for (const listener of [...(this.#listeners.get(name) ?? [])]) listener(...args);
  }

  /** Quitting would ask about something that isn't saved. */
  get asksBeforeQuit(): boolean {
    return this.heard.findLast(([name]) => name === 'quit:unsaved-form')?.[1] === true;
  }

  #bridge(platform: string): AppBridge {
    const send = (name: MessageName, ...args: readonly unknown[]): void => {
      this.heard.push([name, ...args]);
    };
    const invoke = async (name: RequestName, ...args: never[]): Promise<unknown> => {
      this.heard.push([name, ...args]);
      const answer = this.#answers.get(name);
      if (!answer) throw new Error(`No handler registered for '${name}'`);
      return answer(...args);
    };
    const on = (name: EventName, listener: (...args: unknown[]) => void): (() => void) => {
      const listeners = this.#listeners.get(name) ?? new Set();
      this.#listeners.set(name, listeners.add(listener));
      return () => listeners.delete(listener);
    };
    return {
      window: {
        minimize: () => send('window:minimize'),
        maximize: () => send('window:maximize'),
        close: () => send('window:close'),
      },
      platform,
      osVersion: '15.0',
      invoke: invoke as AppBridge['invoke'],
      send,
      on: on as AppBridge['on'],
    };
  }
}
