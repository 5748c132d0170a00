import type { Rectangle } from 'electron';
import type { Protocol, Session } from '../chromium/connection';
import type { Target } from '../chromium/targets';

/** How often a person can move a window and still find it where it was left. */
const LOOK_INTERVAL_MS = 500;

export type ScreenShape = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

/** The window that a person sees and moves, on a machine with a display. */
export class ScreenWindow {
  readonly #target: Promise<Target>;
  readonly #moved: (bounds: Rectangle, shape: ScreenShape) => void;
  /** Where the window was seen last; nothing while it still moves to a new place. */
  #known: string | undefined;
  /** Counts the places, so that an older one gives way. */
  #placing = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(target: Promise<Target>, moved: (bounds: Rectangle, shape: ScreenShape) => void) {
    this.#target = target;
    this.#moved = moved;
  }

  place({ x, y, width, height }: Rectangle, shape: ScreenShape): void {
    clearInterval(this.#timer);
    const placing = ++this.#placing;
    this.#withWindow(async (browser, windowId) => {
      // A window takes a new place only in its normal shape.
      const steps: Protocol.Browser.Bounds[] = [
        { windowState: 'normal' },
        { left: x, top: y, width, height },
        ...(shape === 'normal' ? [] : [{ windowState: shape }]),
      ];
      for (const bounds of steps) {
        if (placing !== this.#placing) return;
        await browser.send('Browser.setWindowBounds', { windowId, bounds });
      }
      if (placing === this.#placing) {
        this.#known = undefined;
        this.#timer = setInterval(() => this.#follow(), LOOK_INTERVAL_MS);
      }
    });
  }

  stop(): void {
    this.#placing++;
    clearInterval(this.#timer);
  }

  #follow(): void {
    const placing = this.#placing;
    this.#withWindow(async (browser, windowId) => {
      const { bounds } = await browser.send('Browser.getWindowBounds', { windowId });
      const seen = JSON.stringify(bounds);
      const before = this.#known;
      if (placing !== this.#placing || seen === before) return;
      this.#known = seen;
      if (before === undefined) return;
      const { left: x = 0, top: y = 0, width = 0, height = 0, windowState = 'normal' } = bounds;
      this.#moved({ x, y, width, height }, windowState);
    });
  }

  /** A window that closes meanwhile needs no place. */
  #withWindow(act: (browser: Session, windowId: number) => Promise<void>): void {
    this.#target
      .then(async ({ id, session }) => {
        const { browser } = session.connection;
        const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId: id });
        await act(browser, windowId);
      })
      .catch(() => this.stop());
  }
}
