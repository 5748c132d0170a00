/**
 * Maps a refused or failed answer to a reason, and the reason to the view that stands in its
 * place. The keys of the table are the reasons themselves, so a new entry extends the type and the
 * check at run time together.
 */
const VIEWS = {
  network: { reason: 'network', icon: 'wifi-off', serverDesc: false, action: 'retry' },
  busy: { reason: 'busy', icon: 'hourglass', serverDesc: false, action: 'retry' },
  auth: { reason: 'auth', icon: 'log-in', serverDesc: false, action: 'relogin' },
  replaced: { reason: 'replaced', icon: 'monitor-x', serverDesc: false, action: 'relogin' },
  quota: { reason: 'quota', icon: 'calendar-clock', serverDesc: true, action: undefined },
  blocked: { reason: 'blocked', icon: 'shield-alert', serverDesc: false, action: 'manual' },
  server: { reason: 'server', icon: 'hourglass', serverDesc: false, action: 'retry' },
} as const;

export type AnswerFailureReason = keyof typeof VIEWS;

/** What stands in the place of a failed answer. With `serverDesc` the server's words describe it. */
export type AnswerFailureView = (typeof VIEWS)[AnswerFailureReason];

/** Why a request for an answer was refused. */
export function answerFailureReasonFor(status: number, errorCode?: unknown): AnswerFailureReason {
  // The code goes before the status, so blocked content stays "blocked" even with a 401.
  if (errorCode === 'CONTENT_BLOCKED') return 'blocked';
  if (status === 401) return errorCode === 'SESSION_REPLACED' ? 'replaced' : 'auth';
  if (status === 429) return 'quota';
  // A 500 ends up as "network" too; "server" never comes from here.
  return status === 503 ? 'busy' : 'network';
}

export function normalizeAnswerFailureReason(value: unknown): AnswerFailureReason {
  return isReason(value) ? value : 'network';
}

export function answerFailureView(value: unknown): AnswerFailureView {
  return VIEWS[normalizeAnswerFailureReason(value)];
}

function isReason(value: unknown): value is AnswerFailureReason {
  // `in` would also accept inherited names such as "toString", and the lookup would then return a
  // function instead of a view.
  return typeof value === 'string' && Object.hasOwn(VIEWS, value);
}
