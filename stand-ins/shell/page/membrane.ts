/**
 * Lets two script worlds of one page call each other's functions. The worlds share nothing but
 * the page's events, whose details the browser copies from one world to the other, and whose
 * listeners run before the dispatch returns. So a call can answer at once, as in the real shell.
 */

type Packed =
  | { kind: 'value'; value: unknown }
  | { kind: 'function'; id: number }
  | { kind: 'promise'; id: number }
  | { kind: 'list'; items: Packed[] }
  | { kind: 'record'; entries: [string, Packed][] };

type Message =
  | { kind: 'expose'; key: string; value: Packed }
  | { kind: 'call'; id: number; args: Packed[] }
  | { kind: 'answer'; ok: boolean; value: Packed }
  | { kind: 'settled'; id: number; ok: boolean; value: Packed };

type AnyFunction = (...args: unknown[]) => unknown;

export interface Membrane {
  /** Publishes a frozen copy of a value as a global of the other world. */
  expose(key: string, value: unknown): void;
}

/** `secret` names the events, so that no other script of the page can listen in. */
export function openMembrane(secret: string, side: 'page' | 'bridge'): Membrane {
  // The page may replace these later; this side keeps the ones that the browser gave.
  const Event = CustomEvent;
  const dispatch = window.dispatchEvent.bind(window);
  const detailOf = Object.getOwnPropertyDescriptor(CustomEvent.prototype, 'detail')?.get as (
    this: CustomEvent,
  ) => Message;

  const own = `${secret}:${side}`;
  const other = `${secret}:${side === 'page' ? 'bridge' : 'page'}`;
  const functions = new Map<number, AnyFunction>();
  const waiting = new Map<
    number,
    { resolve(value: unknown): void; reject(error: unknown): void }
  >();
  let lastId = 0;
  let lastAnswer: Extract<Message, { kind: 'answer' }> | undefined;

  const tell = (message: Message) => dispatch(new Event(other, { detail: message }));

  function pack(value: unknown): Packed {
    if (typeof value === 'function') {
      functions.set(++lastId, value as AnyFunction);
      return { kind: 'function', id: lastId };
    }
    if (value instanceof Promise) {
      const id = ++lastId;
      value.then(
        (result) => tell({ kind: 'settled', id, ok: true, value: pack(result) }),
        (error) => tell({ kind: 'settled', id, ok: false, value: pack(error) }),
      );
      return { kind: 'promise', id };
    }
    if (Array.isArray(value)) return { kind: 'list', items: value.map(pack) };
    if (isPlainRecord(value)) {
      return {
        kind: 'record',
        entries: Object.entries(value).map(([key, entry]) => [key, pack(entry)]),
      };
    }
    return { kind: 'value', value };
  }

  function unpack(packed: Packed): unknown {
    switch (packed.kind) {
      case 'value':
        return packed.value;
      case 'list':
        return packed.items.map(unpack);
      case 'record':
        return Object.fromEntries(packed.entries.map(([key, entry]) => [key, unpack(entry)]));
      case 'function':
        return (...args: unknown[]) => call(packed.id, args);
      case 'promise':
        return new Promise((resolve, reject) => waiting.set(packed.id, { resolve, reject }));
    }
  }

  function call(id: number, args: unknown[]): unknown {
    lastAnswer = undefined;
    tell({ kind: 'call', id, args: args.map(pack) });
    const answer = lastAnswer as Extract<Message, { kind: 'answer' }> | undefined;
    if (!answer) throw new Error('The other side of the bridge is gone');
    const value = unpack(answer.value);
    if (!answer.ok) throw value;
    return value;
  }

  function answerCall(id: number, args: Packed[]): void {
    let answer: Message;
    try {
      answer = { kind: 'answer', ok: true, value: pack(functions.get(id)?.(...args.map(unpack))) };
    } catch (error) {
      answer = { kind: 'answer', ok: false, value: pack(error) };
    }
    tell(answer);
  }

  window.addEventListener(own, (event) => {
    const message = detailOf.call(event as CustomEvent);
    switch (message.kind) {
      case 'call':
        answerCall(message.id, message.args);
        break;
      case 'answer':
        lastAnswer = message;
        break;
      case 'settled': {
        const promise = waiting.get(message.id);
        waiting.delete(message.id);
        const value = unpack(message.value);
        if (message.ok) promise?.resolve(value);
        else promise?.reject(value);
        break;
      }
      case 'expose':
        Object.defineProperty(window, message.key, {
          value: freeze(unpack(message.value)),
          enumerable: true,
        });
    }
  });

  return { expose: (key, value) => void tell({ kind: 'expose', key, value: pack(value) }) };
}

function isPlainRecord(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return prototype === null || prototype === Object.prototype;
}

function freeze(value: unknown): unknown {
  if (typeof value === 'object' && value !== null) {
    for (const entry of Object.values(value)) freeze(entry);
    Object.freeze(value);
  }
  return value;
}
