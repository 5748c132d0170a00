/*
 * Gathers audio and events in memory and writes them to a folder when the run ends. `audio` adds
 * samples to the queue of their kind and channel, then calls `event` to record which part of that
 * queue they fill, so audio uses up records too. Whatever exceeds a limit is only counted. Once
 * `finish` has been called, both methods ignore what they are given.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import { type AudioFrameOrigin, sliceAudioFrameOrigin } from '#shared/audio/audio-origin';
import type { SttChannel } from '#shared/audio/channel';
import { SAMPLE_RATE } from '#shared/audio/units';
import type { Clock } from '#shared/time/clock';
import { AudioQueue, bytesOf, joinSamples } from '../audio-queue';

/**
 * Two minutes for each kind and channel, not for all of them together.
 */
const SAMPLE_LIMIT = 120 * SAMPLE_RATE;
const RECORD_LIMIT = 50_000;
/**
 * Counted in characters of the JSON text, not in bytes.
 */
const MAX_VALUE_LENGTH = 4096;

/** It is people's voices: for this user only. */
const FOLDER_MODE = 0o700;
/**
 * A mode applies when a file is created; one that exists keeps its own.
 */
const FILE_MODE = 0o600;

function jsonOf(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    // A cycle or a BigInt makes stringify throw. It gives undefined for a function or for
    // undefined itself, so the caller counts all of these as dropped.
    return undefined;
  }
}

/** Never in an installed build. */
export function createAudioTrace(
  directory: string | undefined,
  debug: boolean,
  clock: Clock,
  isPackaged: boolean,
): AudioTrace | undefined {
  // A relative folder would depend on where the process was started.
  if (isPackaged || !debug || !directory || !isAbsolute(directory)) return undefined;
  return new AudioTrace(directory, clock);
}

/** The first minutes of a run's audio and what happened around it, written when the run ends. */
export class AudioTrace {
  readonly #directory: string;
  readonly #clock: Clock;
  readonly #limits: { sampleLimit: number; recordLimit: number };
  readonly #streams = new Map<string, AudioQueue>();
  readonly #records: { kind: string; channel: SttChannel; atMs: number; value: unknown }[] = [];
  readonly #dropped = { droppedRecords: 0, droppedSamples: 0 };
  /**
   * Also the sign that recording is over.
   */
  #written: Promise<void> | undefined;

  constructor(
    directory: string,
    clock: Clock,
    sampleLimit = SAMPLE_LIMIT,
    recordLimit = RECORD_LIMIT,
  ) {
    this.#directory = directory;
    this.#clock = clock;
    this.#limits = { sampleLimit, recordLimit };
  }

  event(kind: string, channel: SttChannel, value: unknown): void {
    if (this.#written) return;
    // At the limit the value isn't even serialised. Otherwise the record keeps a parsed copy,
    // which later changes to the caller's object don't reach.
    const json = this.#records.length < this.#limits.recordLimit ? jsonOf(value) : undefined;
    if (json === undefined || json.length > MAX_VALUE_LENGTH) this.#dropped.droppedRecords++;
    else this.#records.push({ kind, channel, atMs: this.#clock.now(), value: JSON.parse(json) });
  }

  audio(
    kind: 'raw' | 'sent',
    channel: SttChannel,
    samples: Int16Array,
    origin?: AudioFrameOrigin,
  ): void {
    if (this.#written) return;
    const key = `${kind}-${channel}`;
    const stream = this.#streams.get(key) ?? new AudioQueue();
    this.#streams.set(key, stream);
    const beginSample = stream.samples;
    // The copy lets the caller use its buffer again. With a limit of 3 and 2 samples held, a block
    // of 2 keeps its first sample and counts the other as dropped.
    const pcm = samples.slice(0, this.#limits.sampleLimit - beginSample);
    this.#dropped.droppedSamples += samples.length - pcm.length;
    if (pcm.length === 0) return;
    stream.push({ pcm, cameAtMs: this.#clock.now() });
    // Positions count samples in the stream's file, where each takes two bytes: sample 2 begins at
    // byte 4. The origin is cut to the samples that were kept.
    this.event(kind, channel, {
      beginSample,
      endSample: stream.samples,
      origin: sliceAudioFrameOrigin(origin, 0, pcm.length),
    });
  }

  /** Writes once, however often it is called. */
  finish(): Promise<void> {
    // The promise is stored before the first write completes, so nothing can be added meanwhile. A
    // failed write isn't tried again: later calls get the same rejection.
    this.#written ??= this.#write();
    return this.#written;
  }

  async #write(): Promise<void> {
    const save = (name: string, content: string | Uint8Array) =>
      writeFile(join(this.#directory, name), content, { mode: FILE_MODE });
    await mkdir(this.#directory, { recursive: true, mode: FOLDER_MODE });
    const streams: Record<string, number> = {};
    for (const [key, stream] of this.#streams) {
      // Read before `take` empties the queue; afterwards it would be 0.
      streams[key] = stream.samples;
      await save(`${key}.pcm`, bytesOf(joinSamples(stream.take())));
    }
    const records = this.#records.splice(0);
    const trace = { sampleRate: SAMPLE_RATE, ...this.#limits, streams, ...this.#dropped, records };
    // Written last, after the samples of each stream.
    await save('trace.json', JSON.stringify(trace));
  }
}
