import { expect, test } from 'vitest';
import { sourceOfSelection } from './selection-source';

test.each([
  ['用**幂等键**去重', '用幂等键去重', '用**幂等键**去重'],
  ['先用**幂等键**去重', '键去重', '键**去重'],
  ['call `use_state`\nfirst', 'use_state first', 'use_state`\nfirst'],
  ['__init__ 和 init', '__init__', '__init__'],
  ['用**幂等键**去重', '别的话', '别的话'],
])('in %j, %j is written %j', (markdown, selected, source) => {
  expect(sourceOfSelection(markdown, selected)).toBe(source);
});
