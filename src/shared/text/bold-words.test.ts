import { expect, test } from 'vitest';
import { boldPieces, withoutBoldMarks } from './bold-words';

test('every second piece is bold', () => {
  expect(boldPieces('先**拆包**，再**并行 a*b**')).toEqual(['先', '拆包', '，再', '并行 a*b', '']);
});

test.each([
  ['1. **拆包**：按路由\n2. ***并行***', '1. 拆包：按路由\n2. 并行'],
  ['客服 138****0000，王**，张**', '客服 138****0000，王**，张**'],
  ['**银行、**证券、**基金', '**银行、**证券、**基金'],
  ['138***0000 和 139***1111', '138***0000 和 139***1111'],
  ['2**10 次和 n**2 次', '2**10 次和 n**2 次'],
  ['f(**options) 和 g(**options)', 'f(**options) 和 g(**options)'],
  ['**没有写完', '**没有写完'],
])('%j reads %j', (marked, plain) => {
  expect(withoutBoldMarks(marked)).toBe(plain);
});
