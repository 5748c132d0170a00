import { type PageStorage, removeStored } from '#shared/base/page-storage';

const PENDING_TAILOR_KEY = 'qv.jobs.pending-tailor';

/** A résumé that one person meant to have tailored must not wait in the window for the next. */
export function clearPendingTailor(windowStorage: PageStorage): void {
  removeStored(windowStorage, PENDING_TAILOR_KEY);
}
