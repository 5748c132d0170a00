/*
 * Checks how the main window is put away: how often the notice about the tray is tried, and in
 * which order a full-screen window hides on macOS. The notice depends on a flag in the module and
 * a marker file in the user data folder, so the test renews the module for each run but keeps the
 * folder.
 */
import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { BrowserWindow } from 'electron';
import { beforeEach, expect, test, vi } from 'vitest';
import { hideMainWindow } from './put-away';

const machine = vi.hoisted(() => ({ userData: '' }));
vi.mock('electron', () => ({ app: { getPath: () => machine.userData } }));

// Each test gets an empty folder, so no marker exists yet. Vitest calls the returned function
// after the test to clean up.
beforeEach(() => {
  machine.userData = mkdtempSync(join(tmpdir(), 'put-away-'));
  return () => rmSync(machine.userData, { recursive: true });
});

test('the notice about the tray shows once ever, and is tried once a run until it does', async () => {
  const tried: string[] = [];
  const closeWindow = async (
    run: string,
    shows: boolean,
    platform = 'win32' as NodeJS.Platform,
  ) => {
    // The module as a new run of the application has it.
    vi.resetModules();
    const { maybeShowCloseToTrayNotice } = await import('./put-away');
    const balloon = () => {
      tried.push(run);
      return shows;
    };
    maybeShowCloseToTrayNotice(balloon, platform);
    // The second call in the same run must not try again, even if the first balloon failed to
    // show.
    maybeShowCloseToTrayNotice(balloon, platform);
  };
  await closeWindow('on a Mac', true, 'darwin');
  await closeWindow('while balloons are off', false);
  await closeWindow('next run', true);
  await closeWindow('last run', true);
  // The Mac gets no notice. The failed balloon leaves no marker, so the next run tries again,
  // succeeds and writes it, and the last run finds it.
  expect(tried).toEqual(['while balloons are off', 'next run']);
});

test('on macOS a window leaves full screen before it hides', async () => {
  const story: string[] = [];
  const window = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    isFullScreen: () => true,
    setFullScreen: () => story.push('leaving full screen'),
    hide: () => story.push('hidden'),
  });
  hideMainWindow(window as unknown as BrowserWindow, 'darwin');
  // Nothing may hide until the system reports that full screen was left.
  expect(story).toEqual(['leaving full screen']);
  window.emit('leave-full-screen');
  expect(story).toEqual(['leaving full screen', 'hidden']);
});
