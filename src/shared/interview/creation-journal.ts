import { isRecord } from '#shared/base/is-record';
import { type PageStorage, tryToStore } from '#shared/base/page-storage';
import { isRandomUuid } from '#shared/base/uuid';

/** More than anybody loses in the weeks before one of them can be closed. */
const PARKED_CREATION_LIMIT = 20;

/** A damaged record that is longer than this was never one of ours. */
const MAX_REPAIRABLE_CHARACTERS = 256;

const INVALID = 'INTERVIEW_CREATION_INVALID';

/** A creation whose outcome matters still: it may have left an interview on the server. */
export interface PendingCreation {
  requestKey: string;
  /** Null until the server has said which interview it made. */
  interviewId: string | null;
}

/** The readable half of a damaged record. */
export interface RepairCandidate {
  readonly requestKey: string;
  readonly text: string;
}

/**
 * Keeps the creation under way, written down before its request leaves, and the keys of those
 * earlier ones that could not be closed. One for each user on each server.
 */
export interface InterviewCreationJournal {
  read(): PendingCreation | null;
  begin(requestKey: string): void;
  bind(requestKey: string, interviewId: string): void;
  clear(requestKey: string): void;
  repairCandidate(): RepairCandidate;
  restore(candidate: RepairCandidate, interviewId: string | null): void;
  /** Oldest first. */
  parked(): string[];
  /** Puts a key aside and makes room for the next creation; without a key only the latter. */
  park(requestKey: string | null): void;
  unpark(requestKey: string): void;
}

export function interviewCreationJournal(
  storage: PageStorage,
  base: string,
  owner: string,
): InterviewCreationJournal {
  const scope = `${encodeURIComponent(base)}:${encodeURIComponent(owner)}`;
  const pendingKey = `interview-create:v1:${scope}`;
  const parkedKey = `interview-create-parked:v1:${scope}`;

  /** Storage that loses a write would let one launch create two interviews: every write is read back. */
  function write(key: string, value: unknown): void {
    demand(tryToStore(storage, key, JSON.stringify(value)));
  }

  function remove(key: string): void {
    storage.removeItem(key);
    demand(storage.getItem(key) === null);
  }

  function writePending(requestKey: string, interviewId: string | null): void {
    write(pendingKey, { requestKey, interviewId } satisfies PendingCreation);
  }

  function writeParked(keys: string[]): void {
    if (keys.length > 0) write(parkedKey, keys);
    else remove(parkedKey);
  }

  function read(): PendingCreation | null {
    const text = storage.getItem(pendingKey);
    if (text === null) return null;
    const { requestKey, interviewId } = creationRecord(JSON.parse(text));
    demand(isRandomUuid(requestKey) && (interviewId === null || isRandomUuid(interviewId)));
    return { requestKey, interviewId };
  }

  function parked(): string[] {
    try {
      const keys: unknown = JSON.parse(storage.getItem(parkedKey) ?? '[]');
      return Array.isArray(keys) ? keys.filter(isRandomUuid) : [];
    } catch {
      return [];
    }
  }

  return {
    read,
    parked,
    begin(requestKey) {
      if (!isRandomUuid(requestKey) || read()) throw new Error('INTERVIEW_CREATE_PENDING');
      writePending(requestKey, null);
    },
    bind(requestKey, interviewId) {
      const pending = read();
      demand(pending?.requestKey === requestKey && isRandomUuid(interviewId));
      demand(pending.interviewId === null || pending.interviewId === interviewId);
      writePending(requestKey, interviewId);
    },
    clear(requestKey) {
      const pending = read();
      if (!pending) return;
      demand(pending.requestKey === requestKey);
      remove(pendingKey);
    },
    repairCandidate() {
      const text = storage.getItem(pendingKey);
      demand(text !== null && text.length <= MAX_REPAIRABLE_CHARACTERS);
      const { requestKey } = creationRecord(parse(text));
      demand(isRandomUuid(requestKey));
      return { requestKey, text };
    },
    restore({ requestKey, text }, interviewId) {
      demand(isRandomUuid(requestKey) && (interviewId === null || isRandomUuid(interviewId)));
      demand(storage.getItem(pendingKey) === text);
      writePending(requestKey, interviewId);
    },
    park(requestKey) {
      if (requestKey !== null) {
        demand(isRandomUuid(requestKey));
        const others = parked().filter((key) => key !== requestKey);
        writeParked([...others, requestKey].slice(-PARKED_CREATION_LIMIT));
      }
      remove(pendingKey);
    },
    unpark(requestKey) {
      writeParked(parked().filter((key) => key !== requestKey));
    },
  };
}

/** Exactly the two members: more of them, or fewer, come from somebody else. */
function creationRecord(value: unknown): Record<string, unknown> {
  demand(isRecord(value) && Object.keys(value).sort().join() === 'interviewId,requestKey');
  return value;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(INVALID);
  }
}

function demand(isSound: boolean): asserts isSound {
  if (!isSound) throw new Error(INVALID);
}
