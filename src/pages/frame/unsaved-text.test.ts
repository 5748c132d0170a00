import { expect, test } from 'vitest';
import { textToSave } from './unsaved-text';

test.each<[string, madeFrom: string[], text: string, theirs: string, saved: string]>([
  ['nothing was written elsewhere', ['内推'], '内推人', '内推\n', '内推人'],
  ['an earlier part arrived, and its reply was lost', ['', '内'], '内推', '内', '内推'],
  ['it was written anew elsewhere', ['内推'], '内推人', '已拒', '已拒 \n内推人'],
  [
    'it was written anew with some of its lines',
    [''],
    '一面\n聊了薪资',
    '一面：过',
    '一面：过 \n聊了薪资',
  ],
  ['it was cleared here and written anew elsewhere', ['内推'], '', '已拒', '已拒'],
  ['it was cleared elsewhere', ['内推'], '内推人', '', '内推人'],
  ['nobody knows what it was made from', [], '内推人', '内推', '内推 \n内推人'],
])('what is saved of a text that has waited, where %s', (_, madeFrom, text, theirs, saved) => {
  expect(textToSave({ text, madeFrom }, theirs)).toBe(saved);
});

test('of two dates the newer one is kept', () => {
  const typed = { text: '2027-01-05 09:30', madeFrom: [''] };
  expect(textToSave(typed, '2027-01-06 14:00', true)).toBe('2027-01-06 14:00');
});
