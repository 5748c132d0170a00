import { beforeEach, describe, expect, test, vi } from 'vitest';
import { Connection } from '#shared/api/connection';
import type { AutoUpdatePrefs } from '#shared/prefs/prefs';
import { fetchWinUpdateManifest } from '#shared/updates/win-manifest';
import type { MacClient, MacClientListener } from './mac-client';
import { ManualUpdates } from './manual-updates';
import { SimulatedUpdates } from './simulated-updates';
import { installation, startMac as startInstallation } from './testing/installation';

/**
 * As long as the updater's own period, so advancing the clock by it once brings one periodic
 * check.
 */
const FOUR_HOURS_MS = 4 * 3_600_000;
const RELEASE = { version: '4.9.0', releaseNotes: null };
const PROGRESS = { percent: 40, transferred: 4, total: 10, bytesPerSecond: 2 };
const DEMAND = {
  version: '5.0.0',
  minVersion: '5.0.0',
  reason: '',
  cta: '',
  source: 'announcement',
};

// Failures are played on purpose here, and they log warnings. The void matters: vitest would take
// a returned function, which the spy is, for a cleanup to call after the test.
beforeEach(() => void vi.spyOn(console, 'warn').mockImplementation(() => {}));

/**
 * Starts a Mac copy with the given preferences and hands back the client's mocks together with its
 * listener, so a test can play both sides.
 */
async function startMac(stored?: Partial<AutoUpdatePrefs>) {
  // Assigned inside the callback below, which has to have run by the time the start is awaited;
  // hence the assertion.
  let feed!: MacClientListener;
  const client = {
    autoDownload: false,
    installOnQuit: false,
    check: vi.fn(async () => {}),
    download: vi.fn(async () => {}),
    cancelDownload: vi.fn(),
    handOver: vi.fn(async () => {}),
    quitAndInstall: vi.fn(),
  } satisfies MacClient;
  const mac = await startInstallation(async (listener) => {
    feed = listener;
    return client;
  }, stored);
  return { ...mac, client, feed };
}

describe('on macOS', () => {
  // Two checks are the one at startup and the one after four hours. With "off" neither comes.
  test.each([
    ['auto', true, true, 2],
    ['check-only', false, true, 2],
    ['off', false, false, 0],
  ] as const)('the policy "%s" sets the switches', async (policy, downloads, installs, checks) => {
    const { client, clock, updater } = await startMac({ policy });
    await clock.advance(FOUR_HOURS_MS);
    expect(client).toMatchObject({ autoDownload: downloads, installOnQuit: installs });
    expect(client.check).toHaveBeenCalledTimes(checks);

    // The mocked check sends no event, so the stage stays idle and a manual check goes through
    // under each policy, "off" included.
    await updater.checkNow();
    expect(client.check).toHaveBeenCalledTimes(checks + 1);
    updater.stop();
    // A timer left behind by stop would still be counted here.
    expect(clock.waiting).toBe(0);
  });

  // The start under "off" has already used up the startup check, so going to "auto" merely sets
  // the timer: one periodic check after four hours, and none in the four hours after "off".
  test('a new policy checks nothing before its time', async () => {
    const { client, clock, updater, tracked } = await startMac({ policy: 'off' });
    await updater.applyPolicyChange('auto');
    await clock.advance(FOUR_HOURS_MS);
    await updater.applyPolicyChange('off');
    await clock.advance(FOUR_HOURS_MS);
    expect(tracked).toEqual(['update_check periodic']);
    // Going to "off" ends the timer without preparing the client again, so the switch keeps what
    // "auto" had set.
    expect(client.autoDownload).toBe(true);
  });

  // The running version is 4.8.16. Coming from 4.8.15 is a finished update; coming from 4.9.0 is a
  // step back, and null is a first start. The last two report nothing, yet the running version is
  // stored each time.
  test.each([
    ['4.8.15', ['update_install_success 4.8.15 4.8.16']],
    ['4.9.0', []],
    [null, []],
  ])('the first start after version %s', async (lastInstalledVersion, events) => {
    const { tracked, prefs } = await startMac({ policy: 'off', lastInstalledVersion });
    expect([tracked, prefs.lastInstalledVersion]).toEqual([events, '4.8.16']);
  });

  // In the stage "downloading" the updater lets the record repeat itself and leaves the client
  // alone, so the single call counted is the startup check. The release came without notes, and
  // those shipped with the installation fill the gap.
  test('a check during a download only says again how far it is', async () => {
    const { feed, client, updater, told, record } = await startMac();
    feed.available(RELEASE);
    feed.progress(PROGRESS);
    told();

    expect(await updater.checkNow()).toEqual({ ok: true });

    expect(told()).toEqual(['available', 'progress']);
    expect(client.check).toHaveBeenCalledOnce();
    expect(record.state.info?.releaseNotes).toBe('- shipped notes');
  });

  // The policy is "off" so that no startup check blurs the counts. With no update known, the
  // failure must have been a check's, and so the check is what gets repeated.
  test('after a failure, "download" checks when no update is known, and else downloads', async () => {
    const { feed, client, updater, record, tracked } = await startMac({ policy: 'off' });
    feed.failed(new Error('offline'));
    await updater.downloadNow();
    expect([client.check.mock.calls.length, client.download.mock.calls.length]).toEqual([1, 0]);

    feed.available(RELEASE);
    // Once an update is known, the same event counts as a failed download. The home folder in the
    // message is shortened to ~ before it is tracked.
    feed.failed(new Error('ENOSPC /Users/someone/a.zip'));
    expect(record.state).toMatchObject({ stage: 'failed', errorStage: 'download' });
    expect(tracked.at(-1)).toBe('update_error ENOSPC ~/a.zip');
    // A rejected download comes back as a refusal with its message, and does not throw.
    client.download.mockRejectedValue(new Error('still full'));
    expect(await updater.downloadNow()).toEqual({ ok: false, error: 'still full' });
  });

  // While occupied, the record already says "downloaded" but the pages hear nothing, and
  // installing is refused before the restart is even prepared.
  test('a download that ends during an interview is neither told nor installed before its end', async () => {
    const { feed, client, clock, updater, told, record, occupy, prepareRestart } = await startMac();
    occupy(true);
    feed.downloaded(RELEASE);
    expect([record.state.stage, told()]).toEqual(['downloaded', []]);
    expect(updater.installNow()).toEqual({ ok: false, error: 'interview active' });
    expect(prepareRestart).not.toHaveBeenCalled();

    // The first end of an interview tells the pages; the second end must not tell them again.
    for (const active of [false, true, false]) occupy(active);
    expect(told()).toEqual(['downloaded']);
    // The second click falls into the restart that the first one began, so the client quits once.
    updater.installNow();
    updater.installNow();
    await clock.advance(0);
    expect(client.quitAndInstall).toHaveBeenCalledOnce();
  });

  // The interview starts after installNow has accepted but before the queued steps run, so being
  // free has to be checked again right before quitting.
  test('an interview that begins while the restart is prepared calls it off', async () => {
    const { feed, client, clock, updater, occupy } = await startMac();
    feed.downloaded(RELEASE);
    updater.installNow();
    occupy(true);
    await clock.advance(0);
    expect(client.quitAndInstall).not.toHaveBeenCalled();
  });

  test('who would rather keep an unsaved form stays, and can restart later', async () => {
    const { feed, client, clock, updater, prepareRestart } = await startMac();
    feed.downloaded(RELEASE);
    // Refuses the first restart alone. The second installNow shows that a declined restart leaves
    // nothing behind that would block the next.
    prepareRestart.mockResolvedValueOnce(false);
    updater.installNow();
    await clock.advance(0);
    expect(client.quitAndInstall).not.toHaveBeenCalled();
    updater.installNow();
    await clock.advance(0);
    expect(client.quitAndInstall).toHaveBeenCalledOnce();
  });

  test('an install that fails can be tried again with the next download', async () => {
    const { feed, client, clock, updater, record, reportFailure } = await startMac();
    feed.downloaded(RELEASE);
    // Throws once, so the second attempt below can succeed.
    client.quitAndInstall.mockImplementationOnce(() => {
      throw new Error('read-only volume');
    });
    updater.installNow();
    await clock.advance(0);
    expect(record.state).toMatchObject({ stage: 'failed', errorStage: 'install' });
    expect(reportFailure).toHaveBeenCalledOnce();
    // The refused download no longer counts as downloaded, so installing is turned down until the
    // feed delivers one again.
    expect(updater.installNow().ok).toBe(false);

    feed.downloaded(RELEASE);
    updater.installNow();
    await clock.advance(0);
    expect(client.quitAndInstall).toHaveBeenCalledTimes(2);
  });

  test('what is ready to a restart stays so through later checks, until one finds a newer version', async () => {
    const { feed, client, clock, updater, told, record } = await startMac();
    // Plays one later check with the given events, and returns the stage first and then the names
    // told to the pages meanwhile.
    const checkAgain = (...found: (() => void)[]): string[] => {
      feed.checking();
      for (const happens of found) happens();
      return [record.state.stage, ...told()];
    };
    const goOffline = () => feed.failed(new Error('offline'));
    feed.downloaded(RELEASE);
    told();

    // The single entry is the stage: a check that fails offline neither disturbs the ready update
    // nor reaches the pages.
    expect(checkAgain(goOffline)).toEqual(['downloaded']);
    updater.installNow();
    const fetchAgain = () => feed.progress(PROGRESS);
    // Finding the same version again and losing its download halfway leaves the stage as it was.
    // The first entry is the stage, the second a message to the pages.
    expect(checkAgain(() => feed.available(RELEASE), fetchAgain, goOffline)).toEqual([
      'downloaded',
      'downloaded',
    ]);
    // The restart asked for before that check still goes through.
    await clock.advance(0);
    expect(client.quitAndInstall).toHaveBeenCalledOnce();

    // Version 4.9.1 replaces the ready 4.9.0, so the next failure is a real one again: stage
    // "failed", with the check and the error both told.
    checkAgain(() => feed.available({ ...RELEASE, version: '4.9.1' }));
    expect(checkAgain(goOffline)).toEqual(['failed', 'checking', 'error']);
  });

  // The held message must be dropped when the installer refuses the file, or the end of the
  // interview would offer an update that can't be installed.
  test('what the installer refuses during an interview is not offered after it', async () => {
    const { feed, told, record, occupy } = await startMac();
    occupy(true);
    feed.downloaded(RELEASE);
    feed.installFailed(new Error('no signature'));
    occupy(false);
    expect([told(), record.state.stage]).toEqual([['error'], 'failed']);
  });

  test('a forced download that stands still for a minute is reported once, and can be retried', async () => {
    const { feed, client, clock, updater, told, record } = await startMac({ policy: 'check-only' });
    await updater.dispatchForced(DEMAND);
    expect(updater.installNow().ok).toBe(false);
    expect(await updater.downloadNow()).toMatchObject({
      error: "cannot download in stage 'forced'",
    });
    // Progress after 30 seconds starts the minute anew. At 59 seconds more, 89 after the demand,
    // nothing is reported; another 60 seconds bring one report, not two. Turning the checks off in
    // between does not end this watch.
    await clock.advance(30_000);
    feed.progress(PROGRESS);
    await updater.applyPolicyChange('off');
    await clock.advance(59_000);
    expect(told()).toEqual(['forced', 'progress']);
    await clock.advance(60_000);
    expect([told(), record.state.forcedDownloadFailed]).toEqual([['forced-failed'], 'stalled']);

    const retried = updater.retryForcedDownload();
    // The cancelled download ends with an error of its own. It must not count as a failure of the
    // retry, so "forced-failed" is absent from what is told.
    feed.failed(new Error('Cancelled'));
    await clock.advance(500);
    expect([await retried, told()]).toEqual([true, ['forced-retried', 'error']]);
    expect(client.cancelDownload).toHaveBeenCalledBefore(client.download);

    // A finished download is no longer watched: two more minutes pass without a report. If the
    // installer then refuses it, the forced update is marked as failed again.
    feed.downloaded(RELEASE);
    await clock.advance(120_000);
    expect(record.state).toMatchObject({ stage: 'forced', forcedDownloadFailed: null });
    feed.installFailed(new Error('no signature'));
    expect(record.state).toMatchObject({ downloaded: false, forcedDownloadFailed: 'error' });
  });
});

describe('on Windows', () => {
  const FEED = 'https://quorvel.example';
  const MANIFEST = {
    version: '4.9.0',
    downloadUrl: `${FEED}/Quorvel.zip`,
    installer: { url: `${FEED}/setup.exe` },
    downloadPageUrl: `${FEED}/download`,
  };

  // Builds a Windows copy whose feed serves the manifest with some fields replaced, or, for
  // "nothing", a page that isn't JSON.
  function windows(served: object | 'nothing', installed = true) {
    let fetch = async () =>
      served === 'nothing' ? new Response('<html>') : Response.json({ ...MANIFEST, ...served });
    const copy = installation((context) => {
      // The arrow looks the variable up at each request, so feedBecomes also reaches a connection
      // that already exists.
      const feed = new Connection({ base: FEED, fetch: () => fetch(), clock: context.clock });
      return new ManualUpdates(context, {
        installed,
        fetchManifest: () => fetchWinUpdateManifest(feed),
      });
    });
    const feedBecomes = (next: typeof fetch): void => {
      fetch = next;
    };
    return { ...copy, feedBecomes };
  }

  // An installed copy gets the installer, a portable one the download page, and the archive serves
  // when the others are missing. One http address spoils the whole manifest, though its installer
  // has https. 4.8.16-beta.2 ranks below the running 4.8.16.
  test.each([
    ['an installed copy', {}, true, MANIFEST.installer.url],
    ['a portable copy', {}, false, MANIFEST.downloadPageUrl],
    [
      'a release with an archive alone',
      { installer: 0, downloadPageUrl: 0 },
      true,
      MANIFEST.downloadUrl,
    ],
    ['an address of http', { downloadUrl: 'http://quorvel.example/a.zip' }, true, undefined],
    ['a beta of the running version', { version: '4.8.16-beta.2' }, true, undefined],
    ['a feed that serves something else', 'nothing', true, undefined],
  ] as const)('a check for %s', async (_, served, installed, address) => {
    const { updater, record } = windows(served, installed);
    expect(await updater.checkNow()).toEqual({ ok: true });
    expect(record.state.stage).toBe(address ? 'available' : 'idle');
    expect(record.state.info?.manualDownloadUrl).toBe(address);
    expect((await updater.downloadNow()).ok).toBe(false);
  });

  // After the answer come the names told during the periodic check, the stage afterwards, and
  // whether a manual check succeeds. A 404 means that no release is offered, so it withdraws the
  // offer; the other failures leave it standing.
  test.each<[string, () => Promise<Response>, told: string[], stage: string, ok: boolean]>([
    ['is out of reach', () => Promise.reject(new TypeError()), [], 'available', false],
    ['never answers', () => new Promise(() => {}), [], 'available', false],
    ['is out of order', async () => new Response('', { status: 503 }), [], 'available', false],
    [
      'lists nothing now',
      async () => new Response('<Error/>', { status: 404 }),
      ['none'],
      'idle',
      true,
    ],
  ])('an offer, and the next checks of a feed that %s', async (_, answer, heard, stage, ok) => {
    const { updater, record, clock, told, feedBecomes } = windows({});
    await updater.start();
    await clock.advance(0);
    expect(told()).toEqual(['checking', 'available']);

    feedBecomes(answer);
    // The extra ten seconds let a request that never answers run into its time limit.
    await clock.advance(FOUR_HOURS_MS + 10_000);
    expect([told(), record.state.stage]).toEqual([heard, stage]);

    // Not awaited at once, since the reply may depend on the clock moving on. Unlike the silent
    // periodic check, a manual one reports its failure.
    const asked = updater.checkNow();
    await clock.advance(10_000);
    expect([(await asked).ok, record.state.stage]).toEqual([ok, stage]);
  });

  // The first event is the start itself. "check-only" finds the checks running and adds none,
  // "off" ends them, and "auto" begins with a check again.
  test('only turning the checks on again begins with one', async () => {
    const { updater, tracked } = windows('nothing');
    await updater.start();
    for (const policy of ['check-only', 'off', 'auto'] as const)
      await updater.applyPolicyChange(policy);
    expect(tracked).toEqual(['update_check startup', 'update_check startup']);
  });

  test('a forced update without a manifest leads to the website, and watches no download', async () => {
    const { updater, record, clock, offerInTray } = windows('nothing');
    await updater.dispatchForced(DEMAND);
    expect(record.state.forced).toEqual({
      ...DEMAND,
      manualDownloadUrl: FEED,
      windowsInstalled: true,
    });
    expect(offerInTray).toHaveBeenCalledWith({ forcedVersion: '5.0.0' });
    // No timer waits, so no stalled download can be reported, and there is nothing to retry.
    expect([clock.waiting, await updater.retryForcedDownload()]).toEqual([0, false]);
  });
});

test('a development build plays a download that breaks off once, and then its retry', async () => {
  const { updater, record, clock } = installation(
    (context) =>
      new SimulatedUpdates(context, {
        failsOnce: true,
        downloadsByItself: () => true,
        // The notes are an indented YAML block. They arrive without the indentation and without
        // the line break at the end.
        fetchFeed: async () => 'version: 4.9.0\nreleaseNotes: |\n  - a\n  - b\npath: a.zip',
      }),
    {},
  );
  await updater.checkNow();
  await clock.advance(30_000);
  expect(record.state).toMatchObject({ stage: 'failed', errorStage: 'download' });

  // The update is known by now, so this downloads again instead of checking, and the second run
  // goes through to 100 percent.
  await updater.downloadNow();
  await clock.advance(20_400);
  expect(record.state).toMatchObject({
    stage: 'downloaded',
    info: { releaseNotes: '- a\n- b' },
    progress: { percent: 100 },
  });
});
