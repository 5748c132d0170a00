/** Runs in a page's own world: tells the shell how loud the page's own sounds are while they play. */

const MEASURE_EVERY_MS = 50;

declare function standInShellPlayed(rms: string): void;

const meters = new WeakMap<AudioContext, AnalyserNode>();

/**
 * The analyser is connected to nothing further; it only listens in. Its timer runs on while the
 * context is suspended and ends once it is closed.
 */
function startMeter(context: AudioContext): AnalyserNode {
  const meter = new AnalyserNode(context);
  const samples = new Float32Array(meter.fftSize);
  const timer = setInterval(() => {
    if (context.state === 'closed') clearInterval(timer);
    if (context.state !== 'running') return;
    meter.getFloatTimeDomainData(samples);
    // The root of the summed squares over the root of their count: four samples of 0.5 give 1 / 2
    // = 0.5.
    const rms = Math.hypot(...samples) / Math.sqrt(samples.length);
    if (rms > 0) standInShellPlayed(String(rms));
  }, MEASURE_EVERY_MS);
  meters.set(context, meter);
  return meter;
}

AudioNode.prototype.connect = new Proxy(AudioNode.prototype.connect, {
  apply(connect, node: AudioNode, args: unknown[]) {
    const { context } = node;
    if (context instanceof AudioContext && args[0] === context.destination) {
      // Sources of one context share a meter, which therefore measures their sum.
      Reflect.apply(connect, node, [meters.get(context) ?? startMeter(context)]);
    }
    return Reflect.apply(connect, node, args);
  },
});
