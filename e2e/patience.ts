/** Longer than anything that a test waits for takes, even on a small machine that runs many at once. */
export const PATIENCE_MS = 60_000;
