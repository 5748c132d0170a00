import { type CaptureSnapshot, createCaptureState } from '#shared/ambient/capture';
import { type Clock, within } from '#shared/time/clock';

/** A page that is well mutes within a frame or two. One that isn't must not delay an interview. */
const ACK_TIMEOUT_MS = 150;

type CaptureReason = 'pipeline' | 'interview' | 'floating';

/** The page that plays the ambient sound. */
interface AmbientPage {
  readonly isLoading: boolean;
  tell(state: CaptureSnapshot & { seq: number }): void;
}

/** Keeps the main window's ambient sound out of everything that is captured. */
export class CaptureReasons {
  readonly #clock: Clock;
  readonly #page: () => AmbientPage | undefined;
  readonly #state = createCaptureState();
  readonly #awaited = new Map<number, () => void>();
  #seq = 0;

  constructor(clock: Clock, page: () => AmbientPage | undefined) {
    this.#clock = clock;
    this.#page = page;
  }

  snapshot(): CaptureSnapshot {
    return this.#state.snapshot();
  }

  /** Where this is what silences the sound, it completes once the page has obeyed. */
  async set(reason: CaptureReason, on: boolean): Promise<void> {
    const page = this.#state.set(reason, on) && this.#page();
    if (!page) return;
    const seq = ++this.#seq;
    page.tell({ ...this.snapshot(), seq });
    if (!on || page.isLoading) return;
    const muted = new Promise<void>((resolve) => this.#awaited.set(seq, resolve));
    await within(this.#clock, ACK_TIMEOUT_MS, muted);
    this.#awaited.delete(seq);
  }

  acknowledge(seq: number): void {
    this.#awaited.get(seq)?.();
  }
}
