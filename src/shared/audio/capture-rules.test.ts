/*
 * Checks how loosely typed values are narrowed: unusable input becomes null as a whole, a doubtful
 * optional field is replaced on its own, and a level ends up between 0 and 1.
 */
import { expect, test } from 'vitest';
import { sanitizeLoopbackDiag } from '#shared/audio/loopback-diagnostics';
import { micIssueView, parseMicIssue } from '#shared/audio/mic-issue';
import { micLevelFromRms } from '#shared/audio/practice-capture';

const counted = {
  supported: true,
  switchCount: 1,
  ownSoundCount: 0,
  otherSoundCount: 4,
  deviceInUseCount: 0,
};

test('diagnostics need their counters; of the rest, what makes no sense is left open', () => {
  expect(sanitizeLoopbackDiag({ ...counted, volume: 1.4, muted: 0, name: 'a device' })).toEqual({
    ...counted,
    activeOutputs: null,
    volume: 1,
    muted: null,
  });
  // A bad counter costs the whole object, unlike the bad volume and muted above.
  expect(sanitizeLoopbackDiag({ ...counted, switchCount: -1 })).toBeNull();
  expect(sanitizeLoopbackDiag([counted])).toBeNull();
});

test('a microphone issue is read strictly, and dismissing one does not hide another', () => {
  expect(parseMicIssue({ issue: 'busy' })).toBeNull();
  expect(parseMicIssue({ issue: null, recovered: 'yes' })).toEqual({
    issue: null,
    recovered: false,
  });
  const dismissed = new Set(['failed'] as const);
  // Dismissal goes by kind, so 'failed' shrinks to a dot while 'not-found' still gets its banner.
  expect(micIssueView('failed', dismissed)).toBe('dot');
  expect(micIssueView('not-found', dismissed)).toBe('banner');
});

// The scale isn't linear: 0.01 already shows as a third. NaN counts as silence.
test.each([
  [Number.NaN, 0],
  [0.0001, 0],
  [0.01, 1 / 3],
  [3, 1],
])('a level of %d shows as %d', (rms, level) => {
  expect(micLevelFromRms(rms)).toBeCloseTo(level);
});
