import { INTERVIEW, type SpokenLine } from '../../capture/interview';
import { PRACTICE_ANSWERS } from '../../capture/practice';
import { INTERVIEW_FILES, type RecordingFiles, readWav } from '../../capture/recording';
import { coarsen, energy } from './matching';

/** All that the providers can understand. A new recording joins here, with what is said in it. */
const RECORDINGS: readonly { files: RecordingFiles; script: readonly SpokenLine[] }[] = [
  { files: INTERVIEW_FILES, script: INTERVIEW },
  ...PRACTICE_ANSWERS,
];

const SAMPLES_PER_MS = 16;
const SLICE = 10 * SAMPLES_PER_MS;
/** The silence kept around a line, so that a stretch which begins or ends beside it still fits. */
const MARGIN = 300 * SAMPLES_PER_MS;

const SYLLABLE = /(\P{P})(\p{P}*)/gu;

/** A character, the marks behind it, and its place in samples. */
export interface Syllable {
  readonly text: string;
  readonly marks: string;
  readonly begin: number;
  readonly end: number;
  /** A loud moment near its middle: whoever has heard that has heard the syllable. */
  readonly peak: number;
}

export interface Line {
  readonly sound: Int16Array;
  readonly coarse: Float32Array;
  readonly syllables: readonly Syllable[];
}

let lines: readonly Line[] | undefined;

/** Read when somebody speaks for the first time. */
export function repertoire(): readonly Line[] {
  lines ??= RECORDINGS.flatMap(({ files, script }) => {
    const sides = { interviewer: readWav(files.interviewer), candidate: readWav(files.candidate) };
    return script.map(({ speaker, beginMs, endMs, text }) => {
      const spoken = sides[speaker].subarray(beginMs * SAMPLES_PER_MS, endMs * SAMPLES_PER_MS);
      const sound = new Int16Array(spoken.length + 2 * MARGIN);
      sound.set(spoken, MARGIN);
      return { sound, coarse: coarsen(sound), syllables: placeSyllables(text, sound) };
    });
  });
  return lines;
}

/** A script times only whole lines, so their syllables share the time evenly. */
function placeSyllables(text: string, sound: Int16Array): Syllable[] {
  const found = [...text.matchAll(SYLLABLE)];
  const length = Math.floor((sound.length - 2 * MARGIN) / found.length);
  const loudness = (at: number) => energy(sound, at - SLICE, at + SLICE);
  return found.map(([, char = '', marks = ''], index) => {
    const begin = MARGIN + index * length;
    const inner = [0.25, 0.375, 0.5, 0.625, 0.75].map((part) => begin + Math.round(part * length));
    const peak = inner.reduce((best, at) => (loudness(at) > loudness(best) ? at : best));
    return { text: char, marks, begin, end: begin + length, peak };
  });
}
