import { Timer } from '#shared/time/timer';
import { AsrOpenError } from '../providers/session';
import type { LaneContext } from './context';
import type { Slot } from './slot';

/** An open that takes this long is more often stuck than slow. */
const HEDGE_OPEN_AFTER_MS = 4000;

interface AttemptOwner {
  newSlot(): Slot;
  ready(slot: Slot): void;
  failed(slot: Slot, error: unknown): void;
}

/** One attempt to give a lane a ready slot. It has one outcome at most, however many slots race. */
export class Attempt {
  readonly #context: LaneContext;
  readonly #racers = new Set<Slot>();
  readonly #hedge: Timer;

  constructor(context: LaneContext) {
    this.#context = context;
    this.#hedge = new Timer(context.clock);
  }

  isOpening(slot: Slot): boolean {
    return this.#racers.has(slot);
  }

  /** Completes when the first slot has opened or failed. */
  open(owner: AttemptOwner, mayRace: boolean): Promise<void> {
    if (mayRace) {
      this.#hedge.set(HEDGE_OPEN_AFTER_MS, () => {
        this.#context.log('open slow; racing a second connection');
        void this.#race(owner);
      });
    }
    return this.#race(owner);
  }

  /** Dismisses whoever is still opening. */
  callOff(reason: string): void {
    this.#hedge.clear();
    const racers = [...this.#racers];
    this.#racers.clear();
    for (const slot of racers) slot.dismiss(reason);
  }

  #race(owner: AttemptOwner): Promise<void> {
    const { guard } = this.#context;
    const slot = owner.newSlot();
    this.#racers.add(slot);
    return slot.open().then(
      () => guard(() => this.#onOpened(owner, slot)),
      (error: unknown) => guard(() => this.#onFailed(owner, slot, error)),
    );
  }

  #onOpened(owner: AttemptOwner, slot: Slot): void {
    if (!this.#racers.has(slot)) return;
    if (slot.state === 'closed') {
      this.#onFailed(owner, slot, new AsrOpenError('NETWORK', 'closed before ready'));
    } else {
      this.#racers.delete(slot);
      this.callOff('hedge-lost');
      owner.ready(slot);
    }
  }

  #onFailed(owner: AttemptOwner, slot: Slot, error: unknown): void {
    if (!this.#racers.delete(slot)) return;
    if (this.#racers.size > 0) {
      this.#context.log('one racing connection failed; waiting for the other');
      return;
    }
    this.#hedge.clear();
    owner.failed(slot, error);
  }
}
