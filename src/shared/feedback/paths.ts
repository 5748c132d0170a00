/*
 * Derives from the hash of a page which module a feedback is about, which page name goes with it
 * and whether feedback may be offered there. pathFromHash comes first: the prefix checks in
 * isUnder need the leading slash that it guarantees.
 */
import type { TextKey } from '#shared/text/i18n';
import { type FeedbackModule, labelIn } from './vocabulary';

/** The first that fits holds. */
const MODULES: readonly (readonly [prefix: string, FeedbackModule])[] = [
  ['/jobs', 'jobs'],
  ['/resume', 'resume'],
  ['/knowledge', 'knowledge'],
  ['/practice/report', 'review'],
  ['/practice', 'practice'],
  ['/history', 'interview'],
  ['/interview-config', 'interview'],
  ['/settings', 'settings'],
];

const PAGE_LABELS: Readonly<Record<string, TextKey>> = {
  home: 'feedback.page.home',
  resume: 'feedback.page.resume',
  jobs: 'feedback.page.jobs',
  knowledge: 'feedback.page.knowledge',
  'interview-config': 'feedback.page.interview',
  practice: 'feedback.page.practice',
  history: 'feedback.page.history',
  settings: 'feedback.page.settings',
  about: 'feedback.page.about',
  feedback: 'feedback.page.feedback',
};

/**
 * "#/practice/report/3?x=1" becomes "/practice/report/3", and an empty hash becomes "/".
 */
export function pathFromHash(hash: string): string {
  const [path = ''] = hash.replace(/^#/, '').split(/[?#]/);
  return path.startsWith('/') ? path : `/${path}`;
}

export function moduleForPath(pathname: string): FeedbackModule {
  return MODULES.find(([prefix]) => isUnder(pathname, prefix))?.[1] ?? 'other';
}

/** The first segment alone, so that no id travels with a feedback. */
export function pageForPath(pathname: string): string {
  const page = pathname.toLowerCase().split('/').find(Boolean) ?? 'home';
  // A segment with other characters, or with more than 32, isn't passed on as it stands.
  return /^[a-z0-9-]{1,32}$/.test(page) ? page : 'other';
}

export function pageLabelForPath(pathname: string): TextKey {
  // Asked first, because pageForPath would reduce a report to "practice".
  if (isUnder(pathname, '/practice/report')) return 'feedback.page.review';
  return labelIn(PAGE_LABELS, pageForPath(pathname)) ?? 'feedback.page.other';
}

/** Nothing may cover an interview or a practice while it runs. */
export function feedbackEntryAllowed(where: {
  pathname: string;
  interviewActive: boolean;
}): boolean {
  return !where.interviewActive && !isUnder(where.pathname, '/practice/session');
}

/**
 * The slash added to both sides makes whole segments match: "/jobs" is under "/jobs", but "/jobsx"
 * isn't. Prefixes must be in lower case, as only the path is lowered.
 */
function isUnder(pathname: string, prefix: string): boolean {
  return `${pathname.toLowerCase()}/`.startsWith(`${prefix}/`);
}
