import type { Rectangle, Size } from 'electron';
import { clamp } from '#shared/base/clamp';
import type { SelectionRect } from '#shared/screenshot/events';

/** How many pixels of a display's picture stand for one of the display's own units. */
export function pixelRatios(picture: Size, display: Size): { x: number; y: number } {
  return {
    x: picture.width / Math.max(1, display.width),
    y: picture.height / Math.max(1, display.height),
  };
}

/**
 * The pixels that show a region: at least one, and none beyond the picture. It goes by the
 * picture's real size, since systems don't always give the size that was asked for.
 */
export function physicalRect(region: SelectionRect, picture: Size, display: Size): Rectangle {
  const ratios = pixelRatios(picture, display);
  const x = roundedInto(region.x * ratios.x, 0, picture.width - 1);
  const y = roundedInto(region.y * ratios.y, 0, picture.height - 1);
  return {
    x,
    y,
    width: roundedInto(region.width * ratios.x, 1, picture.width - x),
    height: roundedInto(region.height * ratios.y, 1, picture.height - y),
  };
}

function roundedInto(value: number, least: number, most: number): number {
  return clamp(Math.round(value), least, most);
}
