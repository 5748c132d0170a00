import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { expect, test, vi } from 'vitest';
import { setInterviewActive } from '../activity/interview-state';
import { getFloatingWindow, noteFloatingWindow } from '../bridge/open-windows';
import { askBeforeClosing, closeFloatingWindow } from './floating-close';

vi.mock('electron', () => ({ BrowserWindow: { getAllWindows: () => [] } }));

function openFloating() {
  const story: string[] = [];
  const window = Object.assign(new EventEmitter(), {
    isDestroyed: () => false,
    isVisible: () => false,
    show: () => story.push('shown'),
    focus: () => story.push('focused'),
    close: () => window.emit('close', { preventDefault: () => story.push('stays open') }),
    webContents: {
      isDestroyed: () => false,
      isCrashed: () => false,
      isLoadingMainFrame: () => false,
      send: (name: string) => story.push(name),
    },
  });
  const shell = window as unknown as BrowserWindow;
  noteFloatingWindow(shell);
  askBeforeClosing(shell);
  return { window, story };
}

test('the user who closes the window during an interview is asked about the interview', () => {
  const { window, story } = openFloating();
  window.close();
  expect(story).toEqual([]);

  setInterviewActive(true);
  window.close();
  expect(story).toEqual(['stays open', 'shown', 'focused', 'interview:confirm-end']);
});

test('the core closes the window without a question, and can open another one at once', () => {
  setInterviewActive(true);
  const { story } = openFloating();
  closeFloatingWindow();
  expect(story).toEqual([]);
  expect(getFloatingWindow()).toBeUndefined();
});
