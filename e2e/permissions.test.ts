/*
 * Sends the same requests from the floating and from the main window. The floating one is refused;
 * the main one gets its answer, and its relaunch leads to a new process with a visible window.
 */
import { expect, test } from 'vitest';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

test('only the main window can start the application anew for a permission', async () => {
  const quorvel = await startQuorvel();
  const { shell } = quorvel;
  const main = await quorvel.mainWindow();
  await shell.ask('pressShortcut', 'Control+Alt+H');
  const floating = await quorvel.floatingWindow();
  expect(await askCore(floating, 'permission:relaunch')).toEqual({
    ok: false,
    reason: 'sender-mismatch',
  });
  expect(await askCore(floating, 'permission:guide-status')).toBeUndefined();
  expect(await askCore(main, 'permission:guide-status')).toMatchObject({
    platform: process.platform,
    microphone: { status: 'granted' },
  });

  // Taken out before the relaunch as a plain number, because `shell.pid` itself changes to that of
  // the new run.
  const { pid } = shell;
  // The page may end before the answer reaches it; a refusal would find it alive.
  const answer = await askCore(main, 'permission:relaunch').catch(() => 'ended');
  expect([{ ok: true }, 'ended']).toContainEqual(answer);
  await quorvel.until('a new run', async () => shell.pid !== pid);
  // The new run has to show a window before it is told to quit, so that the exit code 0 is that of
  // a complete start.
  await quorvel.until('its main window', async () =>
    (await shell.ask('listWindows')).some(({ visible }) => visible),
  );
  expect(await quorvel.quit()).toBe(0);
});
