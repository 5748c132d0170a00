import type { AppBridge } from '#shared/bridge/app-bridge';
import { EVENTS, MESSAGES, REQUESTS } from '#shared/bridge/table';
import { messageOf } from '#shared/text/error-message';

const allowed = {
  requests: new Set(Object.keys(REQUESTS)),
  messages: new Set(Object.keys(MESSAGES)),
  events: new Set(Object.keys(EVENTS)),
};

/**
 * The shell puts this, and the name of the error's class, before the message of a request that the
 * core refused; pages compare the bare message.
 */
const SHELL_PREFIX = /^Error invoking remote method '[^']*': (?:\w*Error: )?/;

type Listener = (event: unknown, ...args: unknown[]) => void;

/** As much of the shell's messaging as the bridge passes on. */
interface ShellMessaging {
  invoke(name: string, ...args: unknown[]): Promise<unknown>;
  send(name: string, ...args: unknown[]): void;
  on(name: string, listener: Listener): unknown;
  removeListener(name: string, listener: Listener): unknown;
}

interface System {
  readonly platform: string;
  getSystemVersion(): string;
}

/** What a page gets: the names of the table, and nothing else of the shell. */
export function makeAppBridge(shell: ShellMessaging, system: System): AppBridge {
  const takeEarly = keepEarlyEvents(shell);

  async function invoke(name: string, ...args: unknown[]): Promise<unknown> {
    if (!allowed.requests.has(name)) throw new Error(`IPC invoke blocked: ${name}`);
    try {
      return await shell.invoke(name, ...args);
    } catch (error) {
      const message = messageOf(error);
      throw new Error(message.replace(SHELL_PREFIX, ''));
    }
  }

  function send(name: string, ...args: unknown[]): void {
    if (allowed.messages.has(name)) shell.send(name, ...args);
  }

  function on(name: string, listener: (...args: unknown[]) => void): () => void {
    if (!allowed.events.has(name)) return () => {};
    const passOn: Listener = (_event, ...args) => listener(...args);
    shell.on(name, passOn);
    const early = takeEarly(name);
    if (early) listener(...early);
    return () => {
      shell.removeListener(name, passOn);
    };
  }

  return {
    window: {
      minimize: () => send('window:minimize'),
      maximize: () => send('window:maximize'),
      close: () => send('window:close'),
    },
    platform: system.platform,
    osVersion: osVersion(system),
    invoke,
    send,
    on,
  } as AppBridge;
}

/** Stands in for the first listener of the events that wait for one; gives what it has heard, once. */
function keepEarlyEvents(shell: ShellMessaging): (name: string) => unknown[] | undefined {
  const waiting = new Map<string, unknown[] | undefined>();
  for (const [name, { awaitsListener }] of Object.entries(EVENTS)) {
    if (!awaitsListener) continue;
    waiting.set(name, undefined);
    shell.on(name, (_event, ...args) => waiting.has(name) && waiting.set(name, args));
  }
  return (name) => {
    const args = waiting.get(name);
    waiting.delete(name);
    return args;
  };
}

function osVersion(system: System): string {
  try {
    return system.getSystemVersion();
  } catch {
    return '';
  }
}
