import type { Session } from '../chromium/connection';
import { dialog } from '../system/dialog';
import { windowOf } from '../windows/controls';
import { lastCopy } from './copied-text';
import type { WindowInput } from './desk';

const askingForFiles = new WeakSet<Session>();

/** A browser without a screen has no box for a page's file field, so the shell's own asks. */
function askForFiles(session: Session): void {
  if (askingForFiles.has(session)) return;
  askingForFiles.add(session);
  session.tell('Page.setInterceptFileChooserDialog', { enabled: true });
  session.on('Page.fileChooserOpened', async ({ backendNodeId, mode }) => {
    if (!backendNodeId) return;
    const field = await session.send('DOM.describeNode', { backendNodeId }).catch(() => undefined);
    const accepts = field?.node.attributes?.filter((_, at, all) => all[at - 1] === 'accept') ?? [];
    const { filePaths: files } = await dialog.showOpenDialog({
      filters: accepts.map((types) => ({ name: '', extensions: types.split(',') })),
      properties: mode === 'selectMultiple' ? ['multiSelections'] : [],
    });
    if (files.length > 0) session.tell('DOM.setFileInputFiles', { files, backendNodeId });
  });
}

/** Eyes and hands for somebody who sits at another machine. */
export const viewerControls = {
  pictureOfWindow(id: number): Promise<Buffer> {
    const window = windowOf(id);
    const { width, height } = window.getBounds();
    // A picture that was begun before a change of size has put the old one back.
    window.webContents.resize(width, height);
    return window.webContents.screenshot();
  },

  lastCopy,

  async useWindow(id: number, input: WindowInput): Promise<void> {
    const window = windowOf(id);
    if (input.kind === 'mouse' && input.event.type === 'mousePressed') window.focus();
    const { session } = await window.webContents.target;
    askForFiles(session);
    if (input.kind === 'mouse') await session.send('Input.dispatchMouseEvent', input.event);
    else if (input.kind === 'key') await session.send('Input.dispatchKeyEvent', input.event);
    else await session.send('Input.insertText', { text: input.text });
  },
};
