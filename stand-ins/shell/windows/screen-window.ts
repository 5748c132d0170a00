import { isDeepStrictEqual } from 'node:util';
import type { Rectangle } from 'electron';
import type { Protocol, Session } from '../chromium/connection';
import type { Target } from '../chromium/targets';

/** How often a person can move a window and still find it where it was left. */
const LOOK_INTERVAL_MS = 500;

const SEEN_BINDING = 'standInShellSeen';

/** Runs in the page. Whoever brings a window back types on at once. */
const TELL_WHEN_SEEN = `document.addEventListener('visibilitychange', () => {
  if (!document.hidden) ${SEEN_BINDING}('');
});`;

export type ScreenShape = 'normal' | 'minimized' | 'maximized' | 'fullscreen';

/** The window that a person sees and moves, on a machine with a display. */
export class ScreenWindow {
  readonly #target: Promise<Target>;
  readonly #moved: (bounds: Rectangle, shape: ScreenShape) => void;
  /** Where the window was seen last; nothing while it still moves to a new place. */
  #known: Protocol.Browser.Bounds | undefined;
  /** Counts the places, so that an older one gives way. */
  #placing = 0;
  #timer: NodeJS.Timeout | undefined;

  constructor(target: Promise<Target>, moved: (bounds: Rectangle, shape: ScreenShape) => void) {
    this.#target = target;
    this.#moved = moved;
    target.then((opened) => this.#listenForReturn(opened)).catch(() => {});
  }

  place({ x, y, width, height }: Rectangle, shape: ScreenShape): void {
    clearInterval(this.#timer);
    this.#known = undefined;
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
        this.#timer = setInterval(() => this.#follow(), LOOK_INTERVAL_MS);
      }
    });
  }

  /**
   * In front of all others, and with the keyboard. A page that had that when its window was put away
   * hears no key without this, even where the desktop gives the keyboard to the window.
   */
  focus(): void {
    this.#target.then(({ session }) => session.tell('Page.bringToFront')).catch(() => {});
  }

  #listenForReturn({ session }: Target): void {
    session.tell('Runtime.addBinding', { name: SEEN_BINDING });
    session.tell('Page.addScriptToEvaluateOnNewDocument', { source: TELL_WHEN_SEEN });
    session.on('Runtime.bindingCalled', ({ name }) => {
      if (name === SEEN_BINDING && this.#known) this.#follow();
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
      if (placing !== this.#placing) return;
      const before = this.#known;
      const { windowState = 'normal' } = bounds;
      // Some desktops let a window fly away and back, and tell each place on its way.
      const isFlying = [before?.windowState, windowState].includes('minimized');
      const seen = before && isFlying ? { ...before, windowState } : bounds;
      this.#known = seen;
      if (!before || isDeepStrictEqual(seen, before)) return;
      const { left: x = 0, top: y = 0, width = 0, height = 0 } = seen;
      if (before.windowState === 'minimized') this.focus();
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
