/*
 * Answers pages that want to open or save a file, through dialogs on the main window. Schemas
 * describe the options that a page may send, and the dialog's answer decides the path. The page
 * gets back the content read or the path written, and undefined when there is no main window or
 * nothing was chosen.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { dialog } from 'electron';
import * as v from 'valibot';
import { ifValid } from '#shared/base/schemas';
import type { OpenedFile, OpenOptions, SaveOptions } from '#shared/bridge/files';
import { t } from '#shared/text/i18n';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { writeChosenFile } from '../files/write-chosen-file';
import { askWhereToSave, withFloatingBelowDialog } from '../windows/system-dialogs';

const MIB = 1024 * 1024;
const DEFAULT_MAX_SIZE_BYTES = 10 * MIB;

const FILTERS = ifValid(v.array(v.object({ name: v.string(), extensions: v.array(v.string()) })));
const OPEN_OPTIONS = v.object({
  filters: FILTERS,
  maxSizeBytes: ifValid(v.pipe(v.number(), v.gtValue(0))),
});
const SAVE_OPTIONS = v.object({
  defaultPath: ifValid(v.string()),
  filters: FILTERS,
  content: v.string(),
});

/** Files that the user himself picks, in the system's own dialogs on the main window. */
export function registerFileIPC(): void {
  answer('file:open', { read: [ifValid(OPEN_OPTIONS)], reply: openFile });
  answer('file:save', {
    read: [SAVE_OPTIONS],
    unreadable: new TypeError('nothing to save'),
    reply: saveFile,
  });
}

async function openFile(
  options: OpenOptions = {},
): Promise<OpenedFile | { error: string } | undefined> {
  const window = getMainWindow();
  if (!window) return undefined;
  const { filePaths } = await withFloatingBelowDialog(() =>
    dialog.showOpenDialog(window, {
      properties: ['openFile'],
      filters: options.filters ?? [{ name: t('system.file.resume'), extensions: ['pdf', 'docx'] }],
    }),
  );
  // A cancelled dialog gives an empty list, which leaves the path undefined.
  const [filePath] = filePaths;
  if (!filePath) return undefined;

  const limit = options.maxSizeBytes ?? DEFAULT_MAX_SIZE_BYTES;
  // The size is asked first, so that a file over the limit is refused without being loaded into
  // memory. Exactly the limit still passes, by default 10485760 bytes.
  if ((await stat(filePath)).size > limit) {
    // The limit is told in whole MiB: 1572864 bytes are 1.5 MiB and read as 2.
    return { error: t('system.file.tooLarge', { n: Math.round(limit / MIB) }) };
  }
  const content = await readFile(filePath);
  // The size counts the bytes read, not the base64 text, in which 3 bytes take 4 characters.
  return {
    fileName: basename(filePath),
    filePath,
    fileSize: content.length,
    fileBase64: content.toString('base64'),
  };
}

async function saveFile(options: SaveOptions): Promise<{ filePath: string } | undefined> {
  const { defaultPath, content } = options;
  const window = getMainWindow();
  if (!window) return undefined;
  // Without a default path the key is left out altogether, not passed on as undefined.
  const filePath = await askWhereToSave(window, {
    ...(defaultPath !== undefined && { defaultPath }),
    filters: options.filters ?? [{ name: 'JSON', extensions: ['json'] }],
  });
  if (!filePath) return undefined;
  await writeChosenFile(filePath, content);
  return { filePath };
}
