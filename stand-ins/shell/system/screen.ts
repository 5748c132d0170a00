/*
 * Keeps the displays and the pointer's place in one shared Screen, which starts with a single
 * played display until real ones are taken up. The first in the list counts as the primary one.
 * The core reads through a proxy that demands readiness, while the controls work on the object
 * directly.
 */
import type { Display, Point, Rectangle } from 'electron';
import type { Protocol } from '../chromium/connection';
import { needReady } from '../ready';
import { strictEmitter } from '../strict';

/** A common office display, with a bar along its lower edge. */
const FIRST_DISPLAY = makeDisplay({ id: 1, x: 0, y: 0, width: 1920, height: 1080 });

export interface DisplayPlan extends Rectangle {
  id: number;
  scaleFactor?: number;
  workArea?: Rectangle;
}

/**
 * FIRST_DISPLAY calls this above while the module loads, which works because function declarations
 * are hoisted.
 */
function makeDisplay({ id, scaleFactor = 1, workArea, ...bounds }: DisplayPlan): Display {
  // Without a given work area the bar takes 40 pixels: a height of 1080 leaves 1040.
  const area = workArea ?? { ...bounds, height: bounds.height - 40 };
  return {
    id,
    label: `Display ${id}`,
    bounds,
    size: { width: bounds.width, height: bounds.height },
    workArea: area,
    workAreaSize: { width: area.width, height: area.height },
    scaleFactor,
    rotation: 0,
    internal: id === 1,
  } as Display;
}

/** A display never changes here while it is plugged in, so the second is not told. */
const EVENTS = ['display-removed', 'display-metrics-changed'];

class Screen extends strictEmitter('screen', EVENTS) {
  #displays: Display[] = [FIRST_DISPLAY];
  #pointer: Point = { x: 960, y: 540 };

  getAllDisplays(): Display[] {
    // A new array, so callers can't add or drop displays here; the displays in it are shared.
    return [...this.#displays];
  }

  getPrimaryDisplay(): Display {
    // With every display unplugged the first one still stands in, so callers need no empty case.
    return this.#displays[0] ?? FIRST_DISPLAY;
  }

  getCursorScreenPoint(): Point {
    return { ...this.#pointer };
  }

  getDisplayNearestPoint(point: Point): Display {
    return this.#best((display) => -distance(point, display.bounds));
  }

  getDisplayMatching(bounds: Rectangle): Display {
    const centre = { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 };
    // A shared area counts as positive worth, and without one the negated distance from the centre
    // does, so a display that is touched beats those that aren't. A window of 800 by 600 with 100
    // columns on the second display is worth 60000 there and 420000 on the first.
    return this.#best(
      (display) => overlap(bounds, display.bounds) || -distance(centre, display.bounds),
    );
  }

  #best(worth: (display: Display) => number): Display {
    // Only a greater worth replaces the best so far, so the primary display wins a tie.
    return this.#displays.reduce(
      (best, display) => (worth(display) > worth(best) ? display : best),
      this.getPrimaryDisplay(),
    );
  }

  /** Real displays take the place of the played one. Where the pointer is, nobody tells. */
  takeUp(screens: readonly Protocol.Emulation.ScreenInfo[]): void {
    if (screens.length === 0) return;
    // The sort is stable: the primary screen moves to the front and the others keep their order.
    // Ids follow the new places, so the primary one gets 1.
    this.#displays = screens
      .toSorted((one, other) => Number(other.isPrimary) - Number(one.isPrimary))
      .map((shown, index) =>
        makeDisplay({
          id: index + 1,
          x: shown.left,
          y: shown.top,
          width: shown.width,
          height: shown.height,
          scaleFactor: shown.devicePixelRatio,
          workArea: {
            x: shown.availLeft,
            y: shown.availTop,
            width: shown.availWidth,
            height: shown.availHeight,
          },
        }),
      );
    const { x, y } = this.getPrimaryDisplay().bounds;
    this.#pointer = { x, y };
  }

  // What a person does with the displays

  movePointer(to: Point): void {
    this.#pointer = to;
  }

  plug(plan: DisplayPlan): void {
    this.#displays.push(makeDisplay(plan));
  }

  unplug(id: number): void {
    const display = this.#displays.find((candidate) => candidate.id === id);
    if (!display) throw new Error(`No display ${id}`);
    // Taken out before the event, so a listener already reads the list without it. If it was the
    // first, the next one becomes primary.
    this.#displays = this.#displays.filter((candidate) => candidate !== display);
    this.emit('display-removed', {}, display);
  }
}

function overlap(a: Rectangle, b: Rectangle): number {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x);
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y);
  // Each side is held at 0 by itself, or two negative sides would multiply to a positive area for
  // rectangles that lie apart.
  return Math.max(width, 0) * Math.max(height, 0);
}

function distance(point: Point, area: Rectangle): number {
  // 0 while the point is within the width, else the gap to the nearer edge: a point at -30 is 30
  // away from an area that starts at 0.
  const dx = Math.max(area.x - point.x, 0, point.x - area.x - area.width);
  const dy = Math.max(area.y - point.y, 0, point.y - area.y - area.height);
  return Math.hypot(dx, dy);
}

export const screen = new Screen();

/** As the core gets it: the displays aren't known before the application is ready. */
export const screenForCore = new Proxy(screen, {
  get(target, key) {
    needReady('screen');
    const value = Reflect.get(target, key);
    // Bound to the real object, since a method called on the proxy couldn't reach the private
    // fields.
    return typeof value === 'function' ? value.bind(target) : value;
  },
});

export const screenControls = {
  movePointer: (to: Point): void => screen.movePointer(to),
  plugDisplay: (plan: DisplayPlan): void => screen.plug(plan),
  unplugDisplay: (id: number): void => screen.unplug(id),
};
