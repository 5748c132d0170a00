import { EventEmitter } from 'node:events';
import type { WebContents } from 'electron';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { defaultShortcutAccelerators, type Shortcuts } from '#shared/prefs/accelerator';
import { setInterviewActive } from '../activity/interview-state';
import { registerShortcuts } from '../startup/shortcuts';
import { conflictMessage, getShortcutConflict } from './conflicts';
import { reregisterShortcuts, unregisterGlobalShortcuts } from './index';
import { setListeningForShortcut } from './suspension';

/** The keyboard of a machine on which other programs hold some combinations. */
const keyboard = vi.hoisted(() => ({
  heldByOthers: new Set<string>(),
  ours: new Map<string, () => void>(),
  suspended: false,
  told: [] as unknown[],
}));

vi.mock('electron', () => ({
  globalShortcut: {
    register: (accelerator: string, pressed: () => void) => {
      if (accelerator === 'broken') throw new TypeError('no such key');
      if (keyboard.suspended) return false;
      if (keyboard.heldByOthers.has(accelerator) || keyboard.ours.has(accelerator)) return false;
      keyboard.ours.set(accelerator, pressed);
      return true;
    },
    setSuspended: (suspended: boolean) => Object.assign(keyboard, { suspended }),
    unregisterAll: () => keyboard.suspended || keyboard.ours.clear(),
  },
  BrowserWindow: {
    getAllWindows: () => [
      {
        isDestroyed: () => false,
        webContents: { send: (_name: string, conflict: unknown) => keyboard.told.push(conflict) },
      },
    ],
  },
}));
vi.mock('../floating/floating-window', () => ({ toggleFloatingWindow: vi.fn() }));
vi.mock('../prefs/prefs-bridge', () => ({ getPrefs: () => ({ shortcuts: defaults }) }));

const defaults = defaultShortcutAccelerators(false);
const change = (shortcuts: Partial<Shortcuts>) =>
  reregisterShortcuts({ ...defaults, ...shortcuts });

/** Windows also hear that an interview runs. */
const conflictsTold = () =>
  keyboard.told.filter((told) => told instanceof Object && 'notify' in told).length;

beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  keyboard.heldByOthers.clear();
  change({});
  keyboard.told.length = 0;
});

test('the user hears of a combination that another program holds, until he moves away', () => {
  const onWindows = vi.spyOn(process, 'platform', 'get').mockReturnValue('win32');
  onTestFinished(() => onWindows.mockRestore());
  keyboard.heldByOthers.add('Control+Alt+H');
  const conflict = {
    message: 'Ctrl+Alt+H 被别的软件占用了，按了不会显示或隐藏悬浮窗。可以在设置里换一个。',
    actions: ['toggleFloating'],
    notify: true,
  };

  expect(change({})).toEqual({ failed: ['toggleFloating'] });
  expect(change({})).toEqual({ failed: ['toggleFloating'] });
  expect(getShortcutConflict()).toEqual(conflict);
  expect(change({ toggleFloating: 'Control+Alt+J' })).toEqual({ failed: [] });

  expect(keyboard.told).toEqual([conflict, conflict, { message: '', actions: [], notify: false }]);
});

test('an interview has the shortcuts that other programs held at the start and have let go', () => {
  unregisterGlobalShortcuts();
  keyboard.heldByOthers.add('Control+Alt+H').add('Control+Alt+M');
  registerShortcuts();
  const interview = () => {
    keyboard.told.length = 0;
    setInterviewActive(true);
    setInterviewActive(false);
    return [[...keyboard.ours.keys()], getShortcutConflict()?.actions, conflictsTold()];
  };
  expect(interview()).toEqual([['Control+Alt+Shift+P'], ['toggleFloating', 'markQuestion'], 0]);
  keyboard.heldByOthers.delete('Control+Alt+H');
  expect(interview()).toEqual([['Control+Alt+Shift+P', 'Control+Alt+H'], ['markQuestion'], 1]);
  keyboard.heldByOthers.clear();
  expect(interview()).toEqual([
    ['Control+Alt+Shift+P', 'Control+Alt+H', 'Control+Alt+M'],
    undefined,
    1,
  ]);
});

test('several conflicts make one sentence, and a broken combination is one of them', () => {
  keyboard.heldByOthers.add('Control+Alt+M');
  change({ togglePause: 'broken' });
  expect(getShortcutConflict()).toEqual({
    message: '有 2 个快捷键被别的软件占用了，按了不会有反应。可以在设置里换一个。',
    actions: ['togglePause', 'markQuestion'],
    notify: true,
  });
});

test('a Mac names the combination by the signs on its keys', () => {
  expect(conflictMessage(new Map([['screenshotSelect', 'Control+Alt+S']]), 'darwin')).toBe(
    '⌃⌥S 被别的软件占用了，按了不会截图识题。可以在设置里换一个。',
  );
});

test('a shortcut left empty fails without a conflict', () => {
  expect(change({ toggleFloating: '' })).toEqual({ failed: ['toggleFloating'] });
  expect(getShortcutConflict()).toBeUndefined();
});

test('keys are registered under the names that the system knows', () => {
  change({
    toggleFloating: 'Control+Comma',
    togglePause: 'Alt+Shift+Plus',
    markQuestion: 'Alt+Up',
  });
  expect([...keyboard.ours.keys()]).toEqual(['Control+,', 'Alt+Shift+=', 'Alt+Up']);
});

test('shortcuts stand back until the last page has stopped listening, and can be changed meanwhile', () => {
  const [main, floating] = [new EventEmitter(), new EventEmitter()] as [WebContents, WebContents];
  setListeningForShortcut(main, true);
  setListeningForShortcut(floating, true);
  expect(change({ markQuestion: 'Alt+Q' })).toEqual({ failed: [] });
  setListeningForShortcut(main, false);
  expect(keyboard.suspended).toBe(true);

  floating.emit('render-process-gone');
  expect(keyboard.suspended).toBe(false);
});
