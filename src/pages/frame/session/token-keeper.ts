import { windowKindOf } from '#shared/app-route';
import { isSealed } from '#shared/session/sealed-secret';
import { type Clock, TIMED_OUT, within } from '#shared/time/clock';
import { tryCore } from '../bridge';
import type { TokenPair } from './session-record';

/** Stands in the record for a pair that only the windows' memory holds. */
const IN_MEMORY_PREFIX = 'in-memory:';

/** The main window is often the only one, and its start must not wait long for nobody. */
const MAIN_WINDOW_WAITS_MS = 500;
/** Any other opens beside the main window, which will answer, though late on a busy computer. */
const OTHER_WINDOWS_WAIT_MS = 8000;

const CHANNEL = 'quorvel-session';

/** What windows say to each other about a pair; they name it by what stands in the record. */
type Letter = { wanted: string | null } | { held: string | null; pair: TokenPair };

/**
 * Turns tokens into something that may lie on disk, and back.
 *
 * The core seals them with the system's encryption. Where the system offers none, the record only
 * names them: they are gone with the last window. A window that can't open what it reads there asks
 * the others, since the system may also refuse what it did a minute before.
 */
export class TokenKeeper {
  readonly #clock: Clock;
  #held: { name: string | null; pair: TokenPair } | undefined;
  #channel: BroadcastChannel | undefined;

  constructor(clock: Clock) {
    this.#clock = clock;
  }

  /** What to write down in place of a pair; `hold` the pair once that is done. */
  async seal(pair: TokenPair): Promise<TokenPair> {
    const [token, refreshToken] = await Promise.all([seal(pair.token), seal(pair.refreshToken)]);
    if (token !== undefined && refreshToken !== undefined) return { token, refreshToken };
    const name = IN_MEMORY_PREFIX + crypto.randomUUID();
    return { token: name, refreshToken: pair.refreshToken && name };
  }

  /** Nothing when neither the system nor another window knows the pair any more. */
  async open(written: TokenPair): Promise<TokenPair | undefined> {
    const [token, refreshToken] = await Promise.all([
      open(written.token),
      open(written.refreshToken),
    ]);
    if (token !== undefined && refreshToken !== undefined) return { token, refreshToken };
    return this.#ask(written.token);
  }

  /** Answers the windows that can't open what the record says of this pair. */
  hold(written: TokenPair, { token, refreshToken }: TokenPair): void {
    if (!token) {
      this.letGo();
      return;
    }
    this.#held = { name: written.token, pair: { token, refreshToken } };
    this.#channel ??= this.#answerOthers();
  }

  letGo(): void {
    this.#held = undefined;
    this.#channel?.close();
    this.#channel = undefined;
  }

  #answerOthers(): BroadcastChannel {
    const channel = new BroadcastChannel(CHANNEL);
    channel.onmessage = ({ data }: MessageEvent<Letter>) => {
      if (!('wanted' in data) || data.wanted !== this.#held?.name) return;
      channel.postMessage({ held: data.wanted, pair: this.#held.pair } satisfies Letter);
    };
    return channel;
  }

  async #ask(name: string | null): Promise<TokenPair | undefined> {
    const channel = new BroadcastChannel(CHANNEL);
    const answer = new Promise<TokenPair>((resolve) => {
      channel.onmessage = ({ data }: MessageEvent<Letter>) => {
        if ('held' in data && data.held === name) resolve(data.pair);
      };
    });
    channel.postMessage({ wanted: name } satisfies Letter);
    const isMainWindow = windowKindOf(location.hash) === 'main';
    const limitMs = isMainWindow ? MAIN_WINDOW_WAITS_MS : OTHER_WINDOWS_WAIT_MS;
    const pair = await within(this.#clock, limitMs, answer);
    channel.close();
    return pair === TIMED_OUT ? undefined : pair;
  }
}

/** Releases before this one wrote tokens down as they are. */
export function liesInTheClear({ token }: TokenPair): boolean {
  return token !== null && !token.startsWith(IN_MEMORY_PREFIX) && !isSealed(token);
}

async function seal(token: string | null): Promise<string | null | undefined> {
  return token && tryCore('secret:seal', token);
}

async function open(written: string | null): Promise<string | null | undefined> {
  if (written?.startsWith(IN_MEMORY_PREFIX)) return undefined;
  return isSealed(written) ? tryCore('secret:open', written) : written;
}
