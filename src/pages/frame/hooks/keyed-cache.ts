/** Values of which each belongs to one user of one server. */
export interface KeyedCache<Value> {
  /** Nothing when none was ever set, which a stored null is not. */
  get(key: string): { readonly value: Value } | undefined;
  set(key: string, value: Value): void;
  clear(): void;
  /** Runs the listener after every change; gives the end. */
  subscribe(listener: () => void): () => void;
}

export function keyedCacheKey(apiBase: string, userId: string | null | undefined): string | null {
  return userId ? `${apiBase}\u0000${userId}` : null;
}

export function createKeyedCache<Value>(): KeyedCache<Value> {
  const entries = new Map<string, { readonly value: Value }>();
  const listeners = new Set<() => void>();
  const changed = (): void => {
    for (const listener of [...listeners]) listener();
  };
  return {
    get: (key) => entries.get(key),
    set(key, value) {
      entries.set(key, { value });
      changed();
    },
    clear() {
      entries.clear();
      changed();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
