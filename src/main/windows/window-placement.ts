import { clamp } from '#shared/base/clamp';

/** Where windows go on the screens that are there. */

const DEFAULT_FLOATING_SIZE: Size = { width: 720, height: 560 };

/** The first place is the top right corner, beside the face in most video calls. */
const MARGIN_RIGHT = 20;
const MARGIN_TOP = 40;

/** A window can be taken hold of by its title strip, if enough of it shows. */
const TITLE_H = 40;
const MIN_VISIBLE_W = 120;

/** Thumbnails are scaled to whole pixels, so their shape is never quite the display's. */
const ASPECT_TOLERANCE = 0.02;

interface Size {
  width: number;
  height: number;
}

export interface Rect extends Size {
  x: number;
  y: number;
}

interface DisplayArea {
  id: number;
  workArea: Rect;
}

interface PlacedDisplay extends DisplayArea {
  bounds: Rect;
}

/** Where the user left the floating window, and on which display. */
export interface FloatingPlacement extends Rect {
  displayId: number;
  /** What tells an external display on a Mac, whose id may change with each restart. Older files lack it. */
  displayBounds?: Rect | undefined;
}

export function resolveFloatingBounds(
  saved: FloatingPlacement | undefined,
  displays: readonly PlacedDisplay[],
  anchorDisplayId: number | undefined,
  size: Size = DEFAULT_FLOATING_SIZE,
): Rect {
  const home = saved && homeOf(saved, displays);
  if (home) return clampInto(saved, home.workArea);
  const anchor = displays.find(({ id }) => id === anchorDisplayId) ?? displays[0];
  return anchor ? topRightOf(anchor.workArea, size) : { x: 0, y: MARGIN_TOP, ...size };
}

/** Two equal displays may have changed their ids with each other, so the place counts first. */
function homeOf(
  saved: FloatingPlacement,
  displays: readonly PlacedDisplay[],
): PlacedDisplay | undefined {
  const inSight = displays.filter(({ workArea }) => titleBarVisibleOn(saved, workArea));
  return (
    inSight.find(({ bounds }) => isSame(saved.displayBounds, bounds)) ??
    inSight.find(({ id }) => id === saved.displayId)
  );
}

function isSame(stored: Rect | undefined, now: Rect): boolean {
  const sides = ['x', 'y', 'width', 'height'] as const;
  return Boolean(stored) && sides.every((side) => stored?.[side] === now[side]);
}

/** New bounds for a window that nobody could take hold of any more; none when it is fine. */
export function ensureVisible(bounds: Rect, displays: readonly DisplayArea[]): Rect | undefined {
  if (displays.some(({ workArea }) => titleBarVisibleOn(bounds, workArea))) return undefined;
  const centre = { x: bounds.x + bounds.width / 2, y: bounds.y + bounds.height / 2 };
  let nearest: { area: Rect; distance: number } | undefined;
  for (const { workArea } of displays) {
    const distance = distanceTo(workArea, centre);
    if (!nearest || distance < nearest.distance) nearest = { area: workArea, distance };
  }
  return nearest && clampInto(bounds, nearest.area);
}

function titleBarVisibleOn(bounds: Rect, area: Rect): boolean {
  const height = Math.min(TITLE_H, bounds.height);
  const shownWidth =
    Math.min(bounds.x + bounds.width, area.x + area.width) - Math.max(bounds.x, area.x);
  const shownHeight =
    Math.min(bounds.y + height, area.y + area.height) - Math.max(bounds.y, area.y);
  return (
    shownWidth > 0 &&
    shownHeight > 0 &&
    shownWidth >= Math.min(MIN_VISIBLE_W, bounds.width) &&
    shownHeight >= height
  );
}

function clampInto(bounds: Rect, area: Rect): Rect {
  const width = Math.min(bounds.width, area.width);
  const height = Math.min(bounds.height, area.height);
  return {
    x: clamp(bounds.x, area.x, area.x + area.width - width),
    y: clamp(bounds.y, area.y, area.y + area.height - height),
    width,
    height,
  };
}

function topRightOf(area: Rect, size: Size): Rect {
  const width = Math.min(size.width, area.width);
  const height = Math.min(size.height, area.height);
  const x = area.x + area.width - width - MARGIN_RIGHT;
  return clampInto({ x, y: area.y + MARGIN_TOP, width, height }, area);
}

function distanceTo(area: Rect, point: { x: number; y: number }): number {
  const dx = Math.max(area.x - point.x, 0, point.x - (area.x + area.width));
  const dy = Math.max(area.y - point.y, 0, point.y - (area.y + area.height));
  return Math.hypot(dx, dy);
}

/** What can be captured, as the shell lists it; some systems leave `display_id` empty. */
interface CaptureSource {
  display_id: string;
  thumbnail: { getSize(): Size };
}

interface CapturedDisplay extends DisplayArea {
  size: Size;
}

interface CaptureSourceMatch<Source extends CaptureSource> {
  source: Source;
  method: 'display_id' | 'single' | 'order';
}

/** Finds the source that shows a display, and says how sure that is. */
export function matchCaptureSourceDetailed<Source extends CaptureSource>(
  sources: readonly Source[],
  target: CapturedDisplay,
  displays: readonly DisplayArea[],
): CaptureSourceMatch<Source> | undefined {
  const named = sources.find((source) => source.display_id === String(target.id));
  if (named) return { source: named, method: 'display_id' };

  const [only] = sources;
  if (only && sources.length === 1) return { source: only, method: 'single' };

  if (sources.some((source) => source.display_id) || sources.length !== displays.length) {
    return undefined;
  }
  const fromLeft = [...displays].sort(
    (a, b) => a.workArea.x - b.workArea.x || a.workArea.y - b.workArea.y,
  );
  const source = sources[fromLeft.findIndex(({ id }) => id === target.id)];
  return source && fits(source.thumbnail.getSize(), target.size)
    ? { source, method: 'order' }
    : undefined;
}

function fits(thumbnail: Size, display: Size): boolean {
  if (Math.min(thumbnail.width, thumbnail.height, display.width, display.height) <= 0) return false;
  const aspect = display.width / display.height;
  return Math.abs(thumbnail.width / thumbnail.height - aspect) / aspect <= ASPECT_TOLERANCE;
}
