/*
 * Keeps entries in a map and answers a missing key or index with null, as a page's storage does.
 */
import type { PageStorage } from '#shared/base/page-storage';

/** Page storage for tests of rules that run without a page. */
export class FakeStorage implements PageStorage {
  readonly entries = new Map<string, string>();
  /**
   * While set, each write throws, even over an existing key, and what was stored stays.
   */
  isFull = false;

  get length(): number {
    return this.entries.size;
  }

  key(index: number): string | null {
    // Map order is insertion order, so a removal moves later keys down one index.
    return [...this.entries.keys()][index] ?? null;
  }

  getItem(key: string): string | null {
    return this.entries.get(key) ?? null;
  }

  setItem(key: string, value: string): void {
    if (this.isFull) throw new Error('Setting the value exceeded the quota.');
    this.entries.set(key, value);
  }

  removeItem(key: string): void {
    this.entries.delete(key);
  }
}
