import { SAMPLES_PER_MS } from '#shared/audio/units';
import { AsrOpenError } from '../providers/session';
import type { ProviderSocket, SocketFactory, SocketListener } from '../providers/socket';

/** Each sample of this audio tells the millisecond, in steps of 10, in which it was spoken. */
export function speech(fromMs: number, toMs: number): Int16Array {
  return Int16Array.from(
    { length: (toMs - fromMs) * SAMPLES_PER_MS },
    (_, at) => 100 + Math.floor((fromMs + at / SAMPLES_PER_MS) / 10),
  );
}

/** The stretches of `speech` that the audio is made of: "0-400", or "noise 200" for anything else. */
export function stretchesOf(pcm: Int16Array): string[] {
  const stretches: { fromMs: number | undefined; lengthMs: number }[] = [];
  for (let at = 0; at < pcm.length; at += 10 * SAMPLES_PER_MS) {
    const sample = pcm[at] ?? 0;
    const ms = sample >= 100 ? (sample - 100) * 10 : undefined;
    const last = stretches.at(-1);
    const goesOn =
      last?.fromMs === undefined ? ms === undefined : ms === last.fromMs + last.lengthMs;
    if (last && goesOn) last.lengthMs += 10;
    else stretches.push({ fromMs: ms, lengthMs: 10 });
  }
  return stretches.map(({ fromMs, lengthMs }) =>
    fromMs === undefined ? `noise ${lengthMs}` : `${fromMs}-${fromMs + lengthMs}`,
  );
}

/** A provider's end of a socket, played by a test. It speaks both protocols. */
export class PlayedSocket implements ProviderSocket {
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  /** The text frames that it was sent. */
  readonly frames: { data?: { status: number; audio: string }; header?: { action: string } }[] = [];
  ended: 'closed' | 'dropped' | undefined;
  isRefusingFrames = false;

  readonly #listener: SocketListener;
  readonly #audio: Uint8Array[] = [];

  constructor(...[url, headers, listener]: Parameters<SocketFactory>) {
    this.url = url;
    this.headers = headers;
    this.#listener = listener;
  }

  get heard(): string[] {
    return stretchesOf(new Int16Array(Uint8Array.from(Buffer.concat(this.#audio)).buffer));
  }

  /** Whether it has been told that no more audio comes. */
  get isFinishing(): boolean {
    const last = this.frames.at(-1);
    return last?.data?.status === 2 || last?.header?.action === 'finish-task';
  }

  send(frame: string | Uint8Array): boolean {
    if (this.isRefusingFrames || this.ended) return false;
    if (typeof frame !== 'string') this.#audio.push(frame);
    else {
      this.frames.push(JSON.parse(frame));
      this.#audio.push(Buffer.from(this.frames.at(-1)?.data?.audio ?? '', 'base64'));
    }
    return true;
  }

  end(gracefully: boolean): void {
    this.ended ??= gracefully ? 'closed' : 'dropped';
  }

  /** Opens, and starts stream-a's task. */
  accept(): void {
    this.#listener.opened();
    if (this.frames[0]?.header) this.event('task-started');
  }

  refuse(code: 'AUTH' | 'NETWORK' = 'NETWORK'): void {
    this.#listener.failed(new AsrOpenError(code));
  }

  cut(): void {
    this.#listener.closed(1006);
  }

  /** Its line has died some time ago, and pings have shown it. */
  die(): void {
    this.#listener.closed(1006, true);
  }

  say(message: Record<string, unknown>): void {
    this.#listener.message(message);
  }

  event(event: string, payload = {}, header = {}): void {
    this.say({ header: { event, ...header }, payload });
  }

  partial(id: number, text: string, beginMs: number, more = {}): void {
    const sentence = { sentence_id: id, text, begin_time: beginMs, ...more };
    this.event('result-generated', { output: { sentence } });
  }

  sentence(id: number, text: string, beginMs: number, endMs: number): void {
    this.partial(id, text, beginMs, { end_time: endMs, sentence_end: true });
  }

  /** A result of stream-b, with one word. */
  segment(sn: number, text: string, beginMs = 0): void {
    this.say({
      data: { status: 1, result: { sn, ws: [{ bg: beginMs / 10, cw: [{ w: text }] }] } },
    });
  }

  endStream(): void {
    this.say({ code: 0, data: { status: 2 } });
  }
}

export class PlayedSockets {
  readonly all: PlayedSocket[] = [];

  readonly factory: SocketFactory = (...args) => {
    const socket = new PlayedSocket(...args);
    this.all.push(socket);
    return socket;
  };

  get last(): PlayedSocket {
    return this.at(-1);
  }

  at(index: number): PlayedSocket {
    const socket = this.all.at(index);
    if (!socket) throw new Error(`There is no socket ${index}`);
    return socket;
  }
}
