import { app } from 'electron';
import { createJobsEntryState } from '#shared/jobs/entry-link';
import { answer } from '../bridge/answer';
import { getMainWindow } from '../bridge/open-windows';
import { tell } from '../bridge/tell';
import { showOrCreateMainWindow } from '../main-window/main-window';
import { systemClock } from '../time/system-clock';

const state = createJobsEntryState(() => systemClock.now());

/** Notes a link that came before there was a window to show; the main page asks for it. */
export function markJobsFromLink(): void {
  state.onLink();
}

/** Brings the main window forward and has its page go to the jobs. */
export function openJobsFromLink(): void {
  state.onLink();
  if (!app.isReady()) return;
  showOrCreateMainWindow();
  const window = getMainWindow();
  // A page that still loads asks by itself once it is there.
  if (window && !window.webContents.isLoadingMainFrame()) tell(window, 'jobs:link-arrived');
}

export function registerJobsEntryIpc(): void {
  answer('jobs:take-link', { refused: false, reply: () => state.takeOpen() });
  answer('jobs:take-match-entry', { refused: 'none', reply: () => state.takeMatchEntry() });
}
