/*
 * Checks that a blank goes in only between Latin text on both sides, so 吗 and a full-width mark
 * are joined bare.
 */
import { expect, test } from 'vitest';
import { joinSpoken } from './join-spoken';

test.each([
  [['Can you walk me through', 'your last project?'], 'Can you walk me through your last project?'],
  [['Okay.', '', '3 years?'], 'Okay. 3 years?'],
  [['through ', 'your'], 'through your'],
  [['你用过 Redis', '吗？'], '你用过 Redis吗？'],
  [['你用过哪些缓存？', 'Redis 呢？'], '你用过哪些缓存？Redis 呢？'],
])('%j reads %j', (texts, joined) => {
  expect(joinSpoken(...texts)).toBe(joined);
});
