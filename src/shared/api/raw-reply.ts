import { fieldsOf } from '#shared/base/is-record';
import type { CallWatch } from './call-watch';
import { ApiFailure, isApiFailure } from './failure';

export interface Decoding {
  /** Bytes that are no UTF-8 fail the read, in place of becoming replacement characters. */
  readonly strict?: boolean;
}

/**
 * A reply of any status whose head has arrived. Its body can be read once, in one of the ways
 * below, and under the limits of its call; who doesn't want it calls `discard`.
 */
export class RawReply {
  readonly status: number;
  readonly ok: boolean;
  readonly headers: Headers;
  readonly #body: Response['body'];
  readonly #watch: CallWatch;
  readonly #maxBytes: number;

  constructor(response: Response, watch: CallWatch, maxBytes = Number.POSITIVE_INFINITY) {
    this.status = response.status;
    this.ok = response.ok;
    this.headers = response.headers;
    this.#body = response.body;
    this.#watch = watch;
    this.#maxBytes = maxBytes;
  }

  get hasBody(): boolean {
    return this.#body !== null;
  }

  /** The body as it arrives. Leaving the loop early ends the request. */
  async *chunks(): AsyncGenerator<Uint8Array> {
    const reader = this.#body?.getReader();
    let size = 0;
    let isWhole = false;
    try {
      while (reader) {
        const { done, value } = await this.#watch.waitFor(() => reader.read());
        if (done) break;
        size += value.byteLength;
        if (size > this.#maxBytes) throw this.#watch.fail(new ApiFailure('too-large'));
        yield value;
      }
      isWhole = true;
    } finally {
      if (isWhole) this.#watch.finish();
      else {
        reader?.cancel().catch(() => {});
        this.discard();
      }
    }
  }

  /** The body's text as it arrives; a character that two chunks share comes whole. */
  async *texts({ strict = false }: Decoding = {}): AsyncGenerator<string> {
    const decoder = new TextDecoder('utf-8', { fatal: strict });
    for await (const chunk of this.chunks()) {
      yield readable(() => decoder.decode(chunk, { stream: true }));
    }
    yield readable(() => decoder.decode());
  }

  async bytes(): Promise<Uint8Array<ArrayBuffer>> {
    const chunks: Uint8Array[] = [];
    for await (const chunk of this.chunks()) chunks.push(chunk);
    const whole = new Uint8Array(chunks.reduce((size, chunk) => size + chunk.byteLength, 0));
    let offset = 0;
    for (const chunk of chunks) {
      whole.set(chunk, offset);
      offset += chunk.byteLength;
    }
    return whole;
  }

  async text(decoding?: Decoding): Promise<string> {
    let whole = '';
    for await (const piece of this.texts(decoding)) whole += piece;
    return whole;
  }

  /** Fails as "unreadable" for a body that is no JSON. */
  async json(decoding?: Decoding): Promise<unknown> {
    const text = await this.text(decoding);
    return readable(() => JSON.parse(text));
  }

  /**
   * As `json`, but fails as "foreign" for a page: a hotel's network or a firewall sends one in the
   * server's place, mostly with status 200.
   */
  async serverJson(): Promise<unknown> {
    const text = await this.text();
    if (text.trimStart().startsWith('<')) throw new ApiFailure('foreign');
    return readable(() => JSON.parse(text));
  }

  /** Has no members for a body that is no envelope. Fails for a page. */
  async envelope(): Promise<Record<string, unknown>> {
    try {
      return fieldsOf(await this.serverJson());
    } catch (error) {
      if (isApiFailure(error, 'unreadable')) return {};
      throw error;
    }
  }

  /** The `data` of the envelope; nothing for a body that is none. */
  async data(): Promise<unknown> {
    return (await this.envelope()).data;
  }

  /**
   * The failure that a status other than 2xx stands for. The status counts even without a body. With one
   * that is no JSON, it isn't the server's: while that restarts, many a router writes "404 page not found".
   */
  async failure(): Promise<ApiFailure> {
    const { status } = this;
    let text = '';
    try {
      text = await this.text();
      return new ApiFailure({ status, body: JSON.parse(text) });
    } catch (error) {
      if (isApiFailure(error, 'aborted')) return error;
      return new ApiFailure({ status, body: undefined, isPage: text.trim() !== '' });
    }
  }

  /** Fails once the call was called off or has run out of time, also for what has arrived already. */
  checkStillWanted(): void {
    this.#watch.check();
  }

  discard(): void {
    this.#watch.callOff();
  }
}

/** The parser's own error is left out: it quotes the body, which may hold a token. */
function readable<Value>(parse: () => Value): Value {
  try {
    return parse();
  } catch {
    throw new ApiFailure('unreadable');
  }
}
