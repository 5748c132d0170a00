/*
 * Checks how guide records, settings, the setup check, the reminder and the light card behave once
 * they are written to storage and read back. Each test makes its own `FakeStorage`, so nothing
 * passes from one to the next. Within a test the order of calls matters, since later expectations
 * rest on what earlier calls stored.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import {
  lightCardMode,
  lightCells,
  onboardingLit,
  readLightCardStore,
  writeLightCardStore,
} from './light-card';
import { armOnboardingReminder, takeOnboardingBanner } from './onboarding-reminder';
import { emptyGuideRecord } from './record';
import {
  clearAllGuidesForUser,
  guideKey,
  isSetupCheckedForLaunch,
  loadGuideRecord,
  loadGuideSettings,
  markSetupCheckedForLaunch,
  resetGuideProgressForUser,
  saveGuideRecord,
  saveGuideSettings,
} from './store';

/**
 * A count above zero tells a record that was kept from the empty one that loading gives after a
 * removal.
 */
const SEEN = { ...emptyGuideRecord(), shownCount: 2 };

// The first three hold nothing to read: an array, null and JSON that breaks off. In the fourth
// each field fails its own check, so the defaults stand. The last mixes good and bad, and its
// version `"3"` is dropped because a string isn't converted.
test.each<[string, object]>([
  ['[1]', {}],
  ['null', {}],
  ['{"shownCount":', {}],
  [
    '{"schema":7,"shownCount":1.5,"resumeStepIndex":-1,"resumeStepId":"","dontRemind":1,"extra":[true]}',
    {},
  ],
  [
    '{"seenStepIds":["a",2,"b"],"extra":{"audioOk":true,"x":"yes"},"completedVersion":"3","lastOccasion":"o"}',
    { seenStepIds: ['a', 'b'], extra: { audioOk: true }, lastOccasion: 'o' },
  ],
])('of a damaged record, what can be read is kept: %s', (stored, kept) => {
  const storage = new FakeStorage();
  storage.setItem(guideKey('setup', 'u1'), stored);
  expect(loadGuideRecord(storage, 'u1', 'setup')).toEqual({ ...emptyGuideRecord(), ...kept });
});

test('a reset keeps the pause, deleting the account doesn’t, and neither touches anybody else', () => {
  const storage = new FakeStorage();
  // The second id contains the key's separator and ends in the first id, so matching the end of a
  // key would remove the wrong user's guides.
  const users = ['u1', 'other:user:u1'];
  for (const user of users) {
    saveGuideRecord(storage, user, 'setup', SEEN);
    saveGuideSettings(storage, user, { pausedAll: true });
  }
  const left = () =>
    users.flatMap((user) => [
      loadGuideRecord(storage, user, 'setup').shownCount,
      loadGuideSettings(storage, user).pausedAll,
    ]);

  resetGuideProgressForUser(storage, 'u1');
  expect(left()).toEqual([0, true, 2, true]);
  clearAllGuidesForUser(storage, 'u1');
  expect(left()).toEqual([0, false, 2, true]);
});

test('a launch is checked for one user at a time', () => {
  const storage = new FakeStorage();
  markSetupCheckedForLaunch(storage, 'L1', 'u1');
  // Replaces the mark of `u1`, since both go under one key; that is why `u1` is expected to be
  // unchecked below.
  markSetupCheckedForLaunch(storage, 'L1', 'u2');
  const asked = [
    ['L1', 'u2'],
    ['L1', 'u1'],
    ['L2', 'u2'],
  ] as const;
  expect(asked.map(([launch, user]) => isSetupCheckedForLaunch(storage, launch, user))).toEqual([
    true,
    false,
    false,
  ]);
});

test('the reminder shows in three launches, and one in which it couldn’t doesn’t count', () => {
  const storage = new FakeStorage();
  const shows = (launchId: string, facts = {}) =>
    takeOnboardingBanner(storage, 'u1', launchId, {
      completed: false,
      disabled: false,
      interviewActive: false,
      ...facts,
    });
  // Nothing is armed yet, so launch `0` neither shows the reminder nor counts.
  expect(shows('0')).toBe(false);
  armOnboardingReminder(storage, 'u1');
  // Each fact is enough to hold the reminder back. Had these launches been counted, the run below
  // would reach its limit too soon.
  expect([
    shows('a', { interviewActive: true }),
    shows('b', { completed: true }),
    shows('c', { disabled: true }),
  ]).not.toContain(true);
  // Launches `1` and `3` ask twice but use one turn each, so the counts asked about are 1, 1, 2,
  // 3, 3 and 4, and only the 4 is refused.
  expect(['1', '1', '2', '3', '3', '4'].map((launch) => shows(launch))).toEqual([
    true,
    true,
    true,
    true,
    true,
    false,
  ]);
});

test('an item lights once its step is passed, and the card that is all lit shows once', () => {
  const run = { manual: false, micGranted: true, resumeReady: true, feedbackOk: null };
  // `resume` is missing here, so its index of -1 is raised to 0 and it lights from step 1 on.
  // `mic` has index 1, so `practice` lights at step 2.
  const steps = ['welcome', 'mic', 'practice'];
  expect([0, 1, 2].map((current) => onboardingLit({ ...run, steps, current }))).toEqual([
    { practice: false, resume: false },
    { practice: false, resume: true },
    { practice: true, resume: true },
  ]);

  const storage = new FakeStorage();
  // The `live` cell lights through the interview count, although the sound test hasn't passed.
  const facts = {
    audioOk: false,
    liveInterviewCount: 1,
    resumeReady: true,
    hasKnowledge: false,
    practiced: true,
  };
  const mode = (knowledgeVisible: boolean) =>
    lightCardMode(lightCells({ ...facts, knowledgeVisible }), readLightCardStore(storage, 'u1'));
  // Only the unlit `knowledge` cell keeps the card at `show`; with that cell filtered out, the
  // others are all lit.
  expect([mode(true), mode(false)]).toEqual(['show', 'all-lit']);
  writeLightCardStore(storage, 'u1', { collapsed: false, allLitShown: true });
  expect(mode(false)).toBe('hidden');
});
