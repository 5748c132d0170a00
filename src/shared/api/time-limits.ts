/** For every call that names no limit of its own. */
export const REQUEST_TIMEOUT_MS = 60_000;

/** For a stream that may run as long as it has something to say. */
export const NO_TIME_LIMIT = Number.POSITIVE_INFINITY;

/** Work that a model does on the server takes its time: up to two minutes. */
export const AI_TIMEOUT_MS = 120_000;

/** A résumé is uploaded whole and read by a model before the answer comes. */
export const RESUME_UPLOAD_TIMEOUT_MS = 180_000;

/** A quarter of a megabit: what is left of a weak mobile line in a train. */
const SLOWEST_UPLOAD_BYTES_PER_S = 32 * 1024;

/** What a large upload gets on top of its call's limit. */
export const uploadTimeMs = (bytes: number): number =>
  Math.floor((bytes / SLOWEST_UPLOAD_BYTES_PER_S) * 1000);

/** Login tickets are asked for every two seconds: a slow answer is worth less than the next one. */
export const TICKET_TIMEOUT_MS = 10_000;

/** Somebody waits for the interviewer's next question; a lost answer is sent again by its key. */
export const PRACTICE_TURN_TIMEOUT_MS = 15_000;
