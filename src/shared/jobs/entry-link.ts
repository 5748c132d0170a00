/** How long after a link an analysis still counts as coming from it. */
const JOBS_PREP_TTL_MS = 30 * 60 * 1000;

export type MatchEntry = 'prep' | 'none';

/** What a jobs link leaves behind: one visit to the jobs page, and one analysis that counts for it. */
interface JobsEntryState {
  onLink(): void;
  takeOpen(): boolean;
  takeMatchEntry(): MatchEntry;
}

export function createJobsEntryState(now: () => number): JobsEntryState {
  let expiresAtMs = 0;
  let openPending = false;
  return {
    onLink() {
      // A second link doesn't make the first one's time longer.
      if (now() >= expiresAtMs) expiresAtMs = now() + JOBS_PREP_TTL_MS;
      openPending = true;
    },
    takeOpen() {
      const pending = openPending;
      openPending = false;
      return pending;
    },
    takeMatchEntry() {
      const entry = now() < expiresAtMs ? 'prep' : 'none';
      expiresAtMs = 0;
      return entry;
    },
  };
}
