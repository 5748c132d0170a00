/*
 * Holds the choices offered when a practice is set up, the checks before it starts, and the texts
 * that describe it. The server's capabilities decide on the question counts where they name some,
 * and fixed values stand in otherwise. The functions keep no state and work only from their
 * arguments, the constants and the translated texts, so a page can call them again on each change
 * of the form.
 */
import type { PracticeCapabilities } from '#shared/api/capabilities';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import type { InterviewerStyle, PracticeType } from './records';

/** The vocabulary and the rules of a practice's set-up. */

/** In the order in which a press moves through them. */
export const PRACTICE_SPEECH_RATES = [0.9, 1, 1.1] as const;
/**
 * Stands in when the capabilities list no counts. Each of these has its own entry in
 * QUESTION_MINUTES.
 */
export const USUAL_QUESTION_COUNTS = [3, 5, 8] as const;
export const PRACTICE_JD_MIN_USEFUL = 20;
export const PRACTICE_NAME_MAX = 100;

const PREFERRED_QUESTION_COUNT = 5;
/**
 * Rounded by hand, not a product: 3 questions take 10 minutes and 8 take 25, where three minutes
 * each would give 9 and 24.
 */
const QUESTION_MINUTES: Readonly<Record<number, number>> = { 3: 10, 5: 15, 8: 25 };
const MINUTES_PER_QUESTION = 3;

const TYPE_LABELS: Readonly<Record<PracticeType, TextKey>> = {
  COMPREHENSIVE: 'practice.type.mixed',
  PROJECT_DEEP_DIVE: 'practice.type.project',
  INTRO_BEHAVIORAL: 'practice.type.intro',
  HR: 'practice.type.hr',
};

type SpeechRate = (typeof PRACTICE_SPEECH_RATES)[number];
export type PracticeStartBlocker = 'pickResume' | 'resumeParsing' | 'noResume' | 'position';

/** What the user wants to start while a practice is still running. */
export type ConflictPurpose = 'live' | 'practice';

/**
 * A null in either number means that the progress isn't known, and the message then leaves it out.
 */
interface ActivePracticeSummary {
  company?: string | null;
  position: string;
  mainIndex: number | null;
  questionCount: number | null;
}

export function practiceTypeLabel(type: PracticeType): string {
  // A newer server may know a type that this release doesn't.
  return t(TYPE_LABELS[type] ?? TYPE_LABELS.COMPREHENSIVE);
}

/**
 * 'HR' reads the same in every language here. Any style other than HR and PRESSURE gets the
 * manager's label.
 */
export function interviewerStyleLabel(style: InterviewerStyle): string {
  if (style === 'HR') return 'HR';
  return t(style === 'PRESSURE' ? 'practice.style.pressure' : 'practice.style.manager');
}

export function practiceRoundLabel(type: PracticeType): string {
  return t('practice.titleWithType', { type: practiceTypeLabel(type) });
}

export function practiceQuestionLabel(count: number): string {
  // A count outside the table is estimated: 4 questions give 4 * 3 = 12 minutes.
  const minutes = QUESTION_MINUTES[count] ?? count * MINUTES_PER_QUESTION;
  return t('practice.countLine', { count, minutes });
}

export function allowedQuestionCounts(caps: PracticeCapabilities | undefined): readonly number[] {
  const offered = caps?.limits?.questionCounts;
  // An empty list counts as no list, so the result has at least one entry.
  return offered?.length ? offered : USUAL_QUESTION_COUNTS;
}

/**
 * Prefers 5 and otherwise takes the first count on offer: [3, 8] gives 3.
 */
export function defaultQuestionCount(caps: PracticeCapabilities | undefined): number {
  const counts = allowedQuestionCounts(caps);
  const [first = PREFERRED_QUESTION_COUNT] = counts;
  return counts.includes(PREFERRED_QUESTION_COUNT) ? PREFERRED_QUESTION_COUNT : first;
}

export function nextSpeechRate(rate: SpeechRate): SpeechRate {
  // Takes the first rate above the current one, so the list must stay in ascending order. From 1.1
  // there is none, and it wraps round to 0.9.
  return PRACTICE_SPEECH_RATES.find((faster) => faster > rate) ?? PRACTICE_SPEECH_RATES[0];
}

/**
 * Gives at most one blocker about the resume, followed by the one about the position; an empty
 * list means that the practice can start.
 */
export function practiceStartBlockers(input: {
  resumeId: string;
  completedResumeCount: number;
  parsingResumeCount: number;
  position: string;
}): PracticeStartBlocker[] {
  const blockers: PracticeStartBlocker[] = [];
  if (!input.resumeId) {
    // A finished resume outranks one that is still being parsed, since the user can pick it right
    // away.
    if (input.completedResumeCount > 0) blockers.push('pickResume');
    else blockers.push(input.parsingResumeCount > 0 ? 'resumeParsing' : 'noResume');
  }
  if (!input.position.trim()) blockers.push('position');
  return blockers;
}

/** An empty description isn't too short: there simply is none. */
export function practiceJdTooShort(jd: string): boolean {
  // Blanks at the ends don't count: 19 characters are too short, 20 are enough.
  const { length } = jd.trim();
  return length > 0 && length < PRACTICE_JD_MIN_USEFUL;
}

/** "青禾数据 · 前端工程师", or the one of them that there is. */
export function practiceSubject(about: { company?: string | null; position: string }): string {
  return joinPresent([about.company?.trim(), about.position.trim()]);
}

export function practiceConflictText(
  active: ActivePracticeSummary,
  purpose: ConflictPurpose,
): string {
  const { mainIndex, questionCount } = active;
  // Compared with null, not tested for truth, so that an index of 0 still counts as known.
  const knowsProgress = mainIndex !== null && questionCount !== null;
  return t('practice.active.message', {
    who: practiceSubject(active),
    progress: knowsProgress ? t('practice.active.progress', { mainIndex, questionCount }) : '',
    next: t(purpose === 'live' ? 'practice.active.nextInterview' : 'practice.active.nextPractice'),
  });
}
