/*
 * Runs notifyMac on a faked platform against a fake of Electron's Notification, which puts itself
 * into a shared list when it is shown.
 */
import { EventEmitter } from 'node:events';
import { expect, onTestFinished, test, vi } from 'vitest';
import { notifyMac } from './mac-notification';

/**
 * Hoisted, because the vi.mock factory below is moved above the imports and needs the list.
 */
const shown = vi.hoisted((): (EventEmitter & { options: object })[] => []);

vi.mock('electron', () => ({
  Notification: class extends EventEmitter {
    static isSupported = () => true;
    constructor(readonly options: object) {
      super();
    }
    show = () => shown.push(this);
  },
}));

test('only a Mac gets a notification beside the card, and a click on it opens the round', () => {
  const platform = vi.spyOn(process, 'platform', 'get');
  onTestFinished(() => platform.mockRestore());
  const open = vi.fn();
  for (const name of ['win32', 'darwin'] as const) {
    platform.mockReturnValue(name);
    notifyMac({ badge: '明天', title: '星河科技 · 二面', modeLine: '电话' }, open);
  }
  // One entry after two calls: the win32 one left nothing.
  expect(shown.map(({ options }) => options)).toEqual([
    { title: 'Quorvel 栖答', body: '明天：星河科技 · 二面\n电话 · 点这里打开面试详情' },
  ]);
  shown[0]?.emit('click');
  expect(open).toHaveBeenCalledOnce();
});
