/*
 * Checks that a selection made on screen is traced back to its Markdown source, marks included.
 * Rows give the Markdown, the selected text and the expected source; a selection that isn't found
 * must come back unchanged.
 */
import { expect, test } from 'vitest';
import { sourceOfSelection } from './selection-source';

// In the second row the selection starts inside of the bold words, at "键", and yet the whole span
// from "**幂等键**" on must come, so that its opening mark isn't lost.
test.each([
  ['用**幂等键**去重', '用幂等键去重', '用**幂等键**去重'],
  ['先用**幂等键**去重', '键去重', '**幂等键**去重'],
  ['提升**30%**性能，降低**50%**成本', '性能，降低50', '性能，降低**50%**'],
  ['call `use_state`\nfirst', 'use_state first', '`use_state`\nfirst'],
  ['1. **扩容**：加机器\n2. **限流**：先挡住', '加机器\n限流：先', '加机器\n2. **限流**：先'],
  ['1. **扩容**：加机器\n2. **限流**：先挡住', '加机器\n2. 限流：先', '加机器\n2. **限流**：先'],
  ['## 结论\n\n- 先做缓存', '结论\n先做', '结论\n\n- 先做'],
  ['1. ```sh\n   npm i\n   ```\n2. 看', 'npm i\n看', 'npm i\n   ```\n2. 看'],
  ['| 归并 | 稳定 |', '归并\t稳定', '归并 | 稳定'],
  ['__init__ 和 init', '__init__', '__init__'],
  ['用**幂等键**去重', '别的话', '别的话'],
  ['是 $O(1)$，插入', '是 O(1)，插入', '是 $O(1)$，插入'],
  ['是 \\(n^2 - 1\\) **次**，$5 起', '是 n \n2\n −1 次，$5', '是 \\(n^2 - 1\\) **次**，$5'],
  ['比 $O(n \\log n)$ 慢，$x \\le 5$ 时', 'nlogn) 慢，x≤5 时', '$O(n \\log n)$ 慢，$x \\le 5$ 时'],
  ['即 $r = \\frac{收}{支}$，高', '即 r= \n支\n收\n ，高', '即 $r = \\frac{收}{支}$，高'],
  ['会 C\\# 的 5\\-10 人', 'C# 的 5-10', 'C\\# 的 5\\-10'],
  ['- 用 `{ a }`\n- 好', '{ a }\n好', '`{ a }`\n- 好'],
])('in %j, %j is written %j', (markdown, selected, source) => {
  expect(sourceOfSelection(markdown, selected)).toBe(source);
});
