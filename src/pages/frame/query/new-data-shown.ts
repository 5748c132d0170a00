import { notifyManager } from '@tanstack/react-query';

/** Queries tell their pages from a timer: until then the old data is still in sight. */
export function newDataShown(): Promise<void> {
  return new Promise((resolve) => notifyManager.schedule(resolve));
}
