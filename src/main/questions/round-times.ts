import type { CommitCommand } from '#shared/questions/turn/records';
import type { LatencyRecorder } from '#shared/recognition/latency';

const MAX_TRACKED_KEYS = 500;
const MAX_SPEECH_ENDS = 20;

function noteArrival(arrivals: Map<string, number>, key: string, now: number): void {
  arrivals.delete(key);
  arrivals.set(key, now);
  const [oldest = key] = arrivals.keys();
  if (arrivals.size > MAX_TRACKED_KEYS) arrivals.delete(oldest);
}

/** Remembers when things arrived until they turn out to be a round, and tells the recorder then. */
export class RoundTimes {
  readonly #latency: LatencyRecorder;
  readonly #partialAt = new Map<string, number>();
  readonly #sentenceAt = new Map<string, number>();
  /** Taken from a partial, and not reworded since. */
  readonly #earlyRounds = new Set<number>();
  readonly #answeredRounds = new Set<number>();
  #speechEnds: number[] = [];

  constructor(latency: LatencyRecorder) {
    this.#latency = latency;
  }

  partialArrived(key: string, now: number): void {
    noteArrival(this.#partialAt, key, now);
  }

  sentenceArrived(key: string, now: number): void {
    noteArrival(this.#sentenceAt, key, now);
  }

  speechEnded(now: number): void {
    this.#speechEnds = [...this.#speechEnds, now].slice(-MAX_SPEECH_ENDS);
  }

  committed({ round, path, keys, atMs }: CommitCommand, by: { provider: string; model: string }) {
    if (path === 'early') this.#earlyRounds.add(round);
    const lastKey = keys.at(-1) ?? '';
    const tSentence = this.#sentenceAt.get(lastKey);
    this.#latency.begin(round, {
      path,
      t0: this.#speechEnds.findLast((at) => at <= (tSentence ?? atMs)),
      tPartial: this.#partialAt.get(lastKey),
      tSentence,
      tCommit: atMs,
      ...by,
    });
  }

  reworded(round: number): void {
    if (this.#earlyRounds.delete(round)) this.#latency.count('earlyRewritten');
  }

  /** Gives the round's log line, but only for the first of its answers. */
  answerStarted(round: number, now: number): string | undefined {
    if (this.#answeredRounds.has(round)) return undefined;
    this.#answeredRounds.add(round);
    this.#latency.mark(round, 'tFirstToken', now);
    return this.#latency.line(round);
  }
}
