/*
 * Answers a page's requests to open or save a file through the system's dialogs. What the page
 * sends is taken as unknown: each option is checked on its own, and an unusable one mostly gives
 * way to a default. Without a main window, or when the user cancels, the answer is undefined; a
 * file that is too large comes back as an error text, and other failures reject.
 */
import { readFile, stat } from 'node:fs/promises';
import { basename } from 'node:path';
import { dialog } from 'electron';
import type { FileFilter, OpenedFile } from '#shared/bridge/files';
import { isRecord } from '#shared/is-record';
import { t } from '#shared/text/i18n';
import { answer } from '../bridge/answer';
import { writeFileAtomically } from '../files/write-file-atomically';
import { getMainWindow } from './open-windows';

const MIB = 1024 * 1024;
const DEFAULT_MAX_SIZE_BYTES = 10 * MIB;

/** Files that the user himself picks, in the system's own dialogs on the main window. */
export function registerFileIPC(): void {
  answer('file:open', (_event, options) => openFile(isRecord(options) ? options : {}));
  answer('file:save', (_event, options) => saveFile(isRecord(options) ? options : {}));
}

type Options = Readonly<Record<string, unknown>>;

async function openFile(options: Options): Promise<OpenedFile | { error: string } | undefined> {
  const window = getMainWindow();
  if (!window) return undefined;
  const { filePaths } = await dialog.showOpenDialog(window, {
    properties: ['openFile'],
    filters: readFilters(options.filters) ?? [
      { name: t('system.file.resume'), extensions: ['pdf', 'docx'] },
    ],
  });
  // A cancelled dialog gives an empty list, so there is no first path.
  const [filePath] = filePaths;
  if (!filePath) return undefined;

  const { maxSizeBytes } = options;
  // Zero, a negative number, NaN or a non-number falls back to 10 MiB.
  const limit =
    typeof maxSizeBytes === 'number' && maxSizeBytes > 0 ? maxSizeBytes : DEFAULT_MAX_SIZE_BYTES;
  // The size is asked of the file system first, so that a huge file is never read into memory just
  // to be refused.
  if ((await stat(filePath)).size > limit) {
    return { error: t('system.file.tooLarge', { n: Math.round(limit / MIB) }) };
  }
  const content = await readFile(filePath);
  return {
    fileName: basename(filePath),
    filePath,
    fileSize: content.length,
    fileBase64: content.toString('base64'),
  };
}

async function saveFile(options: Options): Promise<{ filePath: string } | undefined> {
  const { defaultPath, content } = options;
  // Checked before the dialog opens, so the user isn't asked for a place when there is nothing to
  // write. An empty string still counts as content.
  if (typeof content !== 'string') throw new TypeError('nothing to save');
  const window = getMainWindow();
  if (!window) return undefined;
  const { filePath } = await dialog.showSaveDialog(window, {
    ...(typeof defaultPath === 'string' && { defaultPath }),
    filters: readFilters(options.filters) ?? [{ name: 'JSON', extensions: ['json'] }],
  });
  if (!filePath) return undefined;
  await writeFileAtomically(filePath, content);
  return { filePath };
}

/**
 * One bad entry discards the whole list, and the caller's own filters apply. An empty list passes
 * as it is.
 */
function readFilters(value: unknown): FileFilter[] | undefined {
  return Array.isArray(value) && value.every(isFilter) ? value : undefined;
}

function isFilter(value: unknown): value is FileFilter {
  if (!isRecord(value) || typeof value.name !== 'string') return false;
  const { extensions } = value;
  return Array.isArray(extensions) && extensions.every((item) => typeof item === 'string');
}
