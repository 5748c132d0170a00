/*
 * Checks that the mark counts as a whole attribute name of the html tag, with or without a value,
 * and not on the body.
 */
import { expect, test, vi } from 'vitest';
import { indexHtmlIsUiV5 } from './ui-v5-build';

vi.mock('electron', () => ({ app: { isPackaged: true, getAppPath: () => '/app' } }));

test.each([
  ['<!doctype html><html lang="zh-CN" data-ui-v5 class="x"><head>', true],
  ['<html data-ui-v5="true">', true],
  ['<html data-ui-v5x lang="en">', false],
  ['<html lang="en"><body data-ui-v5>', false],
])('%s wears the v5 interface: %s', (html, v5) => {
  expect(indexHtmlIsUiV5(html)).toBe(v5);
});
