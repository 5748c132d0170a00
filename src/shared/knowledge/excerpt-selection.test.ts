/*
 * Tests selections where they are likely to go wrong: at characters of two units, at line breaks,
 * at the longest excerpt and at ends outside the text.
 */
import { expect, test } from 'vitest';
import {
  clampSelectionToText,
  moveReadonlySelection,
  readPersonalFactSelection,
  selectionBetween,
} from './excerpt-selection';

// The emoji takes the units 3 and 4. From 4 the excerpt would begin with half of it, and up to 4
// it would end with half.
test.each([
  ['abc😀de', 3, 5, '😀'],
  ['abc😀de', 4, 6, undefined],
  ['abc😀de', 1, 4, undefined],
  ['abc', 1, 4, undefined],
  ['a\n\nb', 1, 3, undefined],
])('%j from %i to %i is the excerpt %j', (text, start, end, excerpt) => {
  expect(readPersonalFactSelection(text, start, end)?.text).toBe(excerpt);
});

test('an excerpt has 5000 units at most', () => {
  const text = '字'.repeat(5001);
  // From 1 to 5001 are exactly 5000 units; starting at 0 makes one too many.
  expect(readPersonalFactSelection(text, 1, 5001)).not.toBeNull();
  expect(readPersonalFactSelection(text, 0, 5001)).toBeNull();
});

test('a selection that reaches out of the text is cut to it', () => {
  // The offsets 4 and 0 must have no effect here, since neither position is 0.
  const before = { position: -1, offset: 4 };
  const after = { position: 1, offset: 0 };
  const at = (offset: number) => ({ position: 0, offset });
  expect(clampSelectionToText(10, before, at(7))).toEqual({ start: 0, end: 7 });
  expect(clampSelectionToText(10, at(-3), after)).toEqual({ start: 0, end: 10 });
  expect(clampSelectionToText(10, after, after)).toBeNull();
});

// In this text "\r\n" takes the units 0 and 1, "abc" 2 to 4 and the emoji 5 and 6, so its length
// is 7. Hence one step left from 2 leads to 0, and one step right from 5 leads to 7.
test.each([
  [2, 2, 'ArrowLeft', false, '0-0 none'],
  [0, 0, 'ArrowLeft', false, '0-0 none'],
  [7, 7, 'ArrowRight', false, '7-7 none'],
  [2, 4, 'ArrowRight', false, '4-4 none'],
  [3, 5, 'ArrowLeft', true, '3-4 forward'],
  [3, 3, 'ArrowLeft', true, '2-3 backward'],
  [3, 2, 'ArrowRight', true, '3-3 forward'],
  [4, 5, 'ArrowRight', true, '4-7 forward'],
] as const)('anchor %i, focus %i, %s with Shift %s: %s', (anchor, focus, key, shift, moved) => {
  const { start, end, direction } = moveReadonlySelection(
    '\r\nabc😀',
    selectionBetween(anchor, focus),
    key,
    shift,
  );
  expect(`${start}-${end} ${direction}`).toBe(moved);
});
