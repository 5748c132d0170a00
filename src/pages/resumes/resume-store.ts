import { create } from 'zustand';
import type { Resume } from '#shared/resumes/resume';
import { api } from '../frame/api/api';
import { onAccountChanged } from '../frame/session/auth-store';

interface ResumeList {
  /** In the server's order. */
  resumes: Resume[];
  loading: boolean;
  loadFailed: boolean;
}

/** Each action changes the list once its request has succeeded, and fails with that request. */
interface ResumeStore extends ResumeList {
  fetchResumes(): Promise<void>;
  uploadResume(fileName: string, fileBase64: string): Promise<Resume>;
  deleteResume(id: string): Promise<void>;
  reparseResume(id: string): Promise<void>;
}

const EMPTY: ResumeList = { resumes: [], loading: false, loadFailed: false };

/** The signed-in user's résumés, for every page of the window. */
export const useResumeStore = create<ResumeStore>()((set) => {
  let account: object | undefined;

  /** Gives a way to change the list that does nothing once the list is somebody else's. */
  function forThisAccount(): (change: (list: ResumeList) => Partial<ResumeList>) => void {
    if (!account) {
      account = {};
      const end = onAccountChanged(() => {
        end();
        account = undefined;
        set(EMPTY);
      });
    }
    const asking = account;
    return (change) => {
      if (account === asking) set(change);
    };
  }

  return {
    ...EMPTY,

    async fetchResumes() {
      const change = forThisAccount();
      set({ loading: true });
      try {
        const resumes = await api.getResumes();
        change(() => ({ resumes, loading: false, loadFailed: false }));
      } catch (error) {
        change(() => ({ loading: false, loadFailed: true }));
        throw error;
      }
    },

    async uploadResume(fileName, fileBase64) {
      const change = forThisAccount();
      const added = await api.uploadResume(fileName, fileBase64);
      // A poll may have brought it already.
      change(({ resumes }) => ({ resumes: [added, ...without(resumes, added.id)] }));
      return added;
    },

    async deleteResume(id) {
      const change = forThisAccount();
      await api.deleteResume(id);
      change(({ resumes }) => ({ resumes: without(resumes, id) }));
    },

    async reparseResume(id) {
      const change = forThisAccount();
      await api.reparseResume(id);
      change(({ resumes }) => ({
        resumes: resumes.map((one) => (one.id === id ? { ...one, parseStatus: 'PARSING' } : one)),
      }));
    },
  };
});

function without(resumes: Resume[], id: string): Resume[] {
  return resumes.filter((resume) => resume.id !== id);
}
