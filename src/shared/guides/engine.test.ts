/*
 * Tests the guides from the choice of steps to the texts on their cards. Most cases start from an
 * empty record and the context NOW, and change only the fields that matter to them. The real
 * registry is used, so a change to the steps or to the version of the setup guide can make these
 * expectations fail.
 */
import { expect, test } from 'vitest';
import { compareVersions } from '#shared/base/compare-versions';
import { t } from '#shared/text/i18n';
import { isKnownPlaceholder, placeholdersIn, renderGuideText, visibleLength } from './copy';
import { type GuideContext, guideStatus, shouldShow, visibleSteps } from './engine';
import { createGuideEventBuffer } from './events';
import {
  emptyGuideRecord,
  type GuideRecord,
  hasUnfinishedRun,
  markCompleted,
  markDontRemind,
  markInterrupted,
  markShown,
  resumeIndex,
} from './record';
import { GUIDE_REGISTRY, getGuide } from './registry';

const SETUP = getGuide('setup');
/**
 * The version lies below every retireAfter used here, and the occasion is the one that "shown on
 * this occasion" repeats.
 */
const NOW: GuideContext = {
  userId: 'u1',
  pausedAll: false,
  occasionKey: 'launch:2',
  platform: 'mac',
  appVersion: '1.4.0',
  facts: {},
};
/**
 * Spread over NOW this replaces its facts as a whole.
 */
const READY = { facts: { micGranted: true, hasResume: true } };
const record = (fields: Partial<GuideRecord>): GuideRecord => ({
  ...emptyGuideRecord(),
  ...fields,
});

// A star marks a step that is new to the user. Completing version 1 doesn't count as having seen
// the current guide, so the welcome stays, but behind the new step. The last row shows that
// seenBefore is worked out from the record and overrides what the caller passes.
test.each<[string, Partial<GuideRecord>, Partial<GuideContext>, string]>([
  ['a newcomer', {}, {}, 'welcome mic resume practice'],
  ['somebody who is set up', { shownCount: 1, completedVersion: 3 }, READY, 'practice'],
  [
    'the same, asking',
    { shownCount: 1, completedVersion: 3 },
    { ...READY, manual: true },
    'welcome mic resume practice',
  ],
  [
    'who knows an older version',
    { shownCount: 1, completedVersion: 1 },
    {},
    'practice* welcome mic resume',
  ],
  [
    'a caller that claims to know better',
    {},
    { facts: { seenBefore: true } },
    'welcome mic resume practice',
  ],
])('the first steps for %s', (_, seen, context, expected) => {
  const steps = visibleSteps(SETUP, record(seen), { ...NOW, ...context });
  expect(steps.map(({ step, isNew }) => step.id + (isNew ? '*' : '')).join(' ')).toBe(expected);
});

test('steps for another platform or a wider window stay away, and a frame is never shown alone', () => {
  // All steps but the fillers are moved to Windows while NOW is on a Mac, so only fillers are
  // left, and those alone make an empty run.
  const steps = SETUP.steps.map((step) =>
    step.filler ? step : { ...step, platform: 'win' as const },
  );
  const asked = { ...NOW, manual: true };
  expect(visibleSteps({ ...SETUP, steps }, record({}), asked)).toEqual([]);
  // Asking lifts skipIf but not onlyIf. As NOW has no facts, steps that need one stay out of the
  // 14.
  expect(visibleSteps(getGuide('floating-live'), record({}), asked)).toHaveLength(14);
});

// The last two columns are the results without and with the user asking. Asking overrides every
// reason but a missing user.
test.each<[string, Partial<GuideRecord>, Partial<GuideContext>, unasked: boolean, asked: boolean]>([
  [
    'completed on another occasion',
    { completedVersion: 3, lastOccasion: 'launch:1' },
    {},
    true,
    true,
  ],
  ['shown on this occasion', { lastOccasion: 'launch:2' }, {}, false, true],
  ['switched off', { dontRemind: true }, {}, false, true],
  ['paused', {}, { pausedAll: true }, false, true],
  ['retired', {}, { appVersion: '1.10' }, false, true],
  ['for nobody', {}, { userId: null }, false, false],
])('a guide that is %s', (_, seen, context, ...expected) => {
  // "1.10" equals "1.10.0" in the comparison, and reaching the version is enough to retire the
  // guide. The 1.4.0 of NOW is lower, as parts compare as numbers.
  const guide = { ...SETUP, retireAfter: '1.10.0' };
  const shows = (manual: boolean) =>
    shouldShow(guide, record(seen), { ...NOW, ...context, manual });
  expect([shows(false), shows(true)]).toEqual(expected);
});

test('an interrupted run waits for its own occasion, until the guide is completed or switched off', () => {
  const broken = markInterrupted(markShown(record({ completedVersion: 2 }), 'a', 5), 2.7, 'resume');
  // The position 2.7 is read as 2. That fits a run of four steps but lies past the end of two, so
  // the shorter run starts over at 0.
  expect([resumeIndex(broken, 4), resumeIndex(broken, 2)]).toEqual([2, 0]);
  expect([hasUnfinishedRun(broken, 'a'), hasUnfinishedRun(broken, 'b')]).toEqual([true, false]);

  // Completing version 1 doesn't lower the 2 already reached, and that is still short of the
  // current version, so the label only counts the showing. All three end the unfinished run.
  const later = [markCompleted(broken, 1), markCompleted(broken, 3), markDontRemind(broken, 6)];
  expect(
    later.map((one) => [
      hasUnfinishedRun(one, 'a'),
      one.completedVersion,
      guideStatus(SETUP, one).label,
    ]),
  ).toEqual([
    [false, 2, '看过 1 次'],
    [false, 3, '已看完'],
    [false, 2, '不再提醒'],
  ]);
});

// Missing parts count as 0 and a fourth part is ignored. The last row shows that "v2" isn't read
// as the number 2.
test.each([
  ['1.10.0', '1.9.9', 1],
  ['1.2', '1.2.0', 0],
  ['1.2.3.9', '1.2.3.1', 0],
  ['v2.0.0', '1.0.0-beta', -1],
])('version %s against %s', (a, b, order) => expect(compareVersions(a, b)).toBe(order));

test('texts name the keys in use, and leave other braces alone', () => {
  const text = '{shortcut:markQuestion} {shortcut:togglePause} {shortcut:fly} {name} {shortcut';
  // The empty combination falls back to the default of the platform, just like one that is
  // missing.
  const shortcuts = { markQuestion: 'Alt+K', togglePause: '' };
  expect(renderGuideText(text, { isMac: true, shortcuts })).toBe(
    '⌥K ⌃⌥⌘P {shortcut:fly} {name} {shortcut',
  );
  expect(renderGuideText('{shortcut:markQuestion}', { isMac: false })).toBe('Ctrl+Alt+M');
});

test('every step of the floating window fits its card, with no placeholder left over', () => {
  const steps = GUIDE_REGISTRY.filter(({ group }) => group === 'floating').flatMap(
    (guide) => guide.steps,
  );
  const bodies = steps.map(({ body }) => t(body));
  expect(bodies.flatMap(placeholdersIn).filter((name) => !isKnownPlaceholder(name))).toEqual([]);
  // Measured after the keys are filled in, as a placeholder is much longer than the symbols that
  // replace it. Whitespace isn't counted.
  expect(
    bodies.filter((body) => visibleLength(renderGuideText(body, { isMac: true })) > 36),
  ).toEqual([]);
});

test('the log of events forgets the oldest', () => {
  // The clock ticks once per event, so the three get 1, 2 and 3, and a buffer of two keeps the
  // last two.
  let nowMs = 0;
  const events = createGuideEventBuffer(() => ++nowMs, 2);
  for (const via of ['button', 'key_f1', 'key_question'] as const)
    events.push('help_panel_opened', { via });
  expect(events.list().map(({ ts }) => ts)).toEqual([2, 3]);
});
