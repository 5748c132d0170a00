/** Finds a stretch of sound in known ones by its waveform, however loud it is played. */

/** A first search at 2 kHz, which still holds the pitch and the first formant of a voice. */
const COARSE_STEP = 8;
/** At that rate the right place may look a little worse than one a period of the voice away. */
const CANDIDATES = 6;
/** No other sound could be told to be more alike. */
const BEYOND_DOUBT = 0.99;

type Samples = ArrayLike<number>;

interface Searchable {
  readonly sound: Int16Array;
  readonly coarse: Float32Array;
}

interface Place {
  readonly position: number;
  readonly likeness: number;
}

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

/** The place of one known sound that is most like what was heard. */
function bestPlace(heard: Int16Array, known: Searchable): Place | undefined {
  const scores = coarseScores(coarsen(heard), known.coarse);
  const peaks: { at: number; score: number }[] = [];
  scores.forEach((score, at) => {
    const isPeak = score >= (scores[at - 1] ?? 0) && score > (scores[at + 1] ?? 0);
    if (!isPeak || score <= (peaks[CANDIDATES - 1]?.score ?? 0)) return;
    peaks.push({ at, score });
    peaks.sort((a, b) => b.score - a.score).splice(CANDIDATES);
  });
  const exact = peaks.flatMap(({ at }) =>
    Array.from({ length: 2 * COARSE_STEP }, (_, step) => {
      const position = (at - 1) * COARSE_STEP + step;
      return { position, likeness: likeness(heard, known.sound, position) };
    }),
  );
  return exact.sort((a, b) => b.likeness - a.likeness)[0];
}

/** The known sound, and the place in it, that is most like what was heard. The likeliest go first. */
export function bestMatch<Known extends Searchable>(
  heard: Int16Array,
  all: readonly Known[],
): (Place & { known: Known }) | undefined {
  let best: (Place & { known: Known }) | undefined;
  for (const known of all) {
    const place = bestPlace(heard, known);
    if (!place || place.likeness <= (best?.likeness ?? 0)) continue;
    best = { known, ...place };
    if (place.likeness >= BEYOND_DOUBT) break;
  }
  return best;
}
