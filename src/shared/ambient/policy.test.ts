/*
 * Checks the rules of the ambient sound by calling them directly: how settings are stored and read
 * back, which gain a volume gives, which routes may play, and what is decided from a set of facts.
 * No clock is needed, since the time since the last capture is just one of those facts.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import {
  type AmbientDecision,
  type AmbientFacts,
  ambientGain,
  decideAmbient,
  isAmbientHostRoute,
  loadAmbientPrefs,
  normalizeAmbientPrefs,
  saveAmbientPrefs,
} from './policy';

// Only a real `true` switches on, and only a finite number is a volume: the text '50' falls back
// to 30, while 150 is clamped to 100 and 42.5 rounded to 43.
test.each([
  [null, { enabled: false, volume: 30 }],
  [[], { enabled: false, volume: 30 }],
  [
    { enabled: 'true', volume: 150 },
    { enabled: false, volume: 100 },
  ],
  [
    { enabled: true, volume: '50' },
    { enabled: true, volume: 30 },
  ],
  [{ volume: 42.5 }, { enabled: false, volume: 43 }],
  [{ volume: -3 }, { enabled: false, volume: 0 }],
])('settings stored as %j are read as %j', (raw, prefs) => {
  expect(normalizeAmbientPrefs(raw)).toEqual(prefs);
});

test('each user has settings of his own, and a broken storage only costs the settings', () => {
  const storage = new FakeStorage();
  saveAmbientPrefs(storage, 'u1', { enabled: true, volume: 60.4 });
  expect([...storage.entries]).toEqual([
    ['quorvel:ambient:v1:user:u1', '{"enabled":true,"volume":60}'],
  ]);
  expect(loadAmbientPrefs(storage, 'u1')).toEqual({ enabled: true, volume: 60 });
  expect(loadAmbientPrefs(storage, 'u2')).toEqual({ enabled: false, volume: 30 });

  // Half a JSON text makes the parser throw, which reads as the defaults.
  storage.setItem('quorvel:ambient:v1:user:u1', '{"enabled":tr');
  expect(loadAmbientPrefs(storage, 'u1')).toEqual({ enabled: false, volume: 30 });
  storage.setItem = () => expect.fail('quota exceeded');
  expect(() => saveAmbientPrefs(storage, 'u1', { enabled: true, volume: 1 })).not.toThrow();
});

// 500 is clamped to 100, which gives 0.25 * 100 / 30; NaN counts as the default volume of 30.
test('the gain follows the volume in a straight line', () => {
  expect([0, 30, 60, 500, Number.NaN].map(ambientGain)).toEqual([0, 0.25, 0.5, 0.25 / 0.3, 0.25]);
});

// A silent route covers itself and what follows it after a slash, so `/loginx` is not `/login`.
// The query is cut off first.
test.each([
  ['', true],
  ['#/', true],
  ['#/settings?section=privacy', true],
  ['#/loginx', true],
  ['#/login', false],
  ['#/floating?bg=window', false],
  ['#/onboarding/audio', false],
])('the route "%s" may host the sound: %s', (hash, allowed) => {
  expect(isAmbientHostRoute(hash)).toBe(allowed);
});

/**
 * By themselves these facts lead to a fade-in; the rows below start from them.
 */
const quiet: AmbientFacts = {
  enabled: true,
  captureActive: false,
  localLeases: 0,
  windowVisible: true,
  loggedIn: true,
  msSinceCaptureEnded: Number.POSITIVE_INFINITY,
  playing: false,
};

// The order of the checks matters: a capture cuts the sound even when it is switched off. Of the
// 1500 ms pause, 500 gone leave a retry in 1000, and exactly 1500 leave none.
test.each<[string, Partial<AmbientFacts>, AmbientDecision]>([
  ['nothing was ever captured', {}, { action: 'fade-in' }],
  ['it plays already', { playing: true }, { action: 'stay' }],
  ['a capture runs', { captureActive: true, enabled: false }, { action: 'mute-hard' }],
  ['the page plays a test sound', { localLeases: 1, playing: true }, { action: 'mute-hard' }],
  ['the route is a silent one', { hostAllowed: false }, { action: 'mute-hard' }],
  ['it was just switched off', { enabled: false, playing: true }, { action: 'fade-out' }],
  ['the window is hidden', { windowVisible: false }, { action: 'stay' }],
  ['a capture has just ended', { msSinceCaptureEnded: 500 }, { action: 'stay', retryInMs: 1000 }],
  ['it ended long enough ago', { msSinceCaptureEnded: 1500 }, { action: 'fade-in' }],
])('%s', (_when, facts, decision) => {
  expect(decideAmbient({ ...quiet, ...facts })).toEqual(decision);
});
