/*
 * Checks which fact wins when several hold: items, then loading, then failure, and empty only
 * without any.
 */
import { expect, test } from 'vitest';
import { listViewState } from './list-view-state';

test.each([
  [{ count: 3, loading: true, failed: true }, 'list'],
  [{ count: 0, loading: true, failed: true }, 'loading'],
  [{ count: 0, loading: false, failed: true }, 'error'],
  [{ count: 0, loading: false, failed: false }, 'empty'],
])('a list with %o shows: %s', (facts, shown) => {
  expect(listViewState(facts)).toBe(shown);
});
