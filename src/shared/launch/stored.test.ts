import { describe, expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import type { JobPrefill } from '#shared/jobs/prefill';
import {
  consumeRelaunchResume,
  formAfterRelaunch,
  markRelaunchResume,
  peekRelaunchResume,
} from '#shared/permissions/relaunch-markers';
import { setByHand } from './job-form';
import { clearAllLastConfigs, lastConfigKey, loadLastConfig, saveLastConfig } from './last-config';
import { applyJobPrefill, initialLaunchForm } from './launch-form';
import { consumeScheduleLiveMarker, writeScheduleLiveMarker } from './schedule-live-marker';
import { draftToStore, readStoredDraft } from './stored-draft';

const NOW = 1_800_000_000_000;
const MINUTE_MS = 60_000;
const texts = { resumeId: 'r', position: ' 前端 ', company: '', jd: '', round: '一面' };
const config = { ...texts, positionCategory: null, answerDepth: 'mid', answerTone: 'academic' };

function loadedFrom(stored: string) {
  const storage = new FakeStorage();
  storage.setItem(lastConfigKey('u1'), stored);
  return loadLastConfig(storage, 'u1');
}

test('each user finds their own last configuration, until somebody else signs in or all is cleared', () => {
  const storage = new FakeStorage();
  saveLastConfig(storage, 'u1', config);
  expect([loadLastConfig(storage, 'u1'), loadLastConfig(storage, 'u2')]).toEqual([config, null]);

  storage.setItem('quorvel:last-practice-config:user:u2', '{}');
  storage.setItem('quorvel:last-interview-config', '{}');
  storage.setItem('other', '1');
  clearAllLastConfigs(storage, 'u1');
  expect([...storage.entries.keys()]).toEqual([lastConfigKey('u1'), 'other']);
  clearAllLastConfigs(storage);
  expect([...storage.entries.keys()]).toEqual(['other']);
});

test('depth, tone and category of the wrong kind are read as absent', () => {
  const damaged = { ...texts, answerDepth: 5, answerTone: {}, positionCategory: [] };
  expect(loadedFrom(JSON.stringify(damaged))).toEqual({ ...texts, positionCategory: null });
  expect(loadedFrom(JSON.stringify(texts))).toEqual({ ...texts, positionCategory: null });
});

test.each(['{', 'null', JSON.stringify({ ...config, position: 7 }), '{"resumeId":"r"}'])(
  '%s is no configuration',
  (stored) => expect(loadedFrom(stored)).toBeNull(),
);

test('a storage that fails is no reason to stop a launch', () => {
  const storage = Object.assign(new FakeStorage(), {
    setItem() {
      throw new Error('full');
    },
  });
  expect(() => saveLastConfig(storage, 'u1', config)).not.toThrow();
});

test.each([
  ['u1', 360, 's'],
  ['u1', 361, null],
  ['u2', 1, null],
])('the round of a launch by u1 is, for %s after %i minutes, %s', (owner, minutes, round) => {
  const storage = new FakeStorage();
  writeScheduleLiveMarker(storage, 's', 'u1', NOW);
  expect(consumeScheduleLiveMarker(storage, owner, NOW + minutes * MINUTE_MS)).toBe(round);
  expect(storage.length).toBe(0);
});

test.each([
  [10, true],
  [11, false],
  [-1, false],
])('a start goes on %i minutes after a restart: %s', (minutes, goesOn) => {
  const storage = new FakeStorage();
  markRelaunchResume(storage, NOW);
  const later = NOW + minutes * MINUTE_MS;
  expect([peekRelaunchResume(storage, later), consumeRelaunchResume(storage, later)]).toEqual([
    goesOn,
    goesOn,
  ]);
  expect(storage.length).toBe(0);
});

describe('a form on its way through a restart', () => {
  const prefill: JobPrefill = {
    jobTargetId: 'j',
    position: '前端',
    company: '青禾',
    jd: '',
    positionCategory: 'tech',
    jobType: 'CAMPUS',
    resumeId: 'r',
    jobScheduleId: 's',
    round: '二面',
  };
  const chosen = { jd: '负责渲染引擎', categoryOverride: null, knowledgeBaseIds: ['k'] };
  const draft = setByHand(applyJobPrefill(initialLaunchForm(null), prefill), chosen);

  test.each([
    ['comes back whole', 10, 'u1', draft],
    ['is too old after 11 minutes', 11, 'u1', undefined],
    ['is nobody else’s', 1, 'u2', undefined],
  ])('%s', (_how, minutes, userId, expected) => {
    const storage = new FakeStorage();
    markRelaunchResume(storage, NOW, draftToStore('u1', draft));
    const later = NOW + minutes * MINUTE_MS;
    expect(readStoredDraft(formAfterRelaunch(storage, later), userId)).toEqual(expected);
    consumeRelaunchResume(storage, later);
    expect(storage.length).toBe(0);
  });

  test('that is damaged counts as none', () => {
    const { position: _, ...damaged } = draft.brought;
    expect(readStoredDraft({ userId: 'u1', brought: damaged, hand: {} }, 'u1')).toBeUndefined();
  });
});
