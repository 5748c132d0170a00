/*
 * Checks which text survives when one that waited meets what the server has by then.
 */
import { expect, test } from 'vitest';
import { textToSave } from './unsaved-text';

// Blanks don't count in comparisons, so the first row's server text is a known version. An empty
// text is part of any other: cleared here, it yields to theirs; cleared there, ours stays.
test.each<[string, versions: string[], text: string, theirs: string, saved: string]>([
  ['nothing was written elsewhere', ['一面\n二面 '], '一面\n三面', '一面\r\n二面', '一面\n三面'],
  ['an earlier part arrived, and its reply was lost', ['', '内退'], '内推人', '内退', '内推人'],
  ['it was written anew elsewhere', ['内推'], '内推人', '已拒', '已拒 \n内推人'],
  ['some of its lines stand elsewhere, too', [''], '二面\n过', '一面：过', '一面：过 \n二面\n过'],
  ['somebody went on with it elsewhere', ['', '内推'], '内推', '找人内推过', '找人内推过'],
  ['it was cleared here and written anew elsewhere', ['内推'], '', '已拒', '已拒'],
  ['it was cleared elsewhere', ['内推'], '内推人', '', '内推人'],
  ['nobody knows what it was made from', [], '内推人', '内推', '内推人'],
])('what is saved of a text that has waited, where %s', (_, versions, text, theirs, saved) => {
  expect(textToSave(text, versions, theirs)).toBe(saved);
});

test('of two dates the newer one is kept', () => {
  // No dates are compared: the server's value wins because it is neither a known version nor the
  // beginning of ours.
  expect(textToSave('2027-01-05 09:30', [''], '2027-01-06 14:00', true)).toBe('2027-01-06 14:00');
});
