/*
 * Computes selections in a read-only text: clampSelectionToText cuts one to the text,
 * moveReadonlySelection moves it with the arrow keys, and readPersonalFactSelection turns a range
 * into an excerpt or refuses it. The functions keep no state, so the caller passes the selection
 * in and stores what comes back. Moving relies on stepLeft and stepRight, which never leave the
 * text.
 */
import { clamp } from '#shared/base/clamp';
import { EXCERPT_MAX } from './facts';

/** How a passage is selected in a text that can't be edited. Offsets count UTF-16 units. */

const HALF_A_CHARACTER = /^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/;
/**
 * Anchored at both ends, as it is tested against a slice of at most two units.
 */
const ONE_STEP_OF_TWO_UNITS = /^([\uD800-\uDBFF][\uDC00-\uDFFF]|\r\n)$/;

interface TextRange {
  start: number;
  end: number;
}

export interface PersonalFactSelection extends TextRange {
  text: string;
}

export interface SelectionBoundary {
  /** Negative before the text, positive behind it; only at 0 does the offset count. */
  position: number;
  offset: number;
}

interface ReadonlySelection extends TextRange {
  /** "backward" when the end that moves is `start`. */
  direction: 'none' | 'forward' | 'backward';
}

export function readPersonalFactSelection(
  text: string,
  start: number,
  end: number,
): PersonalFactSelection | null {
  if (!Number.isInteger(start) || !Number.isInteger(end)) return null;
  if (start < 0 || end <= start || end > text.length || end - start > EXCERPT_MAX) return null;
  const excerpt = text.slice(start, end);
  // Cutting through a surrogate pair would leave half a character at an end of the excerpt, so
  // such a range is refused instead of being widened.
  if (excerpt.trim() === '' || HALF_A_CHARACTER.test(excerpt)) return null;
  return { start, end, text: excerpt };
}

export function clampSelectionToText(
  length: number,
  from: SelectionBoundary,
  to: SelectionBoundary,
): TextRange | null {
  const offsetOf = ({ position, offset }: SelectionBoundary): number => {
    // Outside the text the offset belongs to something else and is ignored.
    if (position !== 0) return position < 0 ? 0 : length;
    return clamp(offset, 0, length);
  };
  const range = { start: offsetOf(from), end: offsetOf(to) };
  // An empty range gives null, as does one whose ends are in reverse order.
  return range.end > range.start ? range : null;
}

export function moveReadonlySelection(
  text: string,
  { start, end, direction }: ReadonlySelection,
  key: 'ArrowLeft' | 'ArrowRight',
  shift: boolean,
): ReadonlySelection {
  const step = key === 'ArrowLeft' ? stepLeft : stepRight;
  if (!shift) {
    const edge = key === 'ArrowLeft' ? start : end;
    // Without Shift only a caret takes a step. A range collapses to its edge on the side of the
    // key: 2 to 4 with ArrowRight gives a caret at 4.
    const caret = start === end ? step(text, edge) : edge;
    return { start: caret, end: caret, direction: 'none' };
  }
  // The anchor is the end that stays. For a backward selection of 2 to 3 it is 3, and ArrowRight
  // moves the other end from 2 to 3, which leaves it empty.
  const anchor = direction === 'backward' ? end : start;
  return selectionBetween(anchor, step(text, direction === 'backward' ? start : end));
}

/**
 * Puts the smaller offset first and records in `direction` which end moves. When both are equal
 * the direction is "forward".
 */
export function selectionBetween(anchor: number, focus: number): ReadonlySelection {
  return focus < anchor
    ? { start: focus, end: anchor, direction: 'backward' }
    : { start: anchor, end: focus, direction: 'forward' };
}

function stepLeft(text: string, from: number): number {
  // Looks at the two units before the caret, so that a step does not stop inside a pair or between
  // CR and LF.
  const isPair = from >= 2 && ONE_STEP_OF_TWO_UNITS.test(text.slice(from - 2, from));
  return Math.max(from - (isPair ? 2 : 1), 0);
}

function stepRight(text: string, from: number): number {
  // Near the end the slice is shorter than two units and cannot match, so the step is 1 and is
  // then held at the text's length.
  const isPair = ONE_STEP_OF_TWO_UNITS.test(text.slice(from, from + 2));
  return Math.min(from + (isPair ? 2 : 1), text.length);
}
