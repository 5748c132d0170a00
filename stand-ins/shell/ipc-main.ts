/*
 * Passes what pages send on to the functions registered for a channel. A request goes to the
 * single handler of its channel and comes back as an outcome, while a one-way message is emitted
 * as an event and returns nothing. Both decode their arguments from wire text and hand over an
 * event built from the sender.
 */
import { ShellEvent, strictEmitter } from './strict';
import type { WebFrameMain } from './windows/frames';
import type { WebContents } from './windows/web-contents';
import { fromWire, toWire } from './wire';

interface Sender {
  contents: WebContents;
  /** Null once the frame has navigated away or is gone. */
  frame(): WebFrameMain | null;
}

type Handler = (event: unknown, ...args: unknown[]) => unknown;
type Outcome = { ok: true; value: string } | { ok: false; message: string };

class IpcMain extends strictEmitter('ipcMain') {
  readonly #handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler): void {
    // A request has one answer, so a second handler throws and the first stays in place.
    if (this.#handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.#handlers.set(channel, handler);
  }

  /** A request of a page, answered as text that the page can read. */
  async answer(sender: Sender, channel: string, args: string): Promise<Outcome> {
    // Decoding, the awaited handler and encoding all lie inside, so a failure in any of them
    // becomes an outcome with `ok: false`.
    try {
      const handler = this.#handlers.get(channel);
      if (!handler) throw new Error(`No handler registered for '${channel}'`);
      const value = await handler(eventFrom(sender), ...(fromWire(args) as unknown[]));
      return { ok: true, value: toWire(value) };
    } catch (error) {
      console.error(`Error occurred in handler for '${channel}':`, error);
      return { ok: false, message: `Error invoking remote method '${channel}': ${error}` };
    }
  }

  /** A one-way message of a page. */
  deliver(sender: Sender, channel: string, args: string): void {
    this.emit(channel, eventFrom(sender), ...(fromWire(args) as unknown[]));
  }
}

function eventFrom({ contents, frame }: Sender): ShellEvent {
  return ShellEvent.with({
    sender: contents,
    get senderFrame() {
      return frame();
    },
    reply: (channel: string, ...args: unknown[]) => contents.send(channel, ...args),
  });
}

export const ipcMain = new IpcMain();
