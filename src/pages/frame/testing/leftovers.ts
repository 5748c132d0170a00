/**
 * What our modules have set going on a page outlives them when the next test file loads them anew.
 * Each of these watches one kind of it, and gives back the way to end what is left.
 */

type End = () => void;

export function watchTimers(): End[] {
  return [
    watchCalls('setTimeout', 'clearTimeout'),
    watchCalls('setInterval', 'clearInterval'),
    watchCalls('requestAnimationFrame', 'cancelAnimationFrame'),
  ];
}

function watchCalls(setName: string, clearName: string): End {
  const [set, clear] = [Reflect.get(globalThis, setName), Reflect.get(globalThis, clearName)];
  const timers: { hasRef?(): boolean }[] = [];
  const watched = new Proxy(set, {
    apply(target, self, args) {
      const timer = Reflect.apply(target, self, args);
      timers.push(timer as object);
      return timer;
    },
  });
  Reflect.set(globalThis, setName, watched);
  return () => {
    Reflect.set(globalThis, setName, set);
    // A timer that keeps nobody waiting is the runtime's own, for its connections.
    for (const timer of timers) if (timer.hasRef?.() !== false) clear(timer);
  };
}

/** Libraries stay loaded, and some of them listen once for good, so theirs are left alone. */
export function watchListeners(target: EventTarget): End {
  const add = target.addEventListener;
  const ours: Parameters<typeof add>[] = [];
  target.addEventListener = (...args) => {
    const [, , caller = ''] = new Error().stack?.split('\n') ?? [];
    if (!caller.includes('node_modules')) ours.push(args);
    add.apply(target, args);
  };
  return () => {
    target.addEventListener = add;
    for (const args of ours) target.removeEventListener(...args);
  };
}

/** Tests put what the environment lacks on objects of the page, and replace what it has. */
export function watchMembers(object: object): End {
  const before: PropertyDescriptorMap = Object.getOwnPropertyDescriptors(object);
  return () => {
    for (const name of Object.getOwnPropertyNames(object)) {
      if (!(name in before)) Reflect.deleteProperty(object, name);
    }
    Object.defineProperties(object, before);
  };
}
