/*
 * Carries messages between the core and the bridge scripts in one page. Session events keep a map
 * from script worlds to frames, and that map decides who is heard and who is told. What a page
 * posts arrives as JSON through a binding and goes on to ipcMain, a kept port or the contents' own
 * events. Replies, events and port data go back as JSON, handed to a function in the bridge's
 * world.
 */
import type { Session } from '../chromium/connection';
import { ipcMain } from '../ipc-main';
import {
  BRIDGE_WORLD,
  type FromPage,
  POST_BINDING,
  RECEIVE_FUNCTION,
  type ToPage,
} from '../page/messages';
import { ShellEvent } from '../strict';
import type { MessagePortMain } from '../utility/message-port';
import { fromWire, toWire } from '../wire';
import type { WebFrameMain } from './frames';
import type { WebContents } from './web-contents';

/** The line between the core and the bridge scripts of one page. */
export class BridgeLink {
  readonly #contents: WebContents;
  readonly #session: Session;
  readonly #preload: string | undefined;
  /** The frames that can be reached, by the id of the script world of their bridge. */
  readonly #worlds = new Map<number, WebFrameMain>();
  /** The ends of channels that the page was handed. They stay here, and it names them by number. */
  readonly #ports: MessagePortMain[] = [];

  constructor(contents: WebContents, session: Session, preload: string | undefined) {
    this.#contents = contents;
    this.#session = session;
    this.#preload = preload;
    session.on('Runtime.executionContextCreated', ({ context }) => {
      // A world is recorded only if its frame is already known here; otherwise its posts are
      // dropped later.
      const frame = contents.frames.find((context.auxData as { frameId?: string }).frameId);
      if (context.name === BRIDGE_WORLD && frame) this.#worlds.set(context.id, frame);
    });
    session.on('Runtime.executionContextDestroyed', ({ executionContextId }) =>
      this.#worlds.delete(executionContextId),
    );
    session.on('Runtime.executionContextsCleared', () => this.#worlds.clear());
    session.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name === POST_BINDING) this.#receive(executionContextId, JSON.parse(payload) as FromPage);
    });
  }

  /** What no bridge is there to hear is lost, as in the real shell. */
  send(channel: string, args: unknown[], handedOver: MessagePortMain[] = []): void {
    const ports = handedOver.map((end) => {
      // push returns the new length, so the first end gets number 0. Nothing is ever removed,
      // which keeps earlier numbers valid.
      const port = this.#ports.push(end) - 1;
      end.forwardTo((data) => this.#tellPage({ kind: 'port', port, data: toWire(data) }));
      return port;
    });
    this.#tellPage({ kind: 'event', channel, args: toWire(args), ports });
  }

  #tellPage(message: ToPage): void {
    for (const [world, frame] of this.#worlds) {
      // Only a top frame hears events and port data. Replies bypass this and reach the world that
      // asked, even in a subframe.
      if (!frame.parent) this.#post(world, message);
    }
  }

  close(): void {
    this.#worlds.clear();
  }

  #receive(world: number, message: FromPage): void {
    // Drops posts from worlds that are gone or aren't a bridge's.
    if (!this.#worlds.has(world)) return;
    switch (message.kind) {
      case 'send':
        ipcMain.deliver(this.#senderIn(world), message.channel, message.args);
        break;
      case 'port':
        // A number that was never handed out is ignored.
        this.#ports[message.port]?.postMessage(fromWire(message.data));
        break;
      case 'invoke':
        this.#answer(world, message);
        break;
      case 'context-menu':
        this.#contents.emit('context-menu', new ShellEvent(), fromWire(message.params));
        break;
      case 'preload-error': {
        const error = fromWire(message.error);
        this.#contents.emit('preload-error', new ShellEvent(), this.#preload, error);
      }
    }
  }

  async #answer(world: number, request: Extract<FromPage, { kind: 'invoke' }>): Promise<void> {
    // Requests may overlap and finish in any order, so the id goes back with the outcome for the
    // page to match.
    const { id, channel, args } = request;
    const outcome = await ipcMain.answer(this.#senderIn(world), channel, args);
    this.#post(
      world,
      outcome.ok
        ? { kind: 'reply', id, value: outcome.value }
        : { kind: 'refusal', id, message: outcome.message },
    );
  }

  #senderIn(world: number) {
    // Looked up at each call, so it gives null once the world has gone.
    return { contents: this.#contents, frame: () => this.#worlds.get(world) ?? null };
  }

  #post(world: number, message: ToPage): void {
    // The message travels as an argument, not within the source, so its quotes can't break the
    // function.
    this.#session.tell('Runtime.callFunctionOn', {
      executionContextId: world,
      functionDeclaration: `function (text) { ${RECEIVE_FUNCTION}(text); }`,
      arguments: [{ value: JSON.stringify(message) }],
    });
  }
}
