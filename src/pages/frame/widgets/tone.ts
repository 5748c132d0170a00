/**
 * Each colour means one thing: `info` (blue) is chosen or running, `warning` (gold) waits for the
 * user, `success` is done or good, `error` is lost or failed. An element takes one by `data-tone`.
 */
export type Tone = 'neutral' | 'info' | 'warning' | 'success' | 'error';
