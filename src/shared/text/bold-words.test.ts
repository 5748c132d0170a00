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
  ['f^{**}(x) 和 g^{**}(x)', 'f^{**}(x) 和 g^{**}(x)'],
  ['**没有写完', '**没有写完'],
  ['* **列表**\n* 算 `a**b**c`，**用 `**kwargs`**', '* 列表\n* 算 `a**b**c`，用 `**kwargs`'],
  ['**先**\n```py\na**b**c\n```\n**后** `', '先\n```py\na**b**c\n```\n后 `'],
  ['**写到**\n```py\na**b**c', '写到\n```py\na**b**c'],
])('%j reads %j', (marked, plain) => {
  expect(withoutBoldMarks(marked)).toBe(plain);
});
