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
import { getFloatingWindow, getMainWindow } from '../windows/open-windows';
import { isTrustedSender, logRejection } from './trusted';

/** What arrives from a page is as many values as promised at most, and each could be anything. */
type Untrusted<Args extends readonly unknown[]> = { [At in keyof Args]?: unknown };

type Answer<N extends RequestName> = (
  event: IpcMainInvokeEvent,
  ...args: Untrusted<RequestArgs<N>>
) => RequestReply<N> | Promise<RequestReply<N>>;

/** Requests that only one window may make need a reply for everybody else; an error fails them. */
type Refusal<N extends RequestName> = (typeof REQUESTS)[N]['from'] extends
  | 'main window'
  | 'floating window'
  ? [refusal: RequestReply<N> | Error]
  : [];

const answered = new Set<string>();

/**
 * Registers the core's answer to a request, behind the gate that the table names for it.
 * Call it once per name: a second answer to one request is a mistake that the shell reports.
 */
export function answer<N extends RequestName>(
  name: N,
  reply: Answer<N>,
  ...[refusal]: Refusal<N>
): void {
  const rule = REQUESTS[name].from;
  answered.add(name);
  ipcMain.handle(name, (event, ...args) => {
    if (isAdmitted(event, rule)) return reply(event, ...(args as Untrusted<RequestArgs<N>>));
    if (rule === 'trusted page') {
      logRejection(name);
      throw new Error('IPC_SENDER_FORBIDDEN');
    }
    if (refusal instanceof Error) throw refusal;
    return refusal;
  });
}

/**
 * Pages ask for more than the areas of this build answer, and live without the reply. They get
 * none here, where the shell would write an error for each question. Goes after all answers.
 */
export function answerNothingToTheRest(): void {
  for (const name of Object.keys(REQUESTS)) {
    if (!answered.has(name)) ipcMain.handle(name, () => undefined);
  }
}

/** Registers what the core does on a one-way message; from a wrong sender it is dropped. */
export function listen<N extends MessageName>(
  name: N,
  act: (event: IpcMainEvent, ...args: Untrusted<MessageArgs<N>>) => void,
): void {
  const rule = MESSAGES[name].from;
  ipcMain.on(name, (event, ...args) => {
    if (isAdmitted(event, rule)) act(event, ...(args as Untrusted<MessageArgs<N>>));
    else if (rule === 'trusted page') logRejection(name);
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
