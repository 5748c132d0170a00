import { Timer } from '#shared/time/timer';
import type { LaneContext } from './context';
import type { Slot } from './slot';

const TAIL_IDLE_MS = 300;
/** One keep-alive is 100 ms of noise, so this is as fast as time goes. */
const TAIL_EXTEND_TICK_MS = 100;
const TAIL_EXTEND_MAX_MS = 3000;

type TailEnd = 'resume-send' | 'sentence-end' | 'cap' | 'paused' | 'closed';

/**
 * Stream-a ends a sentence only on silence that it hears. When the audio stops while a sentence is
 * still open, this sends it some more.
 */
export class TailKeepAlive {
  readonly #context: LaneContext;
  readonly #eligibleSlot: () => Slot | undefined;
  readonly #timer: Timer;
  #running: { slot: Slot; since: number } | undefined;

  constructor(context: LaneContext, eligibleSlot: () => Slot | undefined) {
    this.#context = context;
    this.#eligibleSlot = eligibleSlot;
    this.#timer = new Timer(context.clock);
  }

  noteSend(): void {
    this.stop('resume-send');
    this.#timer.set(TAIL_IDLE_MS, () => {
      const slot = this.#eligibleSlot();
      if (!slot?.hasOpenSentence) return;
      this.#running = { slot, since: this.#context.clock.now() };
      this.#context.log('tail-extend start');
      this.#tick();
    });
  }

  stopOn(slot: Slot, reason: TailEnd): void {
    if (this.#running?.slot === slot) this.stop(reason);
  }

  stop(reason: TailEnd): void {
    this.#timer.clear();
    if (!this.#running) return;
    const ms = Math.round(this.#context.clock.now() - this.#running.since);
    this.#running = undefined;
    this.#context.log(`tail-extend stop reason=${reason} ms=${ms}`);
  }

  #tick(): void {
    if (!this.#running) return;
    const { slot, since } = this.#running;
    if (this.#eligibleSlot() !== slot) this.stop('closed');
    else if (this.#context.clock.now() - since >= TAIL_EXTEND_MAX_MS) this.stop('cap');
    else {
      this.#timer.set(TAIL_EXTEND_TICK_MS, () => this.#tick());
      slot.keepAlive();
    }
  }
}
