/*
 * Checks that each sign of an internal run is enough by itself, and that the mark is added to the
 * reports of such runs only.
 */
import { expect, test } from 'vitest';
import { isInternalRun, type RunFacts, withInternalMark } from './internal-run';

/**
 * This base carries no sign at all, so a row that changes one fact shows the effect of that fact
 * alone.
 */
const installed: RunFacts = { env: {}, argv: [], isPackaged: true, packageName: 'quorvel' };

test.each<[string, Partial<RunFacts>, boolean]>([
  ['an installed copy', {}, false],
  ['a development run', { isPackaged: false }, true],
  ['a candidate build', { packageName: 'quorvel-candidate' }, true],
  ['a run marked by its environment', { env: { QUORVEL_INTERNAL_RUN: '1' } }, true],
  ['any other text there', { env: { QUORVEL_INTERNAL_RUN: 'true' } }, false],
  ['a run marked by an argument', { argv: ['Quorvel', '--qv-internal-run'] }, true],
])('%s', (_what, facts, internal) => {
  expect(isInternalRun({ ...installed, ...facts })).toBe(internal);
});

test('only an internal run marks its reports', () => {
  const context = { reason: 'oom' };
  // Compared with toBe: without a mark the very same object comes back, not a copy.
  expect(withInternalMark(context, false)).toBe(context);
  expect(withInternalMark(context, true)).toEqual({ reason: 'oom', internal: true });
  expect(withInternalMark(undefined, true)).toEqual({ internal: true });
});
