import { createHash } from 'node:crypto';
import {
  closeSync,
  existsSync,
  fsyncSync,
  lstatSync,
  mkdirSync,
  openSync,
  readdirSync,
  rmdirSync,
  rmSync,
  writeSync,
} from 'node:fs';
import { join } from 'node:path';
import { isCanonicalUuid } from '#shared/base/uuid';
import {
  isPendingList,
  knowledgeApiBase,
  MAX_PENDING_OPERATIONS,
  type OperationJournal,
} from '#shared/knowledge/answers/journal';
import type { KnowledgeRecoveryKind } from '#shared/knowledge/answers/recovery';
import { demand } from '#shared/knowledge/checks';
import { removeFileQuietly } from '../files/remove-file-quietly';

const SUFFIX = '.pending';

/** What a family adds to the name of its folder. Answers came first, and add nothing. */
const PURPOSES: Record<KnowledgeRecoveryKind, string[]> = {
  answer: [],
  expansion: ['EXPANSION'],
  screenshot: ['SCREENSHOT'],
  screenshotRetry: ['SCREENSHOT_RETRY'],
};

interface JournalScope {
  apiBase: string;
  ownerId: string;
  interviewId: string;
  kind: KnowledgeRecoveryKind;
}

/**
 * A marker file for each pending operation. Creating it is what records the id, so two journals of
 * one scope, the live interview's and the history's, can't overwrite each other.
 */
export function fileKnowledgeJournal(root: string, scope: JournalScope): OperationJournal {
  const { apiBase, ownerId, interviewId, kind } = scope;
  demand(isCanonicalUuid(ownerId) && isCanonicalUuid(interviewId), 'KNOWLEDGE_SCOPE_INVALID');
  const name = JSON.stringify([knowledgeApiBase(apiBase), ownerId, interviewId, ...PURPOSES[kind]]);
  const folder = join(root, createHash('sha256').update(name).digest('hex'));
  const found = lstatSync(folder, { throwIfNoEntry: false });
  demand(!found || found.isDirectory(), 'KNOWLEDGE_JOURNAL_INVALID');

  function fileOf(id: string): string {
    demand(isCanonicalUuid(id), 'KNOWLEDGE_OPERATION_INVALID');
    return join(folder, id + SUFFIX);
  }

  /** A full disk and a crash can leave a marker empty. It was never finished, and says nothing. */
  const isWritten = (file: string) => lstatSync(join(folder, file)).size > 0;

  function load(): string[] {
    const names = existsSync(folder) ? readdirSync(folder).filter(isWritten).sort() : [];
    const ids = names.map((file) => file.endsWith(SUFFIX) && file.slice(0, -SUFFIX.length));
    demand(isPendingList(ids), 'KNOWLEDGE_JOURNAL_INVALID');
    return ids;
  }

  return {
    load,
    add(id) {
      const path = fileOf(id);
      demand(load().length < MAX_PENDING_OPERATIONS, 'KNOWLEDGE_RECOVERY_REQUIRED');
      mkdirSync(folder, { recursive: true, mode: 0o700 });
      const file = openSync(path, 'wx', 0o600);
      try {
        writeSync(file, '1');
        fsyncSync(file);
      } catch (error) {
        removeFileQuietly(path);
        throw error;
      } finally {
        closeSync(file);
      }
    },
    remove(id) {
      rmSync(fileOf(id), { force: true });
      removeFolderIfEmpty(folder);
    },
  };
}

/** Each interview has a folder of its own, and would leave it behind. */
function removeFolderIfEmpty(folder: string): void {
  try {
    rmdirSync(folder);
  } catch {
    // Other operations are pending, or there never was one.
  }
}
