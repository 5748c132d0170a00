/*
 * Gives the preload script its `electron` and carries everything between it and the core. Messages
 * to the core leave as JSON through one binding, and those from the core come in through one
 * global function, which finds the listeners, the open port or the waiting request they belong to.
 * What the script exposes reaches the page's own world through the membrane. Key presses take
 * another way, a blocking request, because their answer is needed before the event goes on.
 */
import { fromWire, toWire } from '../wire';
import { openMembrane } from './membrane';
import {
  type FromPage,
  KEY_QUESTION_PATH,
  type KeyQuestion,
  POST_BINDING,
  RECEIVE_FUNCTION,
  type ToPage,
} from './messages';

/**
 * Runs in a world of its own before the page's code, and gives the product's bridge script what
 * a sandboxed script finds in the real shell: `require('electron')` and a small `process`.
 */

interface BridgeSettings {
  secret: string;
  platform: string;
  systemVersion: string;
}

type Listener = (event: unknown, ...args: unknown[]) => void;

declare const STAND_IN_SHELL_SETTINGS: BridgeSettings;
/** The product's script, wrapped into a function by the core; absent in a window without one. */
declare const STAND_IN_SHELL_PRELOAD:
  | ((require: (name: string) => unknown, module: object, exports: object, process: object) => void)
  | undefined;

const settings = STAND_IN_SHELL_SETTINGS;
const globals = globalThis as unknown as Record<string, (text: string) => void>;
/**
 * Without the binding the message is dropped silently.
 */
const post = (message: FromPage) => globals[POST_BINDING]?.(JSON.stringify(message));

const listeners = new Map<string, Listener[]>();
const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
let lastRequest = 0;

const ipcRenderer = {
  on(channel: string, listener: Listener) {
    // Each change stores a new array, so a listener that adds or removes others during a delivery
    // doesn't disturb the loop in `receive`.
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
  },
  removeListener(channel: string, listener: Listener) {
    const registered = listeners.get(channel) ?? [];
    const last = registered.lastIndexOf(listener);
    // An unknown listener gives -1, which would cut off the last one, so nothing is deleted then.
    // Of [a, b, a], removing a leaves [a, b].
    listeners.set(channel, registered.toSpliced(last, last < 0 ? 0 : 1));
  },
  send(channel: string, ...args: unknown[]) {
    post({ kind: 'send', channel, args: toWire(args) });
  },
  invoke(channel: string, ...args: unknown[]) {
    return new Promise((resolve, reject) => {
      const id = ++lastRequest;
      // Encoded before the request is noted: arguments that can't be encoded reject the promise
      // and leave no entry in `waiting`.
      const wire = toWire(args);
      waiting.set(id, { resolve, reject });
      post({ kind: 'invoke', id, channel, args: wire });
    });
  },
};

const channels = new Map<number, MessagePort>();

/** A real port for the page, whose other end leads to the core's. */
function openPort(port: number): MessagePort {
  const { port1: ours, port2: theirs } = new MessageChannel();
  // The number that the core gave the port goes with each message, since all ports share the one
  // binding.
  ours.onmessage = ({ data }) => post({ kind: 'port', port, data: toWire(data) });
  channels.set(port, ours);
  return theirs;
}

function receive(message: ToPage): void {
  if (message.kind === 'port') {
    channels.get(message.port)?.postMessage(fromWire(message.data));
    return;
  }
  if (message.kind === 'event') {
    const args = fromWire(message.args) as unknown[];
    const event = { ports: message.ports.map(openPort) };
    for (const listener of listeners.get(message.channel) ?? []) listener(event, ...args);
    return;
  }
  // Each request is settled once and forgotten; an answer with an unknown id does nothing.
  const request = waiting.get(message.id);
  waiting.delete(message.id);
  if (message.kind === 'reply') request?.resolve(fromWire(message.value));
  else request?.reject(new Error(message.message));
}

/** The core decides about a key before the page sees it, so the page has to wait for the answer. */
function isSwallowed(event: KeyboardEvent): boolean {
  const question: KeyQuestion = {
    type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
    key: event.key,
    code: event.code,
    isAutoRepeat: event.repeat,
    isComposing: event.isComposing,
    shift: event.shiftKey,
    control: event.ctrlKey,
    alt: event.altKey,
    meta: event.metaKey,
    location: event.location,
    modifiers: [
      ...(event.shiftKey ? ['shift'] : []),
      ...(event.ctrlKey ? ['control'] : []),
      ...(event.altKey ? ['alt'] : []),
      ...(event.metaKey ? ['meta'] : []),
      ...(event.repeat ? ['isautorepeat'] : []),
    ],
  };
  const request = new XMLHttpRequest();
  try {
    const origin = location.protocol === 'file:' ? 'file://' : location.origin;
    const query = encodeURIComponent(JSON.stringify(question));
    // The `false` makes the request synchronous: the page's script stands still until the answer
    // is there, while the event can still be stopped.
    request.open('GET', `${origin}${KEY_QUESTION_PATH}?${query}`, false);
    request.send();
    return request.responseText === 'swallowed';
  } catch {
    // A question that fails counts as not swallowed, so the page still gets its key.
    return false;
  }
}

function watchInput(): void {
  const examine = (event: KeyboardEvent) => {
    // Events made by scripts pass without a question to the core.
    if (!event.isTrusted || !isSwallowed(event)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  // Capturing on the window comes ahead of the listeners on the page's elements, so a swallowed
  // key doesn't reach them.
  window.addEventListener('keydown', examine, true);
  window.addEventListener('keyup', examine, true);
  // This one waits for the bubbling phase, so that a page which shows its own menu has already
  // prevented the default.
  window.addEventListener('contextmenu', (event) => {
    if (event.defaultPrevented) return;
    // The shell has no menu of its own; the core may open one.
    event.preventDefault();
    const target = event.target as Partial<HTMLElement> | null;
    post({
      kind: 'context-menu',
      params: toWire({
        x: event.clientX,
        y: event.clientY,
        selectionText: String(window.getSelection() ?? ''),
        isEditable: target?.isContentEditable === true || 'value' in (target ?? {}),
      }),
    });
  });
}

function runPreload(): void {
  if (typeof STAND_IN_SHELL_PRELOAD === 'undefined') return;
  const membrane = openMembrane(settings.secret, 'bridge');
  const electron = {
    ipcRenderer,
    contextBridge: {
      exposeInMainWorld: (key: string, value: unknown) => membrane.expose(key, value),
    },
  };
  const process = {
    platform: settings.platform,
    getSystemVersion: () => settings.systemVersion,
  };
  const require = (name: string) => {
    if (name === 'electron') return electron;
    throw new Error(`module not found: ${name}`);
  };
  const module = { exports: {} };
  // A preload that throws doesn't stop the rest of this script, so input is still watched; the
  // core is told of the error.
  try {
    STAND_IN_SHELL_PRELOAD(require, module, module.exports, process);
  } catch (error) {
    console.error('Unable to load preload script', error);
    post({ kind: 'preload-error', error: toWire(error) });
  }
}

// A nested frame gets neither the core's messages nor the preload, but its input is watched all
// the same.
if (window === window.top) {
  globals[RECEIVE_FUNCTION] = (text) => receive(JSON.parse(text) as ToPage);
  runPreload();
}
watchInput();
