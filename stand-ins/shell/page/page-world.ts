import { openMembrane } from './membrane';

/** Runs in the page's own world before any of its code, and takes what the bridge publishes. */
declare const STAND_IN_SHELL_SECRET: string;

openMembrane(STAND_IN_SHELL_SECRET, 'page');
