import { EventEmitter } from 'node:events';

/** Names that the language and its tools ask every object for. */
const ASKED_OF_EVERYTHING = new Set(['then', 'toJSON', 'inspect', 'nodeType', 'domain']);

/**
 * Ends a prototype chain so that a call which the stand-in doesn't offer fails by its name,
 * instead of passing silently as `undefined`.
 */
export function refuseOthers<T extends object>(name: string, end: T): T {
  return new Proxy(end, {
    get(target, key, receiver) {
      if (typeof key === 'symbol' || key in target || ASKED_OF_EVERYTHING.has(key)) {
        return Reflect.get(target, key, receiver);
      }
      throw new Error(
        `The stand-in shell doesn't offer ${name}.${key}. If the core needs it, add it there.`,
      );
    },
  });
}

/** An object that offers exactly what it is given. */
export function strict<T extends object>(name: string, object: T): T {
  return Object.setPrototypeOf(object, refuseOthers(name, Object.prototype));
}

/**
 * The base of a class whose objects offer exactly what the class defines, and these events. Without
 * a list any event will do. Whoever listened for one that never comes would wait in silence.
 */
export function strictEmitter(name: string, events?: readonly string[]): new () => EventEmitter {
  class Base extends EventEmitter {
    override on(event: string | symbol, listener: (...args: unknown[]) => void): this {
      if (events && !events.includes(String(event))) {
        throw new Error(`The stand-in shell never tells of ${name}'s "${String(event)}".`);
      }
      return super.on(event, listener);
    }
  }
  Object.setPrototypeOf(Base.prototype, refuseOthers(name, EventEmitter.prototype));
  return Base;
}

/**
 * An object of the shell outlives what it stands for, and then fails at every call but a few, as
 * the real one does: whoever forgets to ask `isDestroyed` shall learn of it here.
 */
export function bury(object: object, ownNames: readonly string[] = []): void {
  for (const name of ownNames) Reflect.deleteProperty(object, name);
  const living = Object.getPrototypeOf(object);
  const remains = new Proxy(Object.create(living), {
    get(target, key, receiver) {
      const works =
        typeof key === 'symbol' || key === 'isDestroyed' || key in EventEmitter.prototype;
      if (works || ASKED_OF_EVERYTHING.has(key)) return Reflect.get(target, key, receiver);
      throw new TypeError('Object has been destroyed');
    },
  });
  Object.setPrototypeOf(object, remains);
}

/** What a listener gets as its first argument, with the details of the event in it. */
export class ShellEvent {
  defaultPrevented = false;

  preventDefault = (): void => {
    this.defaultPrevented = true;
  };

  static with<T extends object>(details: T): ShellEvent & T {
    const event = new ShellEvent();
    return Object.defineProperties(event, Object.getOwnPropertyDescriptors(details)) as ShellEvent &
      T;
  }
}
