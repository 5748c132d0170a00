import type { SoundNews, SoundOrder } from '#shared/audio/sound-page';

/** Opens the sound page, and gives the way to send it orders. Those wait until it has loaded. */
export type OpenSoundPage = (listener: {
  onNews(news: SoundNews): void;
  onGone(reason: string): void;
}) => (order: SoundOrder) => void;

type Wish = { kind: 'list' } | Omit<Extract<SoundOrder, { kind: 'open' }>, 'id'>;

/**
 * Carries orders to the sound page, and its news back. The first order opens the page; after a
 * crash, the next order opens it anew.
 */
export class SoundLine {
  readonly #openPage: OpenSoundPage;
  readonly #followers = new Map<number, (news: SoundNews) => void>();
  #post: ReturnType<OpenSoundPage> | undefined;
  #lastId = 0;

  constructor(openPage: OpenSoundPage) {
    this.#openPage = openPage;
  }

  /** Sends an order, and tells `follow` all news of it until the returned function is called. */
  order(wish: Wish, follow: (news: SoundNews) => void): () => void {
    const id = ++this.#lastId;
    this.#followers.set(id, follow);
    this.#post ??= this.#openPage({
      onNews: (news) => this.#followers.get(news.id)?.(news),
      onGone: (reason) => this.#failAll(reason),
    });
    this.#post({ ...wish, id });
    return () => {
      if (this.#followers.delete(id) && wish.kind === 'open') this.#post?.({ kind: 'close', id });
    };
  }

  #failAll(reason: string): void {
    this.#post = undefined;
    const followers = [...this.#followers];
    this.#followers.clear();
    for (const [id, follow] of followers) follow({ kind: 'failed', id, reason });
  }
}
