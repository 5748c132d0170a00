/*
 * Chooses the one next step that the home page suggests. The base suggestion goes through what is
 * missing in a fixed order, from résumé to configuration to interview, and ends with the review of
 * the latest score. While a checklist is shown, its open step replaces that result.
 */
import { formatScore } from '#shared/interview/score';
import { type TextKey, t } from '#shared/text/i18n';
import type { HomeChecklistFacts } from './checklist';

const PATHS = {
  'upload-resume': '/resume',
  configure: '/interview-config',
  start: '/interview-config',
  practice: '/practice',
};

export interface HomeSuggestion {
  kind: keyof typeof PATHS | 'review';
  text: string;
  /** What its button says. */
  action: string;
  path: string;
}

export interface HomeSuggestionFacts {
  hasLastConfig: boolean;
  /** Without the tailored copies. */
  resumeCount: number;
  /** The newest session, and where it opens. A first practice has no score here. */
  latest: { route: string; score: number | null } | null;
}

export type ChecklistProgress = Pick<HomeChecklistFacts, 'resume' | 'practiced'>;

export function homeSuggestion({
  hasLastConfig,
  resumeCount,
  latest,
}: HomeSuggestionFacts): HomeSuggestion {
  if (resumeCount === 0) {
    return suggest('upload-resume', 'home.suggest.uploadResume', 'home.suggest.uploadResumeAction');
  }
  if (!hasLastConfig) return suggest('configure', 'home.suggest.configure', 'home.goConfigure');
  // The loose comparison covers both no session and a session without a score. A score of 0 passes
  // on and is offered for review.
  if (latest?.score == null) return suggest('start', 'home.suggest.ready', 'home.suggest.start');
  const text = t('home.suggest.review', { score: formatScore(latest.score) });
  return { kind: 'review', text, action: t('home.suggest.reviewAction'), path: latest.route };
}

/** Beside the checklist, its active step comes first. */
export function checklistSuggestion(
  base: HomeSuggestion | null,
  facts: ChecklistProgress,
): HomeSuggestion | null {
  // Only "none" asks for an upload; a résumé that is still parsing moves on to the practice.
  if (facts.resume === 'none') {
    return suggest(
      'upload-resume',
      'home.checklist.suggestUpload',
      'home.checklist.suggestUploadAction',
    );
  }
  if (facts.practiced) return base;
  return suggest(
    'practice',
    'home.checklist.suggestPractice',
    'home.checklist.suggestPracticeAction',
  );
}

/**
 * "review" is left out of the accepted kinds because it has no fixed path: it opens the route of
 * the latest session.
 */
function suggest(kind: keyof typeof PATHS, text: TextKey, action: TextKey): HomeSuggestion {
  return { kind, text: t(text), action: t(action), path: PATHS[kind] };
}
