import type { Rectangle } from 'electron';
import { ipcMain, type Sender } from '../ipc-main';
import { fromWire, toWire } from '../wire';
import { BrowserWindow, type WindowState } from './browser-window';
import { WebFrameMain } from './frames';

function windowOf(id: number): BrowserWindow {
  const window = BrowserWindow.fromId(id);
  if (!window) throw new Error(`No window ${id}`);
  return window;
}

/** What a person does to a window from outside its page, and what a page of another site does. */
export const windowControls = {
  listWindows: (): WindowState[] =>
    BrowserWindow.getAllWindows().map((window) => window.describe()),
  /** The browser's own id of the window's page. */
  pageOfWindow: async (id: number): Promise<string> => (await windowOf(id).webContents.target).id,
  closeWindow: (id: number): void => windowOf(id).close(),
  focusWindow: (id: number): void => windowOf(id).focus(),
  minimizeWindow: (id: number): void => windowOf(id).minimize(),
  restoreWindow: (id: number): void => windowOf(id).restore(),
  moveWindow: (id: number, bounds: Partial<Rectangle>): void => windowOf(id).setBounds(bounds),
  openDevTools: (id: number): void => windowOf(id).webContents.openDevTools(),
  crashPage: (id: number): void => windowOf(id).webContents.forcefullyCrashRenderer(),
  hangPage: (id: number): void => void windowOf(id).emit('unresponsive'),

  /** A request as a foreign frame inside the window would send it, if it could. */
  async requestFromFrame(id: number, frameUrl: string, name: string, ...args: unknown[]) {
    const outcome = await ipcMain.answer(foreignFrame(id, frameUrl), name, toWire(args));
    if (!outcome.ok) throw new Error(outcome.message);
    return fromWire(outcome.value);
  },
  /** The same for a message that gets no reply. */
  sendFromFrame(id: number, frameUrl: string, name: string, ...args: unknown[]): void {
    ipcMain.deliver(foreignFrame(id, frameUrl), name, toWire(args));
  },
};

function foreignFrame(windowId: number, url: string): Sender {
  const contents = windowOf(windowId).webContents;
  const frame = new WebFrameMain(contents.mainFrame);
  frame.url = url;
  return { contents, frame: () => frame };
}
