/*
 * Follows a cache through a listener that reads the key again at each change.
 */
import { expect, test } from 'vitest';
import { createKeyedCache, keyedCacheKey } from './keyed-cache';

test('a cache tells an empty value from none, and tells of every change', () => {
  const cache = createKeyedCache<number | null>();
  const seen: unknown[] = [];
  const end = cache.subscribe(() => seen.push(cache.get('a')));
  cache.set('a', null);
  cache.set('a', 1);
  cache.clear();
  end();
  // The subscription has ended, so this adds no fourth entry to `seen`.
  cache.set('a', 2);
  expect(seen).toEqual([{ value: null }, { value: 1 }, undefined]);
});

test('nothing can be kept for nobody', () => {
  expect([keyedCacheKey('b', 'u'), keyedCacheKey('b', null)]).toEqual(['b\u0000u', null]);
});
