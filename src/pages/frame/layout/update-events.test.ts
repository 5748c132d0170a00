/*
 * Checks the two ways in which the update store learns of an update: from events while a page
 * follows the core, and from one state replayed to a page that comes late. Each test gets a new
 * fake core and a new store on a fake clock. The expectations name only the fields that matter to
 * the case.
 */
import { beforeEach, expect, test } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import type { UpdateState } from '#shared/updates/update-state';
import { createUpdateStore } from '../stores/update-store';
import { FakeCore } from '../testing/fake-core';
import { followUpdates, replayUpdates } from './update-events';

const INFO = { version: '2.1.0', releaseNotes: '更快' };
const PROGRESS = { percent: 40, transferred: 4, total: 10, bytesPerSecond: 2 };
const FORCED = {
  version: '2.1.0',
  minVersion: '2.0.0',
  reason: '',
  cta: '立即升级',
  source: 'announcement',
};
/**
 * The replay cases spread their own fields over this, so each row names only what differs from
 * knowing nothing.
 */
const IDLE: UpdateState = {
  stage: 'idle',
  info: null,
  downloaded: false,
  progress: null,
  error: null,
  errorStage: null,
  forced: null,
  forcedDownloadFailed: null,
};

let core: FakeCore;
let store: ReturnType<typeof createUpdateStore>;
beforeEach(() => {
  core = new FakeCore();
  store = createUpdateStore(new FakeClock());
});

test('a page follows an update from its offer to its failure', () => {
  const stop = followUpdates(store);
  core.tell('update:available', INFO);
  core.tell('update:progress', PROGRESS);
  expect(store.getState()).toMatchObject({ stage: 'downloading', info: INFO, progress: PROGRESS });
  // With an empty message followUpdates falls back to the translated text expected below.
  core.tell('update:error', { message: '', stage: 'download' });
  expect(store.getState()).toMatchObject({
    stage: 'failed',
    error: '更新没成功，请检查网络后再试',
    errorStage: 'download',
  });

  stop();
  // The subscriptions have ended, so this must no longer reach the store.
  core.tell('update:checking');
  expect(store.getState().stage).toBe('failed');
});

// Each row holds the stage, the fields laid over IDLE and what the store must know afterwards. In
// the 'downloaded' row the downloaded flag stays false, so the version has to come through
// onDownloaded; in the 'forced' row it comes from the flag.
test.each<[string, Partial<UpdateState>, object]>([
  ['downloading', { stage: 'downloading', info: INFO, progress: PROGRESS }, { progress: PROGRESS }],
  ['downloaded', { stage: 'downloaded', info: INFO }, { downloadedVersion: '2.1.0' }],
  [
    'failed',
    { stage: 'failed', info: INFO, error: 'EHOSTDOWN', errorStage: 'check' },
    { info: INFO, error: 'EHOSTDOWN', errorStage: 'check' },
  ],
  [
    'forced',
    {
      stage: 'forced',
      info: INFO,
      forced: FORCED,
      downloaded: true,
      forcedDownloadFailed: 'stalled',
    },
    { forced: FORCED, info: INFO, downloadedVersion: '2.1.0', forcedDownloadFailed: 'stalled' },
  ],
])('a page that comes late learns that the update is %s', (stage, state, known) => {
  // A new store is still idle, so nothing counts as heard already and the whole state is replayed.
  replayUpdates(store, { ...IDLE, ...state });
  expect(store.getState()).toMatchObject({ stage, ...known });
});
