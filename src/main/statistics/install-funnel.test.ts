import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, onTestFinished, test } from 'vitest';
import { Connection } from '#shared/api/connection';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { startServer } from '../../../stand-ins/server/server';
import { newCue } from '../../../stand-ins/server/steering';
import { FunnelFiles } from './funnel-files';
import { InstallFunnel } from './install-funnel';

const LOGGED_IN = { event: 'install.logged_in', account: 'new' } as const;

const server = await startServer();
afterAll(() => server.close());

/** A new installation on Windows 11, whose server counts under version 3 of its policy. */
function install({ agreed = false } = {}) {
  // The server outlives each test, so what an earlier one steered has to go before this one sets
  // its policy version.
  server.steer.reset();
  server.areas.statistics.countInstalls(3);
  const folder = mkdtempSync(join(tmpdir(), 'funnel-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const files = new FunnelFiles(folder);
  // Consent is written straight into the file, because agree() would also start a launch report
  // that mixes with the events under test.
  if (agreed) files.change({ acceptedPolicyVersion: '3' });
  // An object rather than a number: the clock below reads it on each call, so a test can move time
  // after the funnel is made.
  const time = { nowMs: 1000 };
  const funnel = new InstallFunnel({
    files,
    server: new Connection({ base: server.url, fetch, clock: new FakeClock() }),
    clock: { now: () => time.nowMs },
    installation: {
      platform: 'win32',
      osRelease: '10.0.22631',
      appVersion: '4.8.1',
      internal: false,
      execPath: join(folder, 'Quorvel.exe'),
      appName: 'quorvel',
      localAppData: folder,
    },
  });
  // Creates the parent folder first, so a name such as "Quorvel/install-result" works as well as a
  // plain one.
  const leave = (name: string, text = ''): string => {
    mkdirSync(join(folder, name, '..'), { recursive: true });
    writeFileSync(join(folder, name), text);
    return join(folder, name);
  };
  return { funnel, files, time, leave, counted: server.areas.statistics.counted };
}

// The empty folder gives "new", which is then saved, so the prefs.json that appears before the
// second call no longer matters. In the last row the state file holds no variant, and its mere
// presence makes the start an upgrade.
test.for([
  [[], 'new'],
  [['prefs.json'], 'upgrade'],
  [['install-funnel.json'], 'upgrade'],
] as const)('a first start beside %j is asked as %s, also later', async ([there, variant]) => {
  const { funnel, files, leave } = install();
  for (const name of there) leave(name, '{}');
  files.notePromptVariant();
  leave('prefs.json');
  files.notePromptVariant();
  expect(await funnel.promptState()).toEqual({ prompt: true, policyVersion: '3', variant });
});

test('the launch and the installer’s word wait for consent, and go in this order', async () => {
  const { funnel, files, leave, counted } = install();
  leave('Uninstall Quorvel.exe');
  const marker = leave('Quorvel/install-result', 'success_after_failed\r\n');
  // There is no consent yet, so nothing is sent, but the marker is consumed and its word moves to
  // pendingWinResult. The channel is not kept, which is why the events below carry null.
  await funnel.reportLaunch('campus');
  expect(await funnel.agree('2')).toBe(false);
  expect([counted(), files.installId, existsSync(marker)]).toEqual([[], undefined, false]);

  expect(await funnel.agree('3')).toBe(true);
  // agree() doesn't wait for the launch report that it starts. Clearing the pending result is the
  // last step of that report, so both events have arrived by then.
  await expect.poll(() => files.state.pendingWinResult).toBeNull();
  // Windows 11 still calls itself 10.0 and differs by its build number, so release 10.0.22631 has
  // to come out as 11.
  const who = { platform: 'win32', osMajor: 11, appVersion: '4.8.1', internal: false };
  const head = { ...who, installId: files.installId, channel: null };
  expect(counted()).toEqual([
    { ...head, event: 'install.first_launch', installKind: 'win_installer' },
    { ...head, event: 'install.win_result', result: 'failed_then_success', failStage: 'other' },
  ]);
});

// A 400 is final: both events are marked as done during the first launch and nothing is left to
// send. After a 429 or 503 the launch stays unreported and holds the installer's result back, so
// the second launch delivers both and the third adds nothing.
test.for([
  [400, 0],
  [429, 2],
  [503, 2],
] as const)('after a %i the launch is delivered later: %i events', async ([status, later]) => {
  const { funnel, files, counted } = install({ agreed: true });
  files.change({ pendingWinResult: 'success' });
  server.steer.always('POST /install-events').refuse(status);
  await funnel.reportLaunch();
  server.steer.always('POST /install-events').work();
  await funnel.reportLaunch();
  await funnel.reportLaunch();
  expect(counted()).toHaveLength(later);
});

test('each permission is told as it first was, and readiness once all are given', async () => {
  const { funnel, time, counted } = install({ agreed: true });
  await funnel.reportPermissions([], null);
  await funnel.reportPermissions([{ kind: 'win_microphone', status: 'unknown' }], 'campus');
  time.nowMs += 90_000;
  // The microphone was already told as "not_determined", so its new status is not sent. The first
  // delivery was at 1000 and the clock now shows 91000, so 90 seconds have passed, which falls in
  // "1to5m".
  await funnel.reportPermissions([{ kind: 'win_microphone', status: 'granted' }], null);
  expect(counted()).toMatchObject([
    { kind: 'win_microphone', result: 'not_determined', channel: 'campus' },
    { event: 'install.permissions_ready', elapsed: '1to5m' },
  ]);
});

test('switching off holds at once, and an event under way leaves no trace', async () => {
  const { funnel, files } = install({ agreed: true });
  const reply = newCue();
  server.steer.next('POST /install-events').until(reply).work();
  const reporting = funnel.report(LOGGED_IN);
  // The id is created just before sending, so its presence shows that the report has passed its
  // consent check.
  await expect.poll(() => files.installId).toBeDefined();
  const switching = funnel.switchOff();
  // Checked before the switching is awaited: the consent and the id must be gone without any
  // answer from the server.
  expect([files.state.optedOut, files.installId]).toEqual([true, undefined]);
  reply.give();
  await Promise.all([reporting, switching]);
  expect(files.state).toMatchObject({ reported: [], dismissedPolicyVersion: '3' });
  expect(await funnel.settings()).toEqual({ visible: true, on: false });
});

test('switching on again is consent, and counts as another installation', async () => {
  const { funnel, files, counted } = install({ agreed: true });
  await funnel.reportLaunch();
  await funnel.switchOff();
  expect(await funnel.switchOn()).toBe(true);
  await expect.poll(() => files.state.reported).toHaveLength(1);
  // Switching off empties the list of reported events and deletes the id, so the same launch is
  // counted a second time under a new id.
  expect(new Set(counted().map(({ installId }) => installId)).size).toBe(2);
});

test('without the server nothing is sent, offered or agreed to', async () => {
  const { funnel } = install({ agreed: true });
  // Without the flags even the consent saved by install() is not enough to send.
  server.steer.always('GET /system/config').cut();
  const outcomes = [funnel.report(LOGGED_IN), funnel.agree('3'), funnel.switchOn()];
  expect(await Promise.all(outcomes)).toEqual([false, false, false]);
  expect(await funnel.settings()).toEqual({ visible: false, on: false });
});
