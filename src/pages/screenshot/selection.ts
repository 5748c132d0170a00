import type { SelectionRect } from '#shared/screenshot/events';

/** Anything smaller was a click by a hand that trembled. */
const MIN_SIDE_PX = 5;

export const TOOLBAR_SIZE = { width: 130, height: 32 };
const TOOLBAR_GAP_PX = 8;

interface Point {
  x: number;
  y: number;
}

export type Selection =
  | { kind: 'start' }
  | { kind: 'dragging'; from: Point; to: Point }
  | { kind: 'confirming'; rect: SelectionRect };

export interface MouseMove {
  kind: 'down' | 'move' | 'up';
  at: Point;
}

export const NO_SELECTION: Selection = { kind: 'start' };

export function afterMouse(selection: Selection, { kind, at }: MouseMove): Selection {
  if (selection.kind === 'confirming') return selection;
  if (kind === 'down') return { kind: 'dragging', from: at, to: at };
  if (selection.kind === 'start') return selection;
  const dragged = { ...selection, to: at };
  if (kind === 'move') return dragged;
  const rect = rectOf(dragged);
  return rect ? { kind: 'confirming', rect } : NO_SELECTION;
}

export function rectOf(selection: Selection): SelectionRect | undefined {
  if (selection.kind === 'start') return undefined;
  if (selection.kind === 'confirming') return selection.rect;
  const { from, to } = selection;
  const width = Math.abs(to.x - from.x);
  const height = Math.abs(to.y - from.y);
  if (Math.min(width, height) < MIN_SIDE_PX) return undefined;
  return { x: Math.min(from.x, to.x), y: Math.min(from.y, to.y), width, height };
}

/** Beyond the rectangle's bottom right corner; left of it or above the rectangle where room lacks. */
export function toolbarPlace(
  { x, y, width, height }: SelectionRect,
  view: { width: number; height: number },
): { left: number; top: number } {
  const left = x + width + TOOLBAR_GAP_PX;
  const top = y + height + TOOLBAR_GAP_PX;
  const fitsRight = left + TOOLBAR_SIZE.width <= view.width;
  const fitsBelow = top + TOOLBAR_SIZE.height <= view.height;
  return {
    left: fitsRight ? left : Math.max(TOOLBAR_GAP_PX, x + width - TOOLBAR_SIZE.width),
    top: fitsBelow ? top : Math.max(TOOLBAR_GAP_PX, y - TOOLBAR_SIZE.height - TOOLBAR_GAP_PX),
  };
}
