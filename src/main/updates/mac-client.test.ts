import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { type RequestOptions, request } from 'node:http';
import Module, { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate } from 'node:timers/promises';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { UpdatePolicy } from '#shared/updates/update-state';
import { startServer } from '../../../stand-ins/server/server';
import { loadMacClient } from './mac-client';
import { startMac } from './testing/installation';

interface InstallerFeed {
  url: string;
  headers: Record<string, string>;
}

/** The system's installer, as the shell offers it. The test says what becomes of a download. */
class PlayedInstaller extends EventEmitter {
  readonly quitAndInstall = vi.fn();
  readonly checkForUpdates = vi.fn();
  readonly setFeedURL = vi.fn<(feed: InstallerFeed) => void>();

  async accept(): Promise<void> {
    const [{ url, headers }] = this.setFeedURL.mock.lastCall as [InstallerFeed];
    const release = await fetch(url, { headers });
    const archive = await fetch((await release.json()).url, { headers });
    await archive.arrayBuffer();
    this.emit('update-downloaded');
  }

  /** Before it has read anything. */
  async refuse(): Promise<void> {
    this.emit('error', new Error('Could not get code signature for running application'));
    await setImmediate();
  }
}

const shell = vi.hoisted(() => ({}));
vi.mock('electron', () => shell);

// The library isn't ours to mock in, and asks for the shell by `require`.
const require = createRequire(import.meta.url);
const shellPath = require.resolve('electron');
require.cache[shellPath] = Object.assign(new Module(shellPath), { exports: shell, loaded: true });

const folder = mkdtempSync(join(tmpdir(), 'quorvel-updates-'));
const server = await startServer();
const feed = { provider: 'generic', url: new URL('/updates', server.url).href };
writeFileSync(join(folder, 'app-update.yml'), JSON.stringify(feed));

afterAll(async () => {
  delete require.cache[shellPath];
  Reflect.deleteProperty(process, 'resourcesPath');
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true, force: true });
  await server.close();
});

let installer: PlayedInstaller;
beforeEach(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  for (const name of ['HOME', 'USERPROFILE']) vi.stubEnv(name, folder);
  // The library asks the system's programs for the processor, and those of other systems complain.
  vi.stubEnv('PATH', '');
  Object.assign(process, { resourcesPath: folder });
  installer = new PlayedInstaller();
  Object.assign(shell, {
    autoUpdater: installer,
    app: {
      isPackaged: true,
      whenReady: async () => {},
      getVersion: () => '4.8.16',
      getName: () => 'Quorvel',
      getPath: () => folder,
    },
    session: { fromPartition: () => ({}) },
    net: { request: (options: RequestOptions) => request({ ...options, agent: false }) },
  });
});

/** A Mac that has downloaded 4.9.0, and whose installer has not said yet what it thinks of it. */
async function downloaded(policy: UpdatePolicy) {
  server.areas.updates.publish('4.9.0');
  const mac = await startMac(loadMacClient, { policy });
  if (policy === 'off') await mac.updater.checkNow();
  if (policy !== 'auto') {
    await vi.waitFor(() => expect(mac.record.state.stage).toBe('available'));
    const download = mac.updater.downloadNow();
    // Under the others it ends only with the installer's word.
    if (policy === 'off') await download;
  }
  await vi.waitFor(() => expect(mac.record.state.stage).toBe('downloaded'));
  return mac;
}

test.each(['auto', 'check-only'] as const)(
  'under "%s" a refused download is one failed install, and offered no longer',
  async (policy) => {
    const { record, told, tracked, updater, offerInTray } = await downloaded(policy);
    told();
    await installer.refuse();
    expect([told(), record.state.errorStage]).toEqual([['error'], 'install']);
    expect(tracked.filter((event) => event.startsWith('update_error'))).toHaveLength(1);
    expect(offerInTray).toHaveBeenLastCalledWith({ forcedVersion: '' });
    expect(updater.installNow()).toEqual({ ok: false, error: 'update not downloaded' });
  },
);

test.each(['auto', 'check-only', 'off'] as const)(
  'under "%s" a forced update that the installer refuses is offered again',
  async (policy) => {
    const { clock, offerInTray, record, updater } = await downloaded(policy);
    const demand = { version: '4.9.0', minVersion: '4.9.0', reason: '', cta: '', source: '' };
    await updater.dispatchForced(demand);
    updater.installNow();
    await installer.refuse();
    expect(offerInTray).toHaveBeenLastCalledWith({ forcedVersion: '4.9.0' });
    expect(record.state).toMatchObject({ downloaded: false, forcedDownloadFailed: 'error' });

    void updater.retryForcedDownload();
    await clock.advance(500);
    await vi.waitFor(() => expect(record.state.downloaded).toBe(true));
    updater.installNow();
    await installer.accept();
    await vi.waitFor(() => expect(installer.quitAndInstall).toHaveBeenCalledOnce());
  },
);

test('a check that fails just as the one before says so again', async () => {
  Object.assign(process, { resourcesPath: join(folder, 'nothing') });
  const { told, updater } = await startMac(loadMacClient, { policy: 'off' });
  for (const _time of ['first', 'second']) {
    expect((await updater.checkNow()).ok).toBe(false);
    expect(told()).toEqual(['checking', 'error']);
  }
});

test('a restart that was asked for in vain comes only when it is asked for again', async () => {
  const { updater, record } = await downloaded('auto');
  updater.installNow();
  await installer.refuse();

  server.areas.updates.publish('4.9.1');
  await updater.checkNow();
  await vi.waitFor(() => expect(record.state.stage).toBe('downloaded'));
  await installer.accept();
  await setImmediate();
  expect(installer.quitAndInstall).not.toHaveBeenCalled();

  updater.installNow();
  await vi.waitFor(() => expect(installer.quitAndInstall).toHaveBeenCalledOnce());
});

test.each([
  ['auto', 1],
  ['off', 0],
] as const)('under "%s" a restart waits for the installer', async (policy, asked) => {
  const { updater } = await downloaded(policy);
  expect(installer.checkForUpdates).toHaveBeenCalledTimes(asked);

  updater.installNow();
  await setImmediate();
  expect(installer.checkForUpdates).toHaveBeenCalledOnce();
  expect(installer.quitAndInstall).not.toHaveBeenCalled();

  await installer.accept();
  await vi.waitFor(() => expect(installer.quitAndInstall).toHaveBeenCalledOnce());
});
