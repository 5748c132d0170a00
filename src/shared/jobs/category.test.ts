import { expect, test } from 'vitest';
import { jobTitleCategory, keywordPatterns } from '#shared/jobs/category';

test.each([
  // An outright technical role comes before the words of other trades in the same title.
  ['运营开发工程师', 'tech'],
  ['数据开发工程师', 'tech'],
  ['product development  engineer', 'tech'],
  ['senior product manager', 'product'],
  ['产品运营', 'product'],
  ['product designer', 'product'],
  ['市场数据分析', 'business'],
  ['sales engineer', 'business'],
  ['产品设计师', 'other'],
  ['hr manager', 'other'],
  ['数据分析师', 'tech'],
  ['go开发', 'tech'],
  ['程序员', 'tech'],
  ['产品实习生', 'product'],
  ['c++ 方向', 'tech'],
  // Latin keywords are words of their own: no "pm" in "rpm", no "go" in "google".
  ['pm 岗', 'product'],
  ['rpm 打包', null],
  ['google ads 优化师', null],
  ['', null],
])('%s is %s', (title, category) => {
  expect(jobTitleCategory(title)).toBe(category);
});

test('an empty list finds nothing', () => {
  expect(keywordPatterns([])).toEqual([]);
});
