/** What Chromium does for the windows of one application, and the test environment leaves out. */

const { setItem } = Storage.prototype;

/**
 * An empty storage that tells of every change, and the locks that windows share. In a test all
 * windows are one, so a writer hears of its own changes too.
 */
export function playBrowser(): void {
  localStorage.clear();
  Storage.prototype.setItem = function write(key: string, value: string): void {
    const isNews = this.getItem(key) !== value;
    setItem.call(this, key, value);
    const news = new StorageEvent('storage', { key, newValue: value });
    if (isNews) setTimeout(() => window.dispatchEvent(news));
  };
  Object.defineProperty(navigator, 'locks', { value: new FakeLocks(), configurable: true });
}

/** Whoever asks for a lock waits until those before have finished. */
class FakeLocks {
  readonly #queues = new Map<string, Promise<unknown>>();

  request<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
    const turn = (this.#queues.get(name) ?? Promise.resolve()).then(work);
    const settled = turn.catch(() => {});
    this.#queues.set(name, settled);
    return turn;
  }
}
