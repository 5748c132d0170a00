/*
 * Turns a failed launch into a card: what kind of trouble it is, which one or two actions help,
 * and which words describe it. `startFailureCard` sorts the failure by its message, error code and
 * status, and the first rule that matches wins, so the order of the rules is part of the
 * behaviour. The resulting model holds text keys rather than text; `failureCardCopy` and
 * `failureActionLabel` translate it when it is shown. `conflictStartedText` adds when the session
 * elsewhere began.
 */
import { type ConflictInfo, conflictCopyKey, conflictStartedAt } from '#shared/interview/conflict';
import type { InterviewStartFailure } from '#shared/interview/start-failure';
import { type TextKey, t } from '#shared/text/i18n';

/** Nobody knows whether the server made an interview: people look before they start another. */
export const UNCONFIRMED_MESSAGE = '面试创建未确认，请先检查面试记录后再重试';

/** The refusals that come with the session which runs elsewhere. */
export const CONFLICT_CODES: readonly unknown[] = [
  'INTERVIEW_ACTIVE_ELSEWHERE',
  'INTERVIEW_ALREADY_ACTIVE',
  'TAKEOVER_TARGET_CHANGED',
];

/** What the next launch clears away by itself. */
const AUTO_RECOVERABLE: readonly unknown[] = [
  'INTERVIEW_END_RECORD_INVALID',
  'INTERVIEW_END_PENDING',
  'INTERVIEW_CREATE_PENDING',
  'INTERVIEW_CLEANUP_REQUIRED',
];

const THROTTLE_COOLDOWN_SECONDS = 60;

/**
 * Also defines `StartFailureAction`: an action added here becomes valid in the cards, and its
 * label is checked to be a known text key.
 */
const ACTION_LABELS = {
  'start-here': 'interview.startFailure.action.startHere',
  retry: 'interview.startFailure.action.retry',
  relogin: 'interview.startFailure.action.relogin',
  'start-without-knowledge': 'interview.startFailure.action.startWithoutKnowledge',
  'open-knowledge': 'interview.startFailure.action.openKnowledge',
  'change-output': 'interview.startFailure.action.changeOutput',
  contact: 'interview.startFailure.action.contact',
} as const satisfies Record<string, TextKey>;

/**
 * Needs an entry for each holder that `conflictCopyKey` can name apart from `unknown`, or the
 * lookup in `failureCardCopy` doesn't compile.
 */
const CONFLICT_DESCRIPTIONS = {
  webLive: 'interview.startFailure.conflict.webDesc',
  webPractice: 'interview.startFailure.conflict.webDesc',
  desktopLive: 'interview.startFailure.conflict.desktopDesc',
  desktopPractice: 'interview.startFailure.conflict.desktopDesc',
  mobilePractice: 'interview.startFailure.conflict.mobileDesc',
} as const satisfies Record<string, TextKey>;

export type StartFailureAction = keyof typeof ACTION_LABELS;

export interface StartFailureCardModel {
  kind:
    | 'elsewhere'
    | 'previous-active'
    | 'throttled'
    | 'login'
    | 'knowledge'
    | 'network'
    | 'audio'
    | 'fallback';
  primary: StartFailureAction;
  secondary?: StartFailureAction;
  conflict?: ConflictInfo | undefined;
  /** The interview elsewhere that "start-here" ends. */
  takeoverInterviewId?: string | undefined;
  cooldownSeconds?: number;
  /** Where the kind's own would mislead. */
  description?: TextKey;
}

/**
 * For failures that may pass by themselves; spread into several cards, so a change here reaches
 * each of them.
 */
const RETRY_OR_ASK = { primary: 'retry', secondary: 'contact' } as const;

export const FALLBACK_CARD: StartFailureCardModel = { kind: 'fallback', ...RETRY_OR_ASK };

/** What is shown for a launch that failed, and what people can do next. */
export function startFailureCard(failure: Partial<InterviewStartFailure>): StartFailureCardModel {
  // The empty default lets the tests on the message run without one; it matches none of them.
  const { message = '', errorCode, status, conflict, takeoverInterviewId } = failure;
  // Comes before the conflict codes: INTERVIEW_CREATE_PENDING together with
  // INTERVIEW_ACTIVE_ELSEWHERE gives the fallback card, not a takeover.
  if (AUTO_RECOVERABLE.includes(message)) return FALLBACK_CARD;
  if (CONFLICT_CODES.includes(errorCode)) {
    // A takeover needs the id of the interview to end. Without it, as the tests show for
    // TAKEOVER_TARGET_CHANGED, another try is what remains.
    const primary = takeoverInterviewId ? 'start-here' : 'retry';
    return { kind: 'elsewhere', primary, secondary: 'contact', conflict, takeoverInterviewId };
  }
  if (message === 'INTERVIEW_PREVIOUS_ACTIVE') return { kind: 'previous-active', primary: 'retry' };
  // Has to stand before the rule for status 429, which this refusal can carry too: a cooldown of
  // 60 seconds would suggest that waiting a minute helps.
  if (errorCode === 'INTERVIEW_DAILY_LIMIT') {
    return { ...FALLBACK_CARD, description: 'interview.config.dailyLimit' };
  }
  // No interview begins without its résumé; what else can be missing has been left out.
  if (status === 404) return { ...FALLBACK_CARD, description: 'interview.startFailure.resumeGone' };
  if (errorCode === 'INTERVIEW_CREATE_THROTTLED' || status === 429) {
    return { kind: 'throttled', ...RETRY_OR_ASK, cooldownSeconds: THROTTLE_COOLDOWN_SECONDS };
  }
  // A changed scope is handled like an expired login, whatever its status.
  if (status === 401 || message === 'INTERVIEW_SCOPE_CHANGED') {
    return { kind: 'login', primary: 'relogin' };
  }
  // Matches by prefix because a detail may follow the code, as in
  // `KNOWLEDGE_NOT_READY:MODEL_NOT_READY`.
  if (message.startsWith('KNOWLEDGE_')) {
    return { kind: 'knowledge', primary: 'start-without-knowledge', secondary: 'open-knowledge' };
  }
  // The message may be the code or the sentence for people; both mean the same failure.
  if (message === 'INTERVIEW_CREATE_UNCONFIRMED' || message === UNCONFIRMED_MESSAGE) {
    return { kind: 'network', ...RETRY_OR_ASK };
  }
  if (message === 'INTERVIEW_PERMISSION_MISSING') {
    // The checks before each start lead to it.
    const description = 'interview.startFailure.permissionMissing';
    // Shares its kind with failed audio, and so its title, but offers a retry instead of another
    // output.
    return { kind: 'audio', ...RETRY_OR_ASK, description };
  }
  if (message === 'INTERVIEW_AUDIO_FAILED') {
    return { kind: 'audio', primary: 'change-output', secondary: 'contact' };
  }
  // Whatever no rule recognises ends here, an empty failure included.
  return FALLBACK_CARD;
}

/**
 * Words about a known holder of the session go first, even before the model's own `description`.
 */
export function failureCardCopy({ kind, conflict, description }: StartFailureCardModel) {
  const holder = conflictCopyKey(conflict);
  if (holder !== 'unknown') {
    return {
      title: t(`interview.startFailure.conflict.${holder}.title`),
      description: t(CONFLICT_DESCRIPTIONS[holder]),
    };
  }
  // The text keys are in camel case; this is the one kind whose name differs from its group.
  const group = kind === 'previous-active' ? 'previousActive' : kind;
  return {
    title: t(`interview.startFailure.${group}.title`),
    description: t(description ?? `interview.startFailure.${group}.desc`),
  };
}

/**
 * Gives undefined when no start can be told, so the caller has to do without this line.
 */
export function conflictStartedText(
  conflict: ConflictInfo | undefined,
  nowMs: number,
): string | undefined {
  // The day is relative to `nowMs`: a start at 21:05 on the 9th of March is "today" at 22:00 that
  // evening, "yesterday" a day later and a date from the 11th on.
  const start = conflictStartedAt(conflict?.startedAt, nowMs);
  if (!start) return undefined;
  // `start` is handed on whole, as it carries the values that the text fills in.
  if (start.kind === 'date') return t('interview.startFailure.conflict.startedDate', start);
  return start.kind === 'today'
    ? t('interview.startFailure.conflict.startedToday', start)
    : t('interview.startFailure.conflict.startedYesterday', start);
}

export function failureActionLabel(action: StartFailureAction): string {
  return t(ACTION_LABELS[action]);
}
