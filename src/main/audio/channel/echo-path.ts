import type { EchoRoute } from '#shared/audio/echo-gate';
import { FRAME_SAMPLES } from '#shared/audio/units';
import type { EchoCoordinator } from './echo-coordinator';
import { ECHO_RING_FRAMES, type Hold, planReplay, type Replay } from './echo-replay';
import type { DecidedWindow, FramePath, PathContext, PendingFrame } from './frame-path';

const SILENCE = new Int16Array(FRAME_SAMPLES);

/** What the windows have said, which run ahead of the frames. */
interface Routing {
  route: EchoRoute;
  /** A release since the last frame. */
  release: { replayAll: boolean } | undefined;
  /** The newest run of held windows. */
  held: { fromOnset: boolean; interrupted: boolean; escalated: boolean };
  /** The ends of the windows that were too loud to be echo, until their frames are gated. */
  aboveEchoEnds: number[];
}

const freshRouting = (): Routing => ({
  route: 'pass',
  release: undefined,
  held: { fromOnset: false, interrupted: false, escalated: false },
  aboveEchoEnds: [],
});

/**
 * The microphone of a live interview. While it is likely to hear the interviewer from the speakers,
 * the gate gets silence and the real frames are kept, in case they were the candidate's after all.
 */
export class EchoPath implements FramePath {
  readonly #context: PathContext;
  readonly #echo: EchoCoordinator;
  #routing = freshRouting();
  #hold: Hold | undefined;
  #ring: Int16Array[] = [];
  /** How many of the newest frames haven't gone out. */
  #unsentRun = 0;

  constructor(context: PathContext, echo: EchoCoordinator) {
    this.#context = context;
    this.#echo = echo;
  }

  decide({ streamMs, prob, rms, endSample, active }: DecidedWindow): void {
    const { speech } = this.#context;
    const routing = this.#routing;
    const { route, onsetHolding, replayAll, aboveEcho } = this.#echo.routeMe(streamMs, prob, rms);
    if (route === 'hold') {
      if (routing.route !== 'hold') {
        routing.held = { fromOnset: onsetHolding, interrupted: speech.active, escalated: false };
      }
      routing.held.escalated ||= !onsetHolding;
    }
    if (aboveEcho) routing.aboveEchoEnds.push(endSample);
    if (route === 'release') routing.release = { replayAll };
    routing.route = route;
    speech.set(active && route !== 'hold');
  }

  gate({ pcm, endSample }: PendingFrame): void {
    const overtaken = this.#context.watch();
    const routing = this.#routing;
    const aboveEcho = routing.aboveEchoEnds.some((end) => end <= endSample);
    routing.aboveEchoEnds = routing.aboveEchoEnds.filter((end) => end > endSample);
    const { release } = routing;
    routing.release = undefined;

    const isHeld = routing.route === 'hold' && !release;
    const unsent = isHeld ? this.#withhold(pcm, aboveEcho) : this.#pass(pcm, aboveEcho, release);
    if (overtaken()) return;
    this.#unsentRun = Math.min(unsent, ECHO_RING_FRAMES);
    this.#ring = [...this.#ring, pcm].slice(-ECHO_RING_FRAMES);
  }

  reset(): void {
    this.#routing = freshRouting();
    this.#hold = undefined;
    this.#ring = [];
    this.#unsentRun = 0;
    this.#echo.resetMe();
  }

  /**
   * Gives the gate silence in place of the frame, unless the candidate talks on. Like the methods
   * below, it returns how many of the newest frames have not been sent.
   */
  #withhold(pcm: Int16Array, aboveEcho: boolean): number {
    const { gate } = this.#context;
    const talksThrough = !this.#hold && aboveEcho && gate.sending;
    if (talksThrough) return this.#push(pcm, true);

    const { fromOnset, interrupted } = this.#routing.held;
    const unsentBefore = this.#unsentRun;
    this.#hold ??= { frames: 0, aboveEcho: [], fromOnset, interrupted, unsentBefore };
    this.#hold.frames++;
    this.#hold.aboveEcho = [...this.#hold.aboveEcho, aboveEcho].slice(-ECHO_RING_FRAMES);
    gate.push(SILENCE, false);
    return unsentBefore + 1;
  }

  #pass(pcm: Int16Array, aboveEcho: boolean, release: Routing['release']): number {
    const { gate, speech } = this.#context;
    const hold = this.#hold;
    if (!hold) return this.#push(pcm, speech.active);
    this.#hold = undefined;
    const end = {
      released: release !== undefined,
      replayAll: release?.replayAll ?? false,
      escalated: this.#routing.held.escalated,
      aboveEcho,
      unsentRun: this.#unsentRun,
      preRollFrames: gate.preRollFrames,
    };
    return this.#replay(planReplay(hold, end, this.#ring), pcm, end.released);
  }

  #replay({ frames, asSpeech }: Replay<Int16Array>, live: Int16Array, released: boolean): number {
    const { gate, speech, watch } = this.#context;
    const overtaken = watch();
    // An idle gate's pre-roll is the silence that the hold has put there.
    if (asSpeech || (frames.length > 0 && !gate.sending)) gate.renew();
    const sent: boolean[] = [];
    for (const pcm of frames) {
      sent.push(gate.push(pcm, asSpeech));
      if (overtaken()) return 0;
    }
    sent.push(gate.push(live, released || speech.active));
    const last = sent.lastIndexOf(true);
    return last < 0 ? this.#unsentRun + 1 : sent.length - 1 - last;
  }

  #push(pcm: Int16Array, isSpeech: boolean): number {
    return this.#context.gate.push(pcm, isSpeech) ? 0 : this.#unsentRun + 1;
  }
}
