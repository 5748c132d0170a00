/*
 * Picks what the home page shows first, a coming round before the last configuration before an
 * empty state, and the suggestion that stands beside it.
 */
import { nextSchedule } from '#shared/schedule/agenda';
import type { JobSchedule } from '#shared/schedule/round';
import {
  type ChecklistProgress,
  checklistSuggestion,
  type HomeSuggestion,
  type HomeSuggestionFacts,
  homeSuggestion,
} from './suggestion';

export type HomeHero = { kind: 'schedule'; next: JobSchedule } | { kind: 'config' | 'empty' };

export function homeHero(facts: {
  scheduleVisible: boolean;
  schedules: readonly JobSchedule[] | undefined;
  hasLastConfig: boolean;
  nowMs: number;
}): HomeHero {
  // Schedules that are `undefined` count as none, so the hero falls back to the configuration.
  const next = facts.scheduleVisible && nextSchedule(facts.schedules ?? [], facts.nowMs);
  if (next) return { kind: 'schedule', next };
  return { kind: facts.hasLastConfig ? 'config' : 'empty' };
}

/** Beside a round that is coming up, only a missing résumé is worth a word. */
export function homeHeroSuggestion(
  heroKind: HomeHero['kind'],
  facts: HomeSuggestionFacts,
  checklist?: ChecklistProgress,
): HomeSuggestion | null {
  // `null` here isn't final: with a checklist whose practice is still open, that step is suggested
  // even beside a round.
  const base = heroKind === 'schedule' && facts.resumeCount > 0 ? null : homeSuggestion(facts);
  return checklist ? checklistSuggestion(base, checklist) : base;
}
