import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import type { Session } from '../chromium/connection';
import { dialog } from '../system/dialog';
import { windowOf } from '../windows/controls';
import type { WindowInput } from './desk';
import watchCopies from './watch-copies?script';

const COPIED_BINDING = 'standInShellCopied';

/** Of all that may be done with what is dropped. */
const COPY = 1;

const prepared = new WeakSet<Session>();
let copied = '';
let folder: string | undefined;

function prepare(session: Session): void {
  if (prepared.has(session)) return;
  prepared.add(session);
  session.tell('Runtime.addBinding', { name: COPIED_BINDING });
  session.tell('Page.addScriptToEvaluateOnNewDocument', {
    source: watchCopies,
    runImmediately: true,
  });
  session.on('Runtime.bindingCalled', ({ name, payload }) => {
    if (name === COPIED_BINDING) copied = payload;
  });
  // A browser without a screen has no box for a page's file field, so the shell's own asks.
  session.tell('Page.setInterceptFileChooserDialog', { enabled: true });
  session.on('Page.fileChooserOpened', async ({ backendNodeId }) => {
    const { filePaths: files } = await dialog.showOpenDialog({});
    if (backendNodeId && files.length > 0) {
      session.tell('DOM.setFileInputFiles', { files, backendNodeId });
    }
  });
}

/** The application itself takes it away: whatever has started it may have been ended before. */
function openFolder(): string {
  const opened = mkdtempSync(join(tmpdir(), 'quorvel-files-'));
  process.once('exit', () => rmSync(opened, { recursive: true, force: true, maxRetries: 5 }));
  return opened;
}

/** Eyes and hands for somebody who sits at another machine. */
export const viewerControls = {
  pictureOfWindow: (id: number): Promise<Buffer> => windowOf(id).webContents.screenshot(),
  nextLook: (id: number, seen: string) => windowOf(id).webContents.nextLook(seen),

  /**
   * For a file that goes between the person's machine and this one. It keeps its name, of which the
   * disk takes 255 bytes: three for a Chinese character.
   */
  placeForFile(name: string): string {
    folder ??= openFolder();
    return join(mkdtempSync(join(folder, 'file-')), basename(name).slice(-80));
  },

  /** Each text once. */
  takeCopied(): string {
    const text = copied;
    copied = '';
    return text;
  },

  async useWindow(id: number, input: WindowInput): Promise<void> {
    const window = windowOf(id);
    if (input.kind === 'mouse' && input.event.type === 'mousePressed') window.focus();
    const { session } = await window.webContents.target;
    prepare(session);
    if (input.kind === 'mouse') await session.send('Input.dispatchMouseEvent', input.event);
    else if (input.kind === 'key') await session.send('Input.dispatchKeyEvent', input.event);
    else await session.send('Input.insertText', { text: input.text });
  },

  /** What is dropped comes as the paths of files on this machine. */
  async dropOnWindow(id: number, x: number, y: number, files: string[]): Promise<void> {
    const { session } = await windowOf(id).webContents.target;
    const data = { items: [], files, dragOperationsMask: COPY };
    for (const type of ['dragEnter', 'drop'] as const) {
      await session.send('Input.dispatchDragEvent', { type, x, y, data });
    }
  },
};
