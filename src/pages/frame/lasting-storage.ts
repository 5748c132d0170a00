import type { PageStorage } from '#shared/base/page-storage';
import { core } from './bridge';

/**
 * Page storage for what has to outlive a crash: the session, and whatever keeps something from being
 * done twice. Left to itself, the shell brings page storage to the disk about once a minute.
 */
export const lastingStorage: PageStorage = {
  get length() {
    return localStorage.length;
  },
  key: (index) => localStorage.key(index),
  getItem: (key) => localStorage.getItem(key),
  setItem(key, value) {
    localStorage.setItem(key, value);
    core().send('app:write-storage');
  },
  removeItem(key) {
    localStorage.removeItem(key);
    core().send('app:write-storage');
  },
};
