/*
 * Makes test sounds of a given pitch, loudness and length, as floats or, converted from those, as
 * 16-bit samples.
 */
import { floatToInt16 } from '#shared/audio/samples';
import { SAMPLE_RATE } from '#shared/audio/units';

export function sine(hertz: number, amplitude: number, samples: number, rate = SAMPLE_RATE) {
  // At 1000 Hz and a rate of 16,000 a period takes 16 samples: it starts at 0 and peaks at sample
  // 4.
  return Float32Array.from(
    { length: samples },
    (_, at) => amplitude * Math.sin((2 * Math.PI * hertz * at) / rate),
  );
}

/** A sine as a device delivers it. */
export function tone(hertz: number, amplitude: number, samples: number, rate = SAMPLE_RATE) {
  return floatToInt16(sine(hertz, amplitude, samples, rate));
}
