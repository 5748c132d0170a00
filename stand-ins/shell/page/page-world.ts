import { openMembrane } from './membrane';

/** Runs in the page's own world before any of its code, and takes what the bridge publishes. */
declare const STAND_IN_SHELL_SECRET: string;

openMembrane(STAND_IN_SHELL_SECRET, 'page');

/**
 * On a desktop the browser hides a page with its window, which the real shell doesn't do to ours. An
 * animation that waits for its first picture in that moment would never begin nor end, so a dialog
 * that was closing would lie over the page unseen, and take every click.
 */
document.addEventListener('visibilitychange', () => {
  for (const animation of document.getAnimations()) {
    const { pending, playState, timeline } = animation;
    if (pending && playState === 'running') animation.startTime = timeline?.currentTime ?? null;
  }
});
