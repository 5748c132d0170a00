import type { FeedbackModule } from './vocabulary';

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

export function pathFromHash(hash: string): string {
  const [path = ''] = hash.replace(/^#/, '').split(/[?#]/);
  return path.startsWith('/') ? path : `/${path}`;
}

export function moduleForPath(pathname: string): FeedbackModule {
  return MODULES.find(([prefix]) => isUnder(pathname, prefix))?.[1] ?? 'other';
}

/** Nothing may cover an interview or a practice while it runs. */
export function feedbackEntryAllowed(where: {
  pathname: string;
  interviewActive: boolean;
}): boolean {
  return !where.interviewActive && !isUnder(where.pathname, '/practice/session');
}

function isUnder(pathname: string, prefix: string): boolean {
  return `${pathname.toLowerCase()}/`.startsWith(`${prefix}/`);
}
