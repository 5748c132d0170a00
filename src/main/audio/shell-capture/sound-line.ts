import type { SoundNews, SoundOrder } from '#shared/audio/sound-page';

/** Opens the page. Orders may be posted at once; they wait until it has loaded. */
export type OpenSoundPage = (listener: {
  onNews(news: SoundNews): void;
  onGone(reason: string): void;
}) => (order: SoundOrder) => void;

type Wish = { kind: 'list' } | Omit<Extract<SoundOrder, { kind: 'open' }>, 'id'>;

/** The core's line to the sound page, which is opened when it is first needed, and after its death. */
export class SoundLine {
  readonly #openPage: OpenSoundPage;
  readonly #followers = new Map<number, (news: SoundNews) => void>();
  #post: ReturnType<OpenSoundPage> | undefined;
  #lastId = 0;

  constructor(openPage: OpenSoundPage) {
    this.#openPage = openPage;
  }

  /** Gives an order and follows what comes of it, until the returned end is called. */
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
