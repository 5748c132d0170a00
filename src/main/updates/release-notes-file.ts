import { join } from 'node:path';
import { app } from 'electron';
import { errorMessageOr } from '#shared/text/error-message';
import {
  parseReleaseNotes,
  RELEASE_NOTES_FILE,
  type ReleaseNotesEntry,
} from '#shared/updates/release-notes';
import { readTextIfThere } from '../files/read-text-if-there';

let entries: ReadonlyMap<string, ReleaseNotesEntry> | undefined;

export function getReleaseNotes(version: string): ReleaseNotesEntry | null {
  entries ??= loadReleaseNotes();
  return entries.get(version) ?? null;
}

function loadReleaseNotes(): Map<string, ReleaseNotesEntry> {
  const resources = app.isPackaged ? process.resourcesPath : join(app.getAppPath(), 'resources');
  try {
    return parseReleaseNotes(readTextIfThere(join(resources, RELEASE_NOTES_FILE)) ?? '');
  } catch (error) {
    console.warn('[release-notes] parse failed:', errorMessageOr(error, 'unknown'));
    return new Map();
  }
}
