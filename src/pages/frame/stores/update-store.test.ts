/*
 * Drives a newly made update store by calling its event methods directly, with a fake clock for
 * the passing of days and a fake core that writes down what the page says. Most cases turn on
 * whether the dialog opens by itself, which depends on the closed version, the preferences and
 * whether the user is occupied. The rest check how the stage, the error and the interview's
 * revision react to events that arrive in an awkward order.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { defaultPrefsFor } from '#shared/prefs/prefs';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { FakeCore } from '../testing/fake-core';
import { usePreferencesStore } from './preferences-store';
import { createUpdateStore } from './update-store';

const HOUR_MS = 3_600_000;

const update = (version: string) => ({ version, releaseNotes: null });
/**
 * The total is 1e8 bytes, so dividing by 1e6 gives the percentage: 1e6 transferred bytes are 1
 * percent.
 */
const progress = (transferred: number) => ({
  percent: transferred / 1e6,
  transferred,
  total: 1e8,
  bytesPerSecond: 2e6,
});

let core: FakeCore;
let clock: FakeClock;
let updates: ReturnType<typeof createUpdateStore>;
/**
 * A snapshot doesn't change with the store, so every look at it has to fetch the current one.
 */
const state = () => updates.getState();

beforeEach(() => {
  core = new FakeCore();
  clock = new FakeClock();
  updates = createUpdateStore(clock);
  // The update store is new for each test, but it consults the preferences in a store shared by
  // the whole module, where defer and skip also write.
  usePreferencesStore.getState().applyRemote({ autoUpdate: defaultPrefsFor('darwin').autoUpdate });
});

describe('the dialog of an update', () => {
  test('opens by itself, and once closed only for the next version', () => {
    const seen = ['2.0.1', '2.0.1', '2.0.2'].map((version) => {
      // Closing notes 2.0.1 as the hidden version, so its second announcement stays shut, while
      // 2.0.2 differs from the note and opens again.
      state().onAvailable(update(version));
      const { modalVisible } = state();
      state().hideModal();
      return modalVisible;
    });
    expect(seen).toEqual([true, false, true]);
  });

  test.each([
    ['an interview', (active: boolean) => state().setInterviewActive(active)],
    ['a practice', (active: boolean) => state().setPracticeActive(active)],
  ])('waits for the end of %s', (_, occupy) => {
    occupy(true);
    state().onAvailable(update('2.0.1'));
    // The end of the interview brings up a finished download, not one that is merely available, so
    // this call is needed for the dialog to appear below.
    state().onDownloaded(update('2.0.1'));
    expect(state().modalVisible).toBe(false);
    occupy(false);
    expect(state().modalVisible).toBe(true);
  });

  test('stays away for a day when the update is put off', async () => {
    state().onAvailable(update('2.0.1'));
    state().defer();
    const opens: boolean[] = [state().modalVisible];
    // The steps add up: after 23 hours the day isn't over, after 25 it is.
    for (const hours of [23, 2]) {
      await clock.advance(hours * HOUR_MS);
      state().onAvailable(update('2.0.1'));
      opens.push(state().modalVisible);
    }
    expect(opens).toEqual([false, false, true]);
    expect(core.heard).toEqual([['update:defer', { version: '2.0.1' }]]);
  });

  test('stays away for good when the version is skipped, unless the user asks for it', () => {
    state().onAvailable(update('2.0.1'));
    state().skip();
    state().onDownloaded(update('2.0.1'));
    expect(state().modalVisible).toBe(false);
    state().openModal();
    expect(state().modalVisible).toBe(true);
    expect(core.heard).toEqual([['update:skip', { version: '2.0.1' }]]);
  });
});

test('a forced update stays forced, whatever else is heard', () => {
  // Later events still write their own fields: the error is set and then cleared by the progress,
  // whose bytes are kept, while the stage doesn't move.
  state().onForced({ version: '3.0.0', minVersion: '3.0.0', reason: '', cta: '', source: '' });
  state().onError('offline');
  state().onProgress(progress(1e6));
  state().onNotAvailable();
  expect(state()).toMatchObject({ stage: 'forced', error: null, progress: { transferred: 1e6 } });
});

test('an error belongs to the step that was under way', () => {
  const steps = [
    () => state().onChecking(),
    () => state().onAvailable(update('2.0.1')),
    () => state().onProgress(progress(1)),
    () => state().onDownloaded(update('2.0.1')),
  ].map((step) => {
    step();
    state().onError('failed');
    return state().errorStage;
  });
  expect(steps).toEqual(['check', 'download', 'download', 'install']);
});

test('an answer about the interview is ignored once an event has said more', () => {
  // The revision is read before the event, as a page does before it asks. The event moves it on,
  // so the answer carrying the old one is dropped, and so is a value that isn't a boolean.
  const asked = state().interviewStateRevision;
  state().setInterviewActive(true);
  state().setInterviewActive(false, asked);
  state().setInterviewActive('no');
  expect(state().interviewActive).toBe(true);
});
