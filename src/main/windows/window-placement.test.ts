/*
 * Runs the placement functions of `window-placement` against tables of cases that share three
 * made-up displays standing in one row. Each table row gives the input and the expected result,
 * and its first entry completes the test's name. The displays are plain data, so no real screen is
 * needed.
 */
import { expect, test } from 'vitest';
import {
  ensureVisible,
  matchCaptureSourceDetailed,
  type Rect,
  resolveFloatingBounds,
} from './window-placement';

const rect = (x: number, y: number, width: number, height: number): Rect => ({
  x,
  y,
  width,
  height,
});
/**
 * The work area starts 25 below the top, so a saved height of 1000 is cut to 875 and `y` 700 ends
 * at 25.
 */
const laptop = { id: 1, bounds: rect(0, 0, 1440, 900), workArea: rect(0, 25, 1440, 875) };
const desk = { id: 2, bounds: rect(1440, 0, 1920, 1080), workArea: rect(1440, 0, 1920, 1080) };
/**
 * Touches `desk` on the right: 1440 + 1920 = 3360. A window at `x` 3100, 800 wide, shows 260 on
 * `desk` and 540 here, both more than the 120 needed, so `displayBounds` has to decide.
 */
const secondDesk = {
  id: 3,
  bounds: rect(3360, 0, 1920, 1080),
  workArea: rect(3360, 0, 1920, 1080),
};

// The first place on `desk` is 1440 + 1920 - 720 - 20 = 2620 across and 40 down. The limit for a
// saved place is tested from both sides: at `x` 1320 exactly 120 of the title shows on the laptop
// and the window is kept, at 1321 it is 119 and the window goes to its first place.
test.each([
  ['beside the main window at first', undefined, [laptop, desk], rect(2620, 40, 720, 560)],
  ['on the first display without an anchor', undefined, [laptop], rect(700, 65, 720, 560)],
  ['somewhere when no display is known', undefined, [], rect(0, 40, 720, 560)],
  [
    'no larger than a small display',
    undefined,
    [{ ...desk, workArea: rect(0, 0, 640, 480) }],
    rect(0, 0, 640, 480),
  ],
  [
    'where it was left',
    { displayId: 1, ...rect(300, 200, 800, 600) },
    [laptop, desk],
    rect(300, 200, 800, 600),
  ],
  [
    'fully inside the display where it was left',
    { displayId: 1, ...rect(1320, 700, 800, 1000) },
    [laptop, desk],
    rect(640, 25, 800, 875),
  ],
  [
    'where it was left, on a display that has another id now',
    { displayId: 7, ...rect(1500, 200, 800, 600), displayBounds: desk.bounds },
    [laptop, desk],
    rect(1500, 200, 800, 600),
  ],
  [
    'on the same one of two equal displays that have changed their ids',
    { displayId: 2, ...rect(3100, 200, 800, 600), displayBounds: secondDesk.bounds },
    [laptop, desk, secondDesk],
    rect(3360, 200, 800, 600),
  ],
  [
    'where it was left, on a display with another resolution now',
    { displayId: 2, ...rect(1500, 200, 800, 600), displayBounds: rect(1440, 0, 2560, 1440) },
    [laptop, desk],
    rect(1500, 200, 800, 600),
  ],
  [
    'at its first place when its display is gone',
    { displayId: 3, ...rect(300, 200, 800, 600) },
    [laptop, desk],
    rect(2620, 40, 720, 560),
  ],
  [
    'at its first place when too little of its title shows',
    { displayId: 1, ...rect(1321, 200, 800, 600) },
    [laptop, desk],
    rect(2620, 40, 720, 560),
  ],
])('the floating window opens %s', (_where, saved, displays, bounds) => {
  // The anchor is `desk` in every row, so the row with the laptop alone tests the fallback to the
  // first display in the list.
  expect(resolveFloatingBounds(saved, displays, desk.id)).toEqual(bounds);
});

// At `y` 880 the title would reach 920 while the laptop's work area ends at 900, so the window
// moves up to 900 - 600 = 300. The window at 3400 has its centre at 3800, which is 440 from `desk`
// and 2360 from the laptop.
test.each([
  ['a window in sight stays', rect(100, 100, 800, 600), [laptop], undefined],
  [
    'one whose title is below the edge comes up',
    rect(100, 880, 800, 600),
    [laptop],
    rect(100, 300, 800, 600),
  ],
  [
    'one of an unplugged display moves to the nearest',
    rect(3400, 100, 800, 600),
    [laptop, desk],
    rect(2560, 100, 800, 600),
  ],
  ['without displays there is nowhere to go', rect(9000, 0, 800, 600), [], undefined],
])('%s', (_what, bounds, displays, moved) => {
  expect(ensureVisible(bounds, displays)).toEqual(moved);
});

/**
 * The default 320 by 180 has the shape of 1920 by 1080. 320 by 200 is 10 % off, beyond the
 * tolerance of 2 %.
 */
const source = (display_id: string, width = 320, height = 180) => ({
  display_id,
  thumbnail: { getSize: () => ({ width, height }) },
});

// In the third row `desk` is second from the left, so index 1 is right, although the test passes
// the displays with `desk` first. The last row has three sources for two displays, and with
// unequal counts a place from the left proves nothing.
test.each([
  ['by its id', [source('2'), source('1')], 1, 'display_id'],
  ['when there is just one', [source('')], 0, 'single'],
  ['by its place from the left', [source('', 320, 200), source('')], 1, 'order'],
  ['not when its shape is another', [source(''), source('', 320, 200)], undefined, undefined],
  ['not when some sources are missing', [source(''), source(''), source('')], undefined, undefined],
])('the source of a display is found %s', (_how, sources, index, method) => {
  const target = method === 'display_id' ? laptop : desk;
  const match = matchCaptureSourceDetailed(
    sources,
    { ...target, size: { width: 1920, height: 1080 } },
    [desk, laptop],
  );
  // Every `source()` call makes its own `getSize`, and functions are equal by identity alone, so a
  // wrong source can't pass for the expected one.
  expect(match).toEqual(index === undefined ? undefined : { source: sources[index], method });
});
