/*
 * Turns captured chunks of one channel into gated frames for the sink. A chunk is resampled once
 * and then used twice: as windows that are judged for speech, and as frames that queue in the
 * source until those judgements reach their end. New audio, model answers and fresh acoustic
 * evidence each end in a release pass, which takes ready frames in order through the channel's
 * path into its gate. Observers and the sink may call back and reset the source in the middle of
 * this, so the code compares the source and evidence epoch before and after such calls and
 * abandons work that has been overtaken.
 */
import type { AudioFrameOrigin } from '#shared/audio/audio-origin';
import type { SttChannel } from '#shared/audio/channel';
import { DEFAULT_HYSTERESIS_CONFIG, Hysteresis } from '#shared/audio/hysteresis';
import { Resampler } from '#shared/audio/resampler';
import { floatToInt16, peakOf } from '#shared/audio/samples';
import type { GateOutput, GatePolicy } from '#shared/audio/stream-gate';
import { FALLBACK_DEVICE_RATE, SAMPLES_PER_MS } from '#shared/audio/units';
import type { SourceQualification } from '../evidence/source-voice-ledger';
import { AcousticPath } from './acoustic-path';
import { ChannelGate } from './channel-gate';
import type { EchoCoordinator } from './echo-coordinator';
import { EchoPath } from './echo-path';
import { FrameCutter } from './frame-cutter';
import { type Evidence, FrameMasker } from './frame-masker';
import {
  type FramePath,
  InterviewerPath,
  type PathContext,
  type PendingFrame,
  PlainPath,
} from './frame-path';
import { SourceQualifications } from './source-qualifications';
import { SpeechFlag } from './speech-flag';
import { type JudgedWindow, type SpeechWindowOptions, SpeechWindows } from './speech-windows';
import { UnclassifiedAudio } from './unclassified-audio';

/** Keeps the seeds of one channel's gates far apart. */
const SEED_STEP = 0x9e3779b1;
/**
 * Stands for the epoch when there is no acoustic evidence. It stays equal to itself, so nothing is
 * ever forgotten on that account.
 */
const NO_EVIDENCE = -1;

/** Where a channel's audio goes. Its calls may come back into the pipeline, but must not fail. */
export interface ChannelSink {
  send(channel: SttChannel, pcm: Int16Array, origin?: AudioFrameOrigin): void;
  keepAlive(channel: SttChannel): void;
  setSpeechActive(channel: SttChannel, active: boolean): void;
}

export interface ChannelPipelineOptions extends SpeechWindowOptions {
  readonly sourceRate: number;
  readonly sink: ChannelSink;
  readonly now: () => number;
  readonly seed: number;
  readonly speechOffMs?: number;
  readonly policy?: Partial<GatePolicy>;
  /** These two are shared by the channels of a live interview. */
  readonly echo?: EchoCoordinator;
  readonly acoustic?: Evidence | undefined;
  /** Frames carry their origin, and the microphone's go out with whatever echo they have. */
  readonly preserveUnclassifiedAudio?: boolean;
  readonly onRawAudio?: ((pcm: Int16Array, origin: AudioFrameOrigin) => void) | undefined;
  readonly onRawPeak?: ((peak: number) => void) | undefined;
  readonly onAcousticUpdate?: () => void;
  readonly onSpeechEdge?: ((active: boolean) => void) | undefined;
  readonly onSourceQualification?: ((qualification: SourceQualification) => void) | undefined;
  readonly log?: (line: string) => void;
}

/** One stream of one device. A reset leaves all of it behind. */
interface Source {
  /**
   * Goes up by one with each reset and is part of the origins, so equal sample positions of two
   * streams can be told apart.
   */
  readonly epoch: number;
  readonly resampler: Resampler;
  readonly windows: SpeechWindows;
  readonly hysteresis: Hysteresis;
  readonly cutter: FrameCutter;
  /**
   * Cut but not yet gated, oldest first. Frames leave from the front only, which keeps the audio
   * in order.
   */
  readonly frames: PendingFrame[];
}

/**
 * 44099.6 becomes 44100. NaN, infinity, negative rates and those that round to 0, such as 0.3,
 * give the fallback.
 */
function normalizeRate(rate: number): number {
  const whole = Math.round(rate);
  return Number.isFinite(whole) && whole > 0 ? whole : FALLBACK_DEVICE_RATE;
}

/** Calls an observer until it fails for the first time. */
function untilItFails<Args extends unknown[]>(
  observer: ((...args: Args) => void) | undefined,
  onFailure?: () => void,
): (...args: Args) => void {
  let current = observer;
  return (...args) => {
    try {
      current?.(...args);
    } catch {
      // Dropped before the failure is reported, so a report that comes back here finds no observer
      // to call.
      current = undefined;
      onFailure?.();
    }
  };
}

/**
 * The front end of one channel: captured chunks become 16 kHz frames of 100 ms, each waits until
 * the windows over it are decided as speech or silence, and then takes its path into the gate.
 */
export class ChannelPipeline {
  readonly #options: ChannelPipelineOptions;
  readonly #speech = new SpeechFlag((active, isStale) => this.#tellSpeech(active, isStale));
  readonly #gate: ChannelGate;
  readonly #path: FramePath;
  readonly #unclassified: UnclassifiedAudio | undefined;
  readonly #onRawAudio: (pcm: Int16Array, origin: AudioFrameOrigin) => void;
  readonly #onRawPeak: (peak: number) => void;
  /**
   * Replaced as a whole by a reset. Code that has called out compares this object with the one it
   * began with.
   */
  #source: Source;
  #speechOffMs: number;
  #seenEvidenceEpoch = NO_EVIDENCE;

  constructor(options: ChannelPipelineOptions) {
    const { channel, seed, now, acoustic, policy = {}, onSourceQualification } = options;
    this.#options = options;
    this.#speechOffMs = options.speechOffMs ?? DEFAULT_HYSTERESIS_CONFIG.offMs;
    // Must follow the two assignments above, because opening a source reads the options and the
    // speech-off time.
    this.#source = this.#openSource(0, options.sourceRate);
    this.#onRawPeak = untilItFails(options.onRawPeak);
    // The log is wrapped as well, so that a failing log cannot throw into the push that reports
    // the failure.
    this.#onRawAudio = untilItFails(options.onRawAudio, () =>
      untilItFails(options.log)('[ChannelPipeline] test audio observer disabled after failure'),
    );

    const watch = () => this.#watch();
    const toSink = (outputs: GateOutput[]) => this.#emit(outputs);
    const masker = channel === 'me' && acoustic ? new FrameMasker(acoustic) : undefined;
    if (channel === 'me' && options.preserveUnclassifiedAudio) {
      this.#unclassified = new UnclassifiedAudio(
        { policy, now, seedOf: () => seed, emit: toSink },
        watch,
        onSourceQualification && new SourceQualifications(masker, now, onSourceQualification),
      );
    }
    this.#gate = new ChannelGate({
      policy,
      now,
      // Gate 0 gets the seed itself. With seed 5, gate 1 gets 2654435766: the shift turns the
      // negative sum into an unsigned 32-bit number. A sum of 0 becomes 1.
      seedOf: (gateNumber) => (seed + Math.imul(gateNumber, SEED_STEP)) >>> 0 || 1,
      // Beside unclassified audio the path still decides over speech, but nobody hears it.
      emit: this.#unclassified ? (outputs) => outputs.some(({ kind }) => kind === 'send') : toSink,
    });
    // Comes after the gate, which the context hands to the path.
    this.#path = this.#choosePath({ gate: this.#gate, speech: this.#speech, now, watch }, masker);
  }

  get speechActive(): boolean {
    return this.#speech.active;
  }

  /** Takes a chunk at the source's rate, and the time at which its end was captured. */
  push(chunk: Int16Array, capturedEndMs?: number): void {
    if (chunk.length === 0) return;
    const { channel, acoustic, now, preserveUnclassifiedAudio, onAcousticUpdate } = this.#options;
    const source = this.#source;
    const reals = source.resampler.process(chunk);
    const pcm = floatToInt16(reals);
    // Worked out before the cut, since the observer and the evidence need the position of the
    // whole chunk, not of single frames.
    const whole = source.cutter.originOfNext(pcm.length, capturedEndMs);
    this.#onRawAudio(pcm, whole);
    this.#onRawPeak(peakOf(pcm));
    // An observer may have reset the source. The chunk then belongs to the old stream and must not
    // reach the new one's evidence, windows or frames.
    if (source !== this.#source) return;

    acoustic?.push(channel, pcm, whole.endSample, whole.capturedEndMs ?? Number.NaN, source.epoch);
    // Follows the push of evidence, so that a changed epoch is noticed before new frames are
    // stamped with it.
    this.#followEvidence();
    source.windows.push(reals);
    // A chunk may complete no frame or several: 10 ms seldom complete one, 250 ms complete two or
    // three.
    for (const { pcm: frame, origin } of source.cutter.cut(pcm, whole)) {
      source.frames.push({
        pcm: frame,
        endSample: origin.endSample,
        queuedAt: now(),
        acousticEpoch: this.#evidenceEpoch,
        ...(preserveUnclassifiedAudio && { origin }),
      });
    }
    this.#release(false);
    onAcousticUpdate?.();
  }

  /** Takes the model's answers, one a window, and how many samples before them it has left out. */
  onVad(probs: Iterable<number>, dropped = 0): void {
    const { channel, acoustic, log } = this.#options;
    const { windows } = this.#source;
    // The left-out samples come before the answers, so they are skipped first. With 25 * 512
    // dropped and 5 answers, 25 windows pass without a verdict and the next 5 take the answers.
    // The evidence starts afresh as well, and the path is told of the gap.
    if (dropped > 0) {
      acoustic?.reset();
      this.#followEvidence();
      windows.skip(dropped);
      this.#path.onWindowsSkipped?.();
      log?.(`[stt:pipeline:${channel}] vad backlog dropped ${dropped} samples`);
    }
    const decideAndRelease = () => {
      windows.takeAnswers(probs);
      this.#release(false);
    };
    // Frames that have waited for evidence leave in bursts, with gaps that are long past.
    if (channel === 'me' && acoustic) this.#speech.batch(decideAndRelease);
    else decideAndRelease();
  }

  applyPolicy(policy: Partial<GatePolicy>): void {
    this.#gate.applyPolicy(policy);
    this.#unclassified?.applyPolicy(policy);
  }

  setSpeechOffMs(offMs: number): void {
    // Kept besides being passed on, because the next source gets a new hysteresis that starts with
    // this value.
    this.#speechOffMs = offMs;
    this.#source.hysteresis.setOffMs(offMs);
  }

  /** Frames that wait for evidence may have got it, or may have waited long enough. */
  refreshAcousticEvidence(): void {
    this.#followEvidence();
    this.#release(false);
    this.#path.refresh?.(this.#source.frames.length > 0);
  }

  /** Capture has begun or begun again, perhaps at another rate. */
  resetSource(sourceRate: number): void {
    const { channel, host, acoustic, preserveUnclassifiedAudio } = this.#options;
    // The old source must still be current here, or its last frames would count as overtaken and
    // be lost.
    this.flush();
    this.#source.windows.close();
    // From here on, checks made by callers further up the stack see that their source is gone and
    // stop.
    this.#source = this.#openSource(this.#source.epoch + 1, sourceRate);
    this.#unclassified?.reset();
    // A pre-roll would carry origins of the old stream into the new one.
    if (channel === 'interviewer' && preserveUnclassifiedAudio) this.#gate.renew();
    acoustic?.reset();
    this.#followEvidence();
    this.#path.reset();
    host.reset(channel);
    this.#speech.set(false);
  }

  /** Decides and hands on all that waits. Only a reset or the pipeline's end may follow. */
  flush(): void {
    const source = this.#source;
    // Leaves no window waiting for the model, whose answers would come too late for this source.
    source.windows.judgeAllByLoudness();
    this.#release(true);
    // The sink may have reset the source during the release, and then the rest is no longer this
    // call's to send.
    if (!this.#options.preserveUnclassifiedAudio || source !== this.#source) return;
    // What is left is shorter than a frame: after 1060 ms it holds the last 60. There is nothing
    // when the audio ended on a frame's edge.
    const rest = source.cutter.takeRest();
    if (!rest) return;
    if (this.#unclassified) {
      this.#unclassified.send(rest.pcm, rest.origin);
    } else {
      const { endSample } = rest.origin;
      const queuedAt = this.#options.now();
      // Goes straight to the gate. The rest was never queued, so no release pass could prepare it.
      this.#gateFrame({ ...rest, endSample, queuedAt, acousticEpoch: this.#evidenceEpoch });
    }
  }

  get #evidenceEpoch(): number {
    return this.#options.acoustic?.epoch ?? NO_EVIDENCE;
  }

  #choosePath(context: PathContext, masker: FrameMasker | undefined): FramePath {
    const { channel, echo, sink } = this.#options;
    if (channel === 'interviewer') {
      return new InterviewerPath(context, echo, (active) => sink.setSpeechActive(channel, active));
    }
    // A masker exists only for a microphone with evidence. Without one, the echo coordinator
    // decides the path.
    if (masker) return new AcousticPath(context, masker, echo);
    return echo ? new EchoPath(context, echo) : new PlainPath(context);
  }

  #openSource(epoch: number, rate: number): Source {
    return {
      epoch,
      resampler: new Resampler(normalizeRate(rate)),
      windows: new SpeechWindows(this.#options, (window) => this.#decide(window)),
      hysteresis: new Hysteresis({ ...DEFAULT_HYSTERESIS_CONFIG, offMs: this.#speechOffMs }),
      cutter: new FrameCutter(epoch),
      frames: [],
    };
  }

  /**
   * Takes a snapshot and returns a check that turns true once the source or the evidence epoch has
   * changed. It has to be called before the calls that might change them.
   */
  #watch(): () => boolean {
    const source = this.#source;
    const evidenceEpoch = this.#evidenceEpoch;
    return () => source !== this.#source || evidenceEpoch !== this.#evidenceEpoch;
  }

  #followEvidence(): void {
    if (this.#evidenceEpoch === this.#seenEvidenceEpoch) return;
    // Noted before anyone is told, so a nested call for the same epoch returns at once.
    this.#seenEvidenceEpoch = this.#evidenceEpoch;
    this.#unclassified?.qualifications?.invalidate();
    this.#path.forgetEvidence?.();
  }

  #decide(window: JudgedWindow): void {
    // Hysteresis runs on stream time, so late or bunched answers do not stretch or shorten speech.
    // At 16 samples a ms, a window that ends at sample 1536 ends at 96 ms.
    const streamMs = window.endSample / SAMPLES_PER_MS;
    const { active } = this.#source.hysteresis.update(window.prob, streamMs);
    const decided = { ...window, streamMs, active };
    this.#unclassified?.decide(decided);
    this.#path.decide(decided);
  }

  /**
   * Evidence sets the terms of a pass: a forced one runs as its final drain, an ordinary one
   * within its retrospective budget.
   */
  #release(forced: boolean): void {
    const { acoustic } = this.#options;
    const pass = () => this.#releasePass(forced);
    if (!acoustic) pass();
    else if (forced) acoustic.withFinalDrain(pass);
    else acoustic.withRetrospectiveBudget(pass);
  }

  #releasePass(forced: boolean): void {
    const source = this.#source;
    // A frame is ready once the windows reach its end. Frame 0 ends at 1600, so three windows of
    // 512, up to 1536, are too few, and the fourth, up to 2048, lets it go.
    const decided = source.frames.filter(
      ({ endSample }) => forced || endSample <= source.windows.judgedSamples,
    );
    // Looks for the very frame object, so it turns false both after a reset and when a nested pass
    // has taken the frame.
    const stillWaits = (frame: PendingFrame) =>
      source === this.#source && source.frames.includes(frame);

    // Delivery leaves frames in the queue, so this audio need not wait for a path that holds
    // frames back. A frame held there is delivered again on the next pass.
    for (const frame of decided) {
      this.#unclassified?.deliver(frame, () => stillWaits(frame));
      if (!stillWaits(frame)) return;
    }
    for (const frame of decided) {
      if (!stillWaits(frame)) continue;
      const pcm = this.#path.prepare ? this.#path.prepare(frame, forced) : frame.pcm;
      // A path that is not ready stops the pass, because going on would let later frames overtake
      // this one.
      if (!pcm || !stillWaits(frame)) break;
      // The frame is at the front, since those before it have left. It goes before gating, so that
      // a call back from the sink cannot gate it twice.
      source.frames.shift();
      this.#gateFrame({ ...frame, pcm });
    }
    this.#unclassified?.qualifications?.settle(forced);
  }

  #gateFrame(frame: PendingFrame): void {
    const overtaken = this.#watch();
    this.#gate.forFrame(() => {
      this.#path.gate(frame);
      // False tells the gate that the frame was cut short. The gate then leaves its record of
      // being empty alone, which a renewal may just have set.
      return !overtaken();
    });
  }

  #emit(outputs: GateOutput[]): boolean {
    const { channel, sink } = this.#options;
    const overtaken = this.#watch();
    let sent = false;
    for (const { kind, pcm, origin } of outputs) {
      if (kind === 'keepalive') sink.keepAlive(channel);
      else sink.send(channel, pcm, origin && { ...origin });
      sent ||= kind === 'send';
      // The outputs left over belong to a stream or evidence that is gone. The one just sent still
      // counts in the result.
      if (overtaken()) break;
    }
    return sent;
  }

  #tellSpeech(active: boolean, isStale: () => boolean): void {
    const { channel, sink, onSpeechEdge } = this.#options;
    const overtaken = this.#watch();
    // The interviewer's recognition follows the quicker flag of that path.
    if (channel === 'me') sink.setSpeechActive(channel, active);
    // The sink may have caused a reset or another change of the flag, and the observer must not
    // hear of an edge that is already out of date.
    if (!overtaken() && !isStale()) onSpeechEdge?.(active);
  }
}
