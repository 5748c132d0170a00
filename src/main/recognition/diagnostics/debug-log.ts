/*
 * Prepares what developers see of recognition: a sink for lines, a summary of settings and counts
 * of what was sent. The environment decides whether there is a sink at all, and an installed build
 * wraps it so that spoken text becomes a length. Only `SendDiagnostics` keeps state, separately
 * for each channel.
 */
import type { SttChannel } from '#shared/audio/channel';
import { SAMPLES_PER_MS } from '#shared/audio/units';
import { capturePolicyOf, type SttCredentials } from '#shared/recognition/credentials';

/** Lines for developers about what recognition does. None of them holds a credential. */

const SNAPSHOT_PERIOD_MS = 1000;

type Environment = Readonly<Record<string, string | undefined>>;
type Sink = (line: string) => void;

export function isSttDebugEnabled(env: Environment): boolean {
  // Exactly '1'; 'true' leaves it off.
  return env.QUORVEL_STT_DEBUG === '1';
}

/** In an installed build, what people said stays out of the log. */
export function createSttDebugSink(
  env: Environment,
  isPackaged: boolean,
  write: Sink,
): Sink | undefined {
  if (!isSttDebugEnabled(env)) return undefined;
  return isPackaged ? (line) => write(redactSttDebugText(line)) : write;
}

function redactSttDebugText(line: string): string {
  // The quoted part must follow `text=` directly, as a JSON string. An escaped pair is matched as
  // one, so the quote inside "a\"b" doesn't end the field.
  return line.replace(/text=("(?:[^"\\]|\\.)*")/gs, (_field, quoted: string) => {
    return `text=<${decodedLength(quoted)} chars>`;
  });
}

function decodedLength(quoted: string): number {
  try {
    return JSON.parse(quoted).length;
  } catch {
    // Text that isn't valid JSON is measured as written, without its quotes: "\x" gives 2, whereas
    // "a\"b" decodes to 3.
    return quoted.length - 2;
  }
}

/** The settings of a credentials reply that decide where sentences end. */
export function runtimeDiagnostic(credentials: SttCredentials) {
  const parameters = credentials.provider === 'stream-a' ? credentials.parameters : {};
  // A value of the wrong type becomes null, so a string in the place of a switch doesn't get into
  // the log.
  const flag = (value: unknown) => (typeof value === 'boolean' ? value : null);
  return {
    provider: credentials.provider,
    revision: credentials.configRevision,
    sampleRate: typeof parameters.sample_rate === 'number' ? parameters.sample_rate : null,
    semantic: flag(parameters.semantic_punctuation_enabled),
    multiThreshold: flag(parameters.multi_threshold_mode_enabled),
    maxSentenceSilenceMs: credentials.maxSentenceSilenceMs,
    ...capturePolicyOf(credentials),
  };
}

interface SendCounts {
  samples: number;
  packets: number;
  keepalives: number;
  snapshotAt: number;
  /**
   * Time of the last real audio; absent until there is some.
   */
  sentAt?: number;
}

/** Counts what each channel sends. */
export class SendDiagnostics {
  readonly #counts: Partial<Record<SttChannel, SendCounts>> = {};

  /** Gives a snapshot at most once a second for each channel. */
  record(channel: SttChannel, samples: number, isKeepAlive: boolean, now: number) {
    // The first call opens the period, so it gives no snapshot itself.
    this.#counts[channel] ??= { samples: 0, packets: 0, keepalives: 0, snapshotAt: now };
    const counts = this.#counts[channel];
    // Taken before `sentAt` moves, or it would be 0 for each audio packet. Keep-alives don't move
    // it, so the gap tells how long no audio went out.
    const sinceLastSendMs = counts.sentAt === undefined ? null : Math.round(now - counts.sentAt);
    if (isKeepAlive) counts.keepalives++;
    else {
      counts.samples += samples;
      counts.packets++;
      counts.sentAt = now;
    }
    if (now - counts.snapshotAt < SNAPSHOT_PERIOD_MS) return null;
    // Only the period starts again; the counts are totals since the first call. After 1600 samples
    // at 0, a keep-alive at 1000 reports 100 ms, and a packet at 1999 gives null because only 999
    // ms have passed.
    counts.snapshotAt = now;
    const { packets, keepalives } = counts;
    const pcmMs = counts.samples / SAMPLES_PER_MS;
    return { channel, t: Math.round(now), pcmMs, packets, keepalives, sinceLastSendMs };
  }
}
