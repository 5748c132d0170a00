/** What Chromium does for the windows of one application and the test environment doesn't. */

/** Whoever asks for a lock waits until those before have finished. */
class FakeLocks {
  readonly #queues = new Map<string, Promise<unknown>>();

  request<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
    const turn = (this.#queues.get(name) ?? Promise.resolve()).then(work);
    this.#queues.set(
      name,
      turn.catch(() => {}),
    );
    return turn;
  }
}

/** Gives the page the locks that windows share, and empty storage. */
export function playBrowser(): void {
  localStorage.clear();
  Object.defineProperty(navigator, 'locks', { value: new FakeLocks(), configurable: true });
}

/** Tells the windows of a test that another one has written; the writer hears it too, and rests. */
export function spreadStorage(key: string): void {
  window.dispatchEvent(new StorageEvent('storage', { key }));
}
