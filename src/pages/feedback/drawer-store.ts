import { create } from 'zustand';
import { readStored, removeStored, tryToStore } from '#shared/base/page-storage';
import { moduleForPath, pathFromHash } from '#shared/feedback/paths';
import {
  parseDismissStreak,
  RATING_DISMISS_STORAGE_KEY,
  RATING_MUTE_THRESHOLD,
} from '#shared/feedback/rating';
import type { FeedbackImpact, FeedbackModule, FeedbackType } from '#shared/feedback/vocabulary';

/** What one opening of the drawer asks for. */
export interface FeedbackPreset {
  /** Where it was opened. */
  source?: string;
  type: FeedbackType | null;
  module: FeedbackModule;
  impact?: FeedbackImpact;
  attachErrorLogs: boolean;
  pathname: string;
  tab: 'write' | 'mine' | 'showcase' | 'contact';
  content?: string;
  section?: 'chat' | 'groups';
}

interface FeedbackDrawerStore {
  open: boolean;
  /** Counts the openings: each begins with a fresh drawer. */
  openSeq: number;
  preset: FeedbackPreset | null;
  /** Counts what was sent: each time the form begins anew, wherever it stands by then. */
  sentSeq: number;
  /** How often in a row the rating card was dismissed, by whichever user. */
  ratingStreak: number;
  openDrawer(preset?: Partial<FeedbackPreset>): void;
  closeDrawer(): void;
  noteSent(): void;
  setRatingStreak(streak: number): void;
}

export const currentRoutePath = (): string => pathFromHash(location.hash);

export const useFeedbackDrawerStore = create<FeedbackDrawerStore>()((set) => ({
  open: false,
  openSeq: 0,
  preset: null,
  sentSeq: 0,
  ratingStreak: parseDismissStreak(readStored(localStorage, RATING_DISMISS_STORAGE_KEY)),

  closeDrawer: () => set({ open: false }),
  noteSent: () => set(({ sentSeq }) => ({ sentSeq: sentSeq + 1 })),

  openDrawer(wanted = {}) {
    const { pathname = currentRoutePath() } = wanted;
    const usual = { type: null, attachErrorLogs: false, tab: 'write' } as const;
    const preset = { ...usual, module: moduleForPath(pathname), ...wanted, pathname };
    set(({ openSeq }) => ({ open: true, openSeq: openSeq + 1, preset }));
  },

  setRatingStreak(streak) {
    const ratingStreak = Math.min(streak, RATING_MUTE_THRESHOLD);
    if (streak > 0) tryToStore(localStorage, RATING_DISMISS_STORAGE_KEY, String(ratingStreak));
    else removeStored(localStorage, RATING_DISMISS_STORAGE_KEY);
    set({ ratingStreak });
  },
}));
