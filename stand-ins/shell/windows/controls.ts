import type { Rectangle } from 'electron';
import { ipcMain } from '../ipc-main';
import { fromWire, toWire } from '../wire';
import { BrowserWindow, type WindowState } from './browser-window';
import { WebFrameMain } from './frames';

export function windowOf(id: number): BrowserWindow {
  const window = BrowserWindow.fromId(id);
  if (!window) throw new Error(`No window ${id}`);
  return window;
}

/** What a person does to a window from outside its page, and what a page of another site does. */
export const windowControls = {
  listWindows: (): WindowState[] =>
    BrowserWindow.getAllWindows().map((window) => window.describe()),
  /** The browser's own id of the window's page; nothing once the window has closed. */
  pageOfWindow: async (id: number): Promise<string | undefined> =>
    (await BrowserWindow.fromId(id)?.webContents.target)?.id,
  goToOtherProgram: (): void => BrowserWindow.leaveForOthers(),
  closeWindow: (id: number): void => windowOf(id).close(),
  minimizeWindow: (id: number): void => windowOf(id).minimize(),
  moveWindow: (id: number, bounds: Partial<Rectangle>): void => windowOf(id).dragTo(bounds),
  crashPage: (id: number): void => windowOf(id).webContents.forcefullyCrashRenderer(),
  hangPage: (id: number): void => void windowOf(id).emit('unresponsive'),
  /** Events as the core would send them, in order. */
  tellPage(id: number, events: readonly (readonly [name: string, ...args: unknown[]])[]): void {
    for (const [name, ...args] of events) windowOf(id).webContents.send(name, ...args);
  },

  /** A request as a foreign frame inside the window would send it, if it could. */
  async requestFromFrame(id: number, frameUrl: string, name: string, ...args: unknown[]) {
    const contents = windowOf(id).webContents;
    const frame = new WebFrameMain(contents.mainFrame);
    frame.url = frameUrl;
    const outcome = await ipcMain.answer({ contents, frame: () => frame }, name, toWire(args));
    if (!outcome.ok) throw new Error(outcome.message);
    return fromWire(outcome.value);
  },
};
