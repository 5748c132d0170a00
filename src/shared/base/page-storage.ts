/** What we use of a page's local storage. It lives for years and is shared by all our windows. */
export interface PageStorage {
  readonly length: number;
  key(index: number): string | null;
  getItem(key: string): string | null;
  setItem(key: string, value: string): void;
  removeItem(key: string): void;
}

/** A list of its own, so that entries can be removed while one walks through it. */
export function keysWithPrefix(storage: PageStorage, prefix: string): string[] {
  return Array.from({ length: storage.length }, (_, index) => storage.key(index) ?? '').filter(
    (key) => key.startsWith(prefix),
  );
}

/** Whether the text is stored now: a full storage refuses a write, and a broken one loses it. */
export function tryToStore(storage: PageStorage, key: string, text: string): boolean {
  try {
    storage.setItem(key, text);
    return storage.getItem(key) === text;
  } catch {
    return false;
  }
}

/** Storage can be full or switched off. These are for what people can do without then. */

export function readStored(storage: PageStorage, key: string): string | null {
  return unlessItFails(() => storage.getItem(key)) ?? null;
}

export function readStoredJson(storage: PageStorage, key: string): unknown {
  return unlessItFails(() => JSON.parse(storage.getItem(key) ?? ''));
}

export function removeStored(storage: PageStorage, key: string): void {
  unlessItFails(() => storage.removeItem(key));
}

export function removeStoredWithPrefix(
  storage: PageStorage,
  prefix: string,
  isMeant: (key: string) => boolean = () => true,
): void {
  for (const key of unlessItFails(() => keysWithPrefix(storage, prefix)) ?? []) {
    if (isMeant(key)) removeStored(storage, key);
  }
}

function unlessItFails<Result>(work: () => Result): Result | undefined {
  try {
    return work();
  } catch {
    return undefined;
  }
}
