/*
 * Pins down the decisions behind the privacy views: start check, floating bar, item actions,
 * onboarding reminder and permission summary. Where a status is needed, fakePrivacy overrides a
 * few facts of a status in order and runs the real builder. A change in how facts become levels
 * can therefore fail these cases too.
 */
import { expect, test } from 'vitest';
import { permissionCheck } from '#shared/permissions/permission-check';
import type { PrivacyStatusInput } from './privacy-status';
import {
  floatingBarMode,
  floatingPrivacyAction,
  preflightMode,
  shouldShowOnboardingReminder,
} from './privacy-views';
import { fakePrivacy } from './testing/fake-privacy';

test.each<[Partial<PrivacyStatusInput>, boolean, boolean, string]>([
  [{}, false, true, 'full'],
  [{ contentProtection: false }, false, false, 'skip'],
  [{ contentProtectionSupport: 'black-box' }, false, false, 'issues-only'],
  [{ systemAudio: 'denied' }, true, true, 'skip'],
  [{ microphone: 'denied' }, true, true, 'issues-only'],
])('with %j, practice %s and the check on %s: %s', (facts, practice, preflightEnabled, mode) => {
  // A practice looks at the microphone alone, even with the check on, so denied system audio still
  // gives 'skip'.
  expect(preflightMode(fakePrivacy(facts), { practice, preflightEnabled })).toBe(mode);
});

test('the floating bar gives way as its window narrows', () => {
  expect([640, 639, 520, 519].map(floatingBarMode)).toEqual(['full', 'dots', 'dots', 'shield']);
});

test('the floating window sends people to the main one for a permission', () => {
  // The denied system audio becomes the note, while the granted microphone keeps its button for
  // switching devices.
  const kinds = fakePrivacy({ systemAudio: 'denied' }).items.map(floatingPrivacyAction);
  expect(kinds.map(({ kind }) => kind).join(' ')).toBe('switch switch button note switch pins');
});

test('onboarding is brought up three times, and never during an interview', () => {
  const shows = (remindLaterCount: number, interviewActive = false): boolean =>
    shouldShowOnboardingReminder(
      { completed: false, disabled: false, remindLaterCount },
      { interviewActive },
    );
  // Counts 1 to 3 show it, 0 and 4 fall outside, and a running interview overrules a count of 1.
  expect([shows(0), shows(3), shows(4), shows(1, true)]).toEqual([false, true, false, false]);
});

test.each<[Partial<PrivacyStatusInput>, string]>([
  [{ contentProtectionSupport: 'black-box' }, '都已开启，可以开始面试了'],
  [{ systemAudio: '?' }, '有 1 项暂时查不到状态，不影响开始面试，用到时会再提醒'],
  [{ systemAudio: '?', microphone: 'denied' }, '还有 1 项没开启'],
])('the permissions of %j in one line: %s', (facts, summary) => {
  // With one item unknown and one denied, the line counts only the denied one.
  expect(permissionCheck(fakePrivacy(facts)).summary).toBe(summary);
});
