/*
 * Checks how an untrusted value from a page is cut down to a patch: a value that is no record
 * gives `undefined`, while unfit fields just drop out.
 */
import { expect, test } from 'vitest';
import { readPrefsPatch } from './read-patch';

test.each([undefined, null, 7, 'dark', []])('%j is no change', (value) => {
  expect(readPrefsPatch(value, 'darwin')).toBeUndefined();
});

test('only sections pass, and in them what their readers can bear', () => {
  const sent = {
    version: 9,
    shortcuts: { togglePause: 5, markQuestion: 'Alt+Q' },
    screenshot: { triggerPhrases: ['look', 1], excludePhrases: [], cooldownMs: '1' },
    audio: { inputDeviceUid: null, inputLabel: 'USB', outputLabel: 3 },
    app: { keepInTray: false, shortcutNoticePending: false },
    interview: 'mid',
  };
  // One wrong item drops the whole `triggerPhrases` list, but an empty list passes. Null passes
  // where the default is null.
  expect(readPrefsPatch(sent, 'darwin')).toEqual({
    shortcuts: { markQuestion: 'Alt+Q' },
    screenshot: { excludePhrases: [] },
    audio: { inputDeviceUid: null, inputLabel: 'USB' },
    app: { keepInTray: false, shortcutNoticePending: false },
  });
});

test.each([Number.NaN, Number.POSITIVE_INFINITY])('%d gets into no preference', (number) => {
  // `unknown` has no default to compare with, so only the nested search for numbers stops it.
  const sent = { screenshot: { cooldownMs: number }, app: { unknown: { at: [number] } } };
  expect(readPrefsPatch(sent, 'darwin')).toEqual({ screenshot: {}, app: {} });
});
