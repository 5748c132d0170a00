import { create } from 'zustand';
import { sendOnce } from '#shared/api/repeat';
import { anyResumeParsing, type Resume } from '#shared/resumes/resume';
import { api } from '../frame/api/api';
import { onServerBack } from '../frame/root/server-reach';
import { dropTextsOf } from '../frame/saved-text';
import { onAccountChanged } from '../frame/session/auth-store';
import { pageClock } from '../frame/time/page-clock';

interface ResumeList {
  /** In the server's order. */
  resumes: Resume[];
  /** The server has said which there are. Until then an empty list isn't "none". */
  isKnown: boolean;
  loading: boolean;
  loadFailed: boolean;
}

/**
 * Each action changes the list once its request has succeeded, and fails with that request. After a
 * lost reply the list tells whether it has.
 */
interface ResumeStore extends ResumeList {
  fetchResumes(): Promise<void>;
  uploadResume(fileName: string, fileBase64: string): Promise<Resume>;
  deleteResume(id: string): Promise<void>;
  reparseResume(id: string): Promise<void>;
}

const EMPTY: ResumeList = { resumes: [], isKnown: false, loading: false, loadFailed: false };

/** The order of what has happened to one user's list. */
interface Account {
  steps: number;
  /** When the read began whose reply is shown. */
  shownRead: number;
  lastChange: number;
  newestRead: number;
}

/** The signed-in user's résumés, for every page of the window. */
export const useResumeStore = create<ResumeStore>()((set, get) => {
  let current: Account | undefined;

  function accountNow(): Account {
    if (current) return current;
    const endReturns = onServerBack(() => {
      // A first read that began while the server was silent may hang for long yet.
      if (get().loadFailed || !get().isKnown) read().catch(() => {});
    });
    const end = onAccountChanged(() => {
      end();
      endReturns();
      current = undefined;
      set(EMPTY);
    });
    current = { steps: 0, shownRead: 0, lastChange: 0, newestRead: 0 };
    return current;
  }

  /** Does nothing once the list is somebody else's. */
  function change(account: Account, changed: (resumes: Resume[]) => Resume[]): void {
    if (account !== current) return;
    account.lastChange = ++account.steps;
    set(({ resumes }) => ({ resumes: changed(resumes) }));
  }

  /** What came of a write, which `find` looks for in the list where no reply tells. */
  function settled<Result>(
    write: () => Promise<Result>,
    find: (resumes: Resume[]) => Result | undefined,
  ): Promise<Result> {
    return sendOnce(pageClock, write, async () => {
      await get().fetchResumes();
      return find(get().resumes);
    });
  }

  /** By itself it leaves on the pages what they say of an earlier failure, until it is known better. */
  async function read(): Promise<void> {
    const account = accountNow();
    const step = ++account.steps;
    account.newestRead = step;
    try {
      const resumes = await api.getResumes();
      if (account !== current || step < account.shownRead) return;
      // It may have been written down before the change.
      if (step < account.lastChange) return await read();
      account.shownRead = step;
      set({ resumes, isKnown: true, loadFailed: false });
    } catch (error) {
      if (account === current && step > account.shownRead) set({ loadFailed: true });
      throw error;
    } finally {
      if (account === current && account.newestRead === step) set({ loading: false });
    }
  }

  return {
    ...EMPTY,

    fetchResumes() {
      const reply = read();
      set({ loading: true });
      return reply;
    },

    async uploadResume(fileName, fileBase64) {
      const account = accountNow();
      const { isKnown, resumes: before } = get();
      const isNew = (one: Resume): boolean =>
        isKnown && one.fileName === fileName && !before.some(({ id }) => id === one.id);
      const added = await settled(
        () => api.uploadResume(fileName, fileBase64),
        (now) => now.find(isNew),
      );
      // A poll may have brought it already.
      change(account, (resumes) => [added, ...without(resumes, added.id)]);
      return added;
    },

    async deleteResume(id) {
      const account = accountNow();
      await api.deleteResume(id);
      dropTextsOf(`resume ${id}`);
      change(account, (resumes) => without(resumes, id));
    },

    async reparseResume(id) {
      const account = accountNow();
      const isReading = (one: Resume): boolean => one.id === id && anyResumeParsing([one]);
      await settled(
        () => api.reparseResume(id),
        (now) => now.some(isReading) || undefined,
      );
      change(account, (resumes) =>
        resumes.map((one) => (one.id === id ? { ...one, parseStatus: 'PARSING' } : one)),
      );
    },
  };
});

function without(resumes: Resume[], id: string): Resume[] {
  return resumes.filter((resume) => resume.id !== id);
}
