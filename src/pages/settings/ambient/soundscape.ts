/** What the background sound is made of: a wind that breathes, and chimes with an echo. */

const WIND_SECONDS = 4;
const SEAM_SAMPLES = 2048;
/** C6, D6, E6, G6, A6 and C7: in a pentatonic scale any two sound well together. */
const CHIME_PITCHES_HZ = [1046.5, 1174.7, 1318.5, 1568, 1760, 2093];

export interface Soundscape {
  /** Everything passes through it. It begins silent. */
  readonly loudness: AudioParam;
  chime(): void;
}

export function buildSoundscape(context: BaseAudioContext): Soundscape {
  const master = new GainNode(context, { gain: 0 });
  master.connect(context.destination);
  wind(context).connect(master);

  const delay = new DelayNode(context, { delayTime: 0.42, maxDelayTime: 1.5 });
  delay.connect(new GainNode(context, { gain: 0.35 })).connect(delay);
  delay.connect(new GainNode(context, { gain: 0.4 })).connect(master);

  return {
    loudness: master.gain,
    chime() {
      const sound = chime(context);
      sound.connect(master);
      sound.connect(delay);
    },
  };
}

function wind(context: BaseAudioContext): AudioNode {
  const { sampleRate } = context;
  const buffer = new AudioBuffer({ length: WIND_SECONDS * sampleRate, sampleRate });
  fillWithSoftNoise(buffer.getChannelData(0));
  // The end has turned into the first samples, so the loop goes on behind those.
  const loop = { loop: true, loopStart: SEAM_SAMPLES / sampleRate, loopEnd: WIND_SECONDS };
  const noise = new AudioBufferSourceNode(context, { buffer, ...loop });
  const band = new BiquadFilterNode(context, { type: 'bandpass', frequency: 520, Q: 0.6 });
  const bed = new GainNode(context, { gain: 0.55 });
  sway(context, bed.gain, 0.07, 0.25);
  sway(context, band.frequency, 0.05, 180);
  noise.start();
  return noise.connect(band).connect(bed);
}

/** White noise through three leaky sums, which take the hiss out of it. */
function fillWithSoftNoise(samples: Float32Array): void {
  let [slow, middle, quick] = [0, 0, 0];
  for (let at = 0; at < samples.length; at++) {
    const white = Math.random() * 2 - 1;
    slow = 0.997 * slow + 0.029591 * white;
    middle = 0.985 * middle + 0.032534 * white;
    quick = 0.95 * quick + 0.048056 * white;
    samples[at] = (slow + middle + quick + 0.05 * white) * 0.9;
  }
  const seam = samples.subarray(-SEAM_SAMPLES);
  seam.forEach((sample, at) => {
    const share = at / SEAM_SAMPLES;
    seam[at] = sample * (1 - share) + (samples[at] ?? 0) * share;
  });
}

function sway(context: BaseAudioContext, value: AudioParam, hz: number, depth: number): void {
  const wave = new OscillatorNode(context, { frequency: hz });
  wave.connect(new GainNode(context, { gain: depth })).connect(value);
  wave.start();
}

function chime(context: BaseAudioContext): AudioNode {
  const now = context.currentTime;
  const frequency = CHIME_PITCHES_HZ[Math.floor(Math.random() * CHIME_PITCHES_HZ.length)] ?? 0;
  const tone = new OscillatorNode(context, { frequency });
  const envelope = new GainNode(context);
  envelope.gain
    .setValueAtTime(0, now)
    .linearRampToValueAtTime(0.06, now + 0.01)
    .exponentialRampToValueAtTime(0.0001, now + 3.2);
  tone.start(now);
  tone.stop(now + 3.3);
  return tone.connect(envelope);
}
