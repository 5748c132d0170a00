import { int16View } from '#shared/audio/samples';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import type { SttProvider } from '#shared/recognition/credentials';
import type { Clock } from '#shared/time/clock';
import type { HeardWord, Hearing } from '../../../../stand-ins/server/recognition/ear';
import { StreamATask } from '../../../../stand-ins/server/recognition/stream-a';
import { StreamBStream } from '../../../../stand-ins/server/recognition/stream-b';
import type { SocketFactory } from '../providers/socket';

const CONNECT_MS = 60;
const ANSWER_MS = 600;

/** How much of a played syllable it takes to hear it. */
const UNDERSTOOD_MS = 160;

/** Hears speech in which each sample tells the syllable. */
export class PlayedEar implements Hearing {
  receivedMs = 0;
  readonly #wordOf: (sample: number) => Pick<HeardWord, 'text' | 'marks'> | undefined;
  #lastWordMs = 0;
  #sound = { sample: 0, lengthMs: 0 };

  constructor(wordOf: (sample: number) => Pick<HeardWord, 'text' | 'marks'> | undefined) {
    this.#wordOf = wordOf;
  }

  get silentMs(): number {
    return this.receivedMs - this.#lastWordMs;
  }

  /**
   * Reads one sample for each millisecond. The current run outlives the call, so a syllable may
   * span several frames.
   */
  hear(bytes: Buffer): HeardWord[] {
    const words: HeardWord[] = [];
    const pcm = int16View(new Uint8Array(bytes));
    for (let at = 0; at < pcm.length; at += SAMPLES_PER_MS) {
      const sample = pcm[at] ?? 0;
      if (sample !== this.#sound.sample) this.#sound = { sample, lengthMs: 0 };
      this.#sound.lengthMs++;
      this.receivedMs++;
      const word = this.#sound.lengthMs >= UNDERSTOOD_MS && this.#wordOf(sample);
      if (!word) continue;
      this.#lastWordMs = this.receivedMs;
      // A word is given once, at its 160th millisecond. If a syllable of 200 ms starts at 1000,
      // the word spans 1000 to 1160, while the silence is counted from 1200.
      if (this.#sound.lengthMs > UNDERSTOOD_MS) continue;
      words.push({ ...word, beginMs: this.receivedMs - UNDERSTOOD_MS, endMs: this.receivedMs });
    }
    return words;
  }

  finish(): HeardWord[] {
    return [];
  }
}

/** Lines to the stand-in provider that need no network, and can all be cut at once, for as long as told. */
export function playLines(provider: SttProvider, clock: Clock, newEar: () => Hearing) {
  // Holds the close function of each open connection, which also serves as its identity.
  const open = new Set<(code: number) => void>();
  let backAtMs = 0;
  const connect: SocketFactory = (_url, _headers, listener) => {
    if (clock.now() < backAtMs) throw new Error('There is no network');
    // `delete` is true only the first time, so a listener hears of one close at most.
    const close = (code: number) => open.delete(close) && listener.closed(code);
    // Work that falls due after the connection has gone is dropped, as a late reply would be.
    const later = (ms: number, work: () => void) =>
      clock.setTimeout(() => open.has(close) && work(), ms);
    const reply = {
      send: (message: object) => later(ANSWER_MS, () => listener.message({ ...message })),
      close: () => later(ANSWER_MS, () => close(1000)),
    };
    const Side = { 'stream-a': StreamATask, 'stream-b': StreamBStream }[provider];
    const side = new Side(reply, newEar());
    open.add(close);
    later(CONNECT_MS, () => listener.opened());
    return {
      send(frame) {
        if (!open.has(close)) return false;
        if (typeof frame === 'string') side.onText(JSON.parse(frame));
        else side.onBinary(Buffer.from(frame));
        return true;
      },
      // Ending from the caller's side doesn't call `closed`.
      end: () => open.delete(close),
    };
  };
  const cut = (awayMs = 0): void => {
    // Set before the closes, so that a listener reconnecting at once already finds the network
    // away.
    backAtMs = clock.now() + awayMs;
    for (const close of open) close(1006);
  };
  return { connect, cut };
}
