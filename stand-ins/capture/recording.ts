import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Speaker } from './interview';

/** Every recording has this rate; devices have their own. */
const SAMPLES_PER_MS = 16;
const BREATH_MS = 500;

/** A WAV file a side. A side without one is silent. */
export type RecordingFiles = Partial<Record<Speaker, string>> & {
  /** Without headphones: the interviewer reaches the microphone too, so much softer and later. */
  echo?: { gain: number; delayMs: number };
  /** The candidate says everything so much sooner, and so interrupts. */
  candidateEarlyMs?: number;
  /** Only this stretch, with a breath before it. */
  only?: { beginMs: number; endMs: number };
  /** In place of the candidate's one file: several, each in the middle of a pause. */
  answers?: { files: string[]; pauseMs: number };
};

/** By way of the parent folder, so that the built server finds the files too. */
export const CAPTURE_FOLDER = join(import.meta.dirname, '../capture');

export const INTERVIEW_FILES: RecordingFiles = {
  interviewer: join(CAPTURE_FOLDER, 'interview/interviewer.wav'),
  candidate: join(CAPTURE_FOLDER, 'interview/candidate.wav'),
};

export class Recording {
  readonly #sides: Record<Speaker, Int16Array>;

  constructor({
    interviewer,
    candidate,
    echo,
    candidateEarlyMs = 0,
    only,
    answers,
  }: RecordingFiles) {
    const fromMs = Math.max(0, (only?.beginMs ?? 0) - BREATH_MS);
    const read = (path: string | undefined) =>
      readWav(path).subarray(fromMs * SAMPLES_PER_MS, only && only.endMs * SAMPLES_PER_MS);
    const output = read(interviewer);
    const said = answers ? withPauses(answers) : read(candidate);
    const voice = said.subarray(candidateEarlyMs * SAMPLES_PER_MS);
    this.#sides = { interviewer: output, candidate: echo ? withEcho(voice, output, echo) : voice };
  }

  /** What a device of this rate hears of one side from a moment of the recording on. */
  hear(speaker: Speaker, fromMs: number, lengthMs: number, rate: number): Int16Array {
    const samples = new Int16Array((lengthMs * rate) / 1000);
    const step = (SAMPLES_PER_MS * 1000) / rate;
    for (let i = 0; i < samples.length; i++) {
      const position = fromMs * SAMPLES_PER_MS + i * step;
      const before = Math.floor(position);
      const left = this.#sample(speaker, before);
      const right = this.#sample(speaker, before + 1);
      samples[i] = Math.round(left + (right - left) * (position - before));
    }
    return samples;
  }

  /** Never for a side without a file, which was silent all along. */
  isOver(speaker: Speaker, atMs: number): boolean {
    const { length } = this.#sides[speaker];
    return length > 0 && atMs * SAMPLES_PER_MS >= length;
  }

  #sample(speaker: Speaker, index: number): number {
    return this.#sides[speaker][index] ?? 0;
  }
}

function withPauses({ files, pauseMs }: NonNullable<RecordingFiles['answers']>): Int16Array {
  const pause = pauseMs * SAMPLES_PER_MS;
  const answers = files.map(readWav);
  const all = new Int16Array(answers.reduce((sum, { length }) => sum + length + pause, 0));
  let at = pause / 2;
  for (const answer of answers) {
    all.set(answer, at);
    at += answer.length + pause;
  }
  return all;
}

function withEcho(
  voice: Int16Array,
  output: Int16Array,
  { gain, delayMs }: NonNullable<RecordingFiles['echo']>,
): Int16Array {
  const delay = delayMs * SAMPLES_PER_MS;
  return Int16Array.from({ length: Math.max(voice.length, output.length) }, (_, at) => {
    const both = (voice[at] ?? 0) + gain * (output[at - delay] ?? 0);
    return Math.max(-32_768, Math.min(32_767, both));
  });
}

/** Reads the one form that our recordings have: 16 kHz, mono, 16 bits. */
export function readWav(path: string | undefined): Int16Array {
  if (!path) return new Int16Array();
  const file = readFileSync(path);
  const isWav =
    file.toString('latin1', 0, 4) === 'RIFF' && file.toString('latin1', 8, 12) === 'WAVE';
  for (let at = 12; isWav && at + 8 <= file.length; ) {
    const name = file.toString('latin1', at, at + 4);
    const begin = at + 8;
    const end = begin + file.readUInt32LE(at + 4);
    if (name === 'fmt ') {
      const isPcm = file.readUInt16LE(begin) === 1;
      const channels = file.readUInt16LE(begin + 2);
      const rate = file.readUInt32LE(begin + 4);
      const bits = file.readUInt16LE(begin + 14);
      if (!isPcm || channels !== 1 || rate !== SAMPLES_PER_MS * 1000 || bits !== 16) break;
    }
    if (name === 'data') {
      const bytes = Uint8Array.from(file.subarray(begin, end));
      return new Int16Array(bytes.buffer, 0, bytes.length >> 1);
    }
    at = end + (end % 2);
  }
  throw new Error(`${path} is no WAV file with 16 kHz, one channel and 16 bits`);
}
