/** Finds a stretch of sound in known ones by its waveform, however loud it is played. */

/** A first search at 2 kHz, which still holds the pitch and the first formant of a voice. */
const COARSE_STEP = 8;
/** At that rate the right place may look a little worse than one a period of the voice away. */
const CANDIDATES = 6;

type Samples = ArrayLike<number>;

export function energy(samples: Samples, from: number, to: number): number {
  let sum = 0;
  for (let at = from; at < to; at++) sum += (samples[at] ?? 0) ** 2;
  return sum;
}

/** From -1 to 1: how much `heard` is like `known` from a position on. */
export function likeness(heard: Int16Array, known: Int16Array, position: number): number {
  let product = 0;
  for (let at = 0; at < heard.length; at++)
    product += (heard[at] ?? 0) * (known[position + at] ?? 0);
  const scale = energy(heard, 0, heard.length) * energy(known, position, position + heard.length);
  return scale > 0 ? product / Math.sqrt(scale) : 0;
}

export function coarsen(samples: Int16Array): Float32Array {
  return Float32Array.from({ length: samples.length / COARSE_STEP }, (_, index) =>
    samples.subarray(index * COARSE_STEP, (index + 1) * COARSE_STEP).reduce((a, b) => a + b),
  );
}

/** The likeness at every position, apart from a factor that is the same for all of them. */
function coarseScores(heard: Float32Array, known: Float32Array): Float32Array {
  const scores = new Float32Array(Math.max(0, known.length - heard.length));
  let knownEnergy = energy(known, 0, heard.length);
  for (let position = 0; position < scores.length; position++) {
    let product = 0;
    for (let at = 0; at < heard.length; at++) {
      product += (heard[at] ?? 0) * (known[position + at] ?? 0);
    }
    scores[position] = product / Math.sqrt(knownEnergy + 1);
    knownEnergy += (known[position + heard.length] ?? 0) ** 2 - (known[position] ?? 0) ** 2;
  }
  return scores;
}

/** The known sound, and the position in it, that is most like what was heard. */
export function bestMatch<Known extends { sound: Int16Array; coarse: Float32Array }>(
  heard: Int16Array,
  all: readonly Known[],
): { known: Known; position: number; likeness: number } | undefined {
  const coarse = coarsen(heard);
  const peaks: { known: Known; at: number; score: number }[] = [];
  for (const known of all) {
    const scores = coarseScores(coarse, known.coarse);
    for (const [at, score] of scores.entries()) {
      const isPeak = score >= (scores[at - 1] ?? 0) && score > (scores[at + 1] ?? 0);
      if (!isPeak || score <= (peaks[CANDIDATES - 1]?.score ?? 0)) continue;
      peaks.push({ known, at, score });
      peaks.sort((a, b) => b.score - a.score).splice(CANDIDATES);
    }
  }
  const exact = peaks.flatMap(({ known, at }) =>
    Array.from({ length: 2 * COARSE_STEP }, (_, step) => {
      const position = (at - 1) * COARSE_STEP + step;
      return { known, position, likeness: likeness(heard, known.sound, position) };
    }),
  );
  return exact.sort((a, b) => b.likeness - a.likeness)[0];
}
