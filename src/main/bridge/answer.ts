import { type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import { isMainFrameOf } from '#shared/app-route';
import type {
  MessageArgs,
  MessageName,
  RequestArgs,
  RequestName,
  RequestReply,
} from '#shared/bridge/app-bridge';
import type { SenderRule } from '#shared/bridge/rows';
import { MESSAGES, REQUESTS } from '#shared/bridge/table';
import { getFloatingWindow, getMainWindow } from './open-windows';
import { type Places, type Readers, readArguments } from './read-arguments';
import { isTrustedSender, logRejection } from './trusted';

type Args = readonly unknown[];

/** A handler gets what was read, and last who sent it. */
type Handler<A extends Args, Event, Result> =
  Places<A> extends infer Values extends Args ? (...args: [...Values, Event]) => Result : never;

type Reading<A extends Args> = A extends readonly []
  ? unknown
  : {
      /** A reader for each argument, in their order. */
      read: Readers<Places<A>>;
    };

/** An error fails the request; anything else is its reply. */
type Outcome<N extends RequestName> = RequestReply<N> | Error;

type Refusing<N extends RequestName> = (typeof REQUESTS)[N]['from'] extends
  | 'main window'
  | 'floating window'
  ? {
      /** What everybody but the one window gets. */
      refused: Outcome<N>;
    }
  : unknown;

type Reply<N extends RequestName> = Handler<
  RequestArgs<N>,
  IpcMainInvokeEvent,
  RequestReply<N> | Promise<RequestReply<N>>
>;

/** Where nothing has to be said beside the handler, the handler alone will do. */
type Alone<Beside, Only> = unknown extends Beside ? Only : never;

type Answer<N extends RequestName, Beside = Reading<RequestArgs<N>> & Refusing<N>> =
  | Alone<Beside, Reply<N>>
  | (Beside & {
      reply: Reply<N>;
      /** What comes of arguments that can't be read; without it, the request fails. */
      unreadable?: Outcome<N> | ((...sent: unknown[]) => Outcome<N>);
    });

type Act<N extends MessageName> = Handler<MessageArgs<N>, IpcMainEvent, void>;

type Listener<N extends MessageName, Beside = Reading<MessageArgs<N>>> =
  Alone<Beside, Act<N>> | (Beside & { act: Act<N> });

/** The same forms as they are when the program runs, whatever the row. */
type AnyHandler = (...args: unknown[]) => unknown;
type AnyForm<Members> = AnyHandler | ({ read?: Readers<unknown[]> } & Members);

/**
 * Registers the core's answer to a request, behind the gate that the table names for it.
 * Call it once per name: a second answer to one request is a mistake that the shell reports.
 */
export function answer<N extends RequestName>(name: N, how: NoInfer<Answer<N>>): void {
  const given = how as AnyForm<{ reply: AnyHandler; refused?: unknown; unreadable?: unknown }>;
  const form = typeof given === 'function' ? { reply: given } : given;
  const rule: SenderRule = REQUESTS[name].from;
  ipcMain.handle(name, (event, ...sent) => {
    if (!isAdmitted(event, rule)) {
      if (rule !== 'trusted page') return settle(form.refused);
      logRejection(name);
      throw new Error('IPC_SENDER_FORBIDDEN');
    }
    const values = readArguments(form.read ?? [], sent);
    if (values) return form.reply(...values, event);
    if (!('unreadable' in form)) throw new Error('IPC_ARGUMENTS_INVALID');
    const { unreadable } = form;
    return settle(typeof unreadable === 'function' ? unreadable(...sent) : unreadable);
  });
}

function settle(outcome: unknown): unknown {
  if (outcome instanceof Error) throw outcome;
  return outcome;
}

/**
 * Registers what the core does on a one-way message. One from a wrong sender, or one that can't be
 * read, is dropped.
 */
export function listen<N extends MessageName>(name: N, how: NoInfer<Listener<N>>): void {
  const given = how as AnyForm<{ act: AnyHandler }>;
  const form = typeof given === 'function' ? { act: given } : given;
  const rule: SenderRule = MESSAGES[name].from;
  ipcMain.on(name, (event, ...sent) => {
    if (isAdmitted(event, rule)) {
      const values = readArguments(form.read ?? [], sent);
      if (values) form.act(...values, event);
    } else if (rule === 'trusted page') {
      logRejection(name);
    }
  });
}

function isAdmitted(event: IpcMainEvent | IpcMainInvokeEvent, rule: SenderRule): boolean {
  switch (rule) {
    case 'any page':
    case 'own':
      return true;
    case 'trusted page':
      return isTrustedSender(event);
    case 'main window':
      return isMainFrameOf(event, getMainWindow());
    case 'floating window':
      return isMainFrameOf(event, getFloatingWindow());
  }
}
