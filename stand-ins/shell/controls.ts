import { startedBrowser } from './browser';
import { windowControls } from './windows/controls';

/** All that a test can read and move from outside, in the place of a person and the system. */
export const controls = {
  /** Where a test can connect to the pages; fails while no window was opened yet. */
  debuggingAddress: () => startedBrowser()?.debuggingAddress(),
  ...windowControls,
};

export type Controls = typeof controls;
