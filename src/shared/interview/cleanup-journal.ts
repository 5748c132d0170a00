import { keysWithPrefix, type PageStorage, tryToStore } from '#shared/base/page-storage';
import { isVersionedUuid } from '#shared/base/uuid';

const CLEANUP_REQUIRED = 'INTERVIEW_CLEANUP_REQUIRED';

/**
 * The interviews of one user on one server whose end was asked for and never confirmed. Each has an
 * entry of its own in page storage, where the next launch finds it.
 */
interface InterviewCleanupJournal {
  read(): string[];
  add(interviewId: string): void;
  remove(interviewId: string): void;
}

export function interviewCleanupJournal(
  storage: PageStorage,
  base: string,
  owner: string,
): InterviewCleanupJournal {
  demand(base !== '' && owner !== '');
  const prefix = `interview-cleanup:v1:${encodeURIComponent(base)}:${encodeURIComponent(owner)}:`;

  function idOf(interviewId: string): string {
    demand(isVersionedUuid(interviewId));
    return interviewId.toLowerCase();
  }

  return {
    read() {
      return keysWithPrefix(storage, prefix).map((key) => {
        const id = key.slice(prefix.length);
        demand(isVersionedUuid(id) && storage.getItem(key) === id);
        return id;
      });
    },
    add(interviewId) {
      const id = idOf(interviewId);
      demand(tryToStore(storage, prefix + id, id));
    },
    remove(interviewId) {
      const key = prefix + idOf(interviewId);
      storage.removeItem(key);
      demand(storage.getItem(key) === null);
    },
  };
}

/** Sends every end again that is still open, one at a time. The first failure leaves the rest. */
export async function recoverInterviewCleanup(
  journal: InterviewCleanupJournal,
  isCurrent: () => boolean,
  end: (interviewId: string) => Promise<unknown>,
): Promise<void> {
  try {
    for (const interviewId of journal.read()) {
      demand(isCurrent());
      await end(interviewId);
      journal.remove(interviewId);
    }
    demand(journal.read().length === 0);
  } catch (cause) {
    throw new Error(CLEANUP_REQUIRED, { cause });
  }
}

function demand(isSound: boolean): void {
  if (!isSound) throw new Error(CLEANUP_REQUIRED);
}
