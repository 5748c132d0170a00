import * as v from 'valibot';
import { flag, type GuideStorage, readFields, writeFields } from './stored-fields';

/**
 * Which of the things that prepare for an interview show as done.
 * Dormant: the home page shows its checklist instead of this card.
 */

const LIGHT_CARD_PREFIX = 'qv-home-light-card:v1:';

/** How long a step that was just done shows its mark before the next one comes. */
export const ONBOARDING_FEEDBACK_MS = 1500;

const storedCard = v.object({ collapsed: flag, allLitShown: flag });

type LightCardStore = v.InferOutput<typeof storedCard>;

interface LightCell {
  id: 'live' | 'resume' | 'knowledge' | 'practice';
  lit: boolean;
}

/** In a run that came up by itself, an item lights only once the user has got past its step. */
export function onboardingLit(run: {
  manual: boolean;
  micGranted: boolean;
  resumeReady: boolean;
  /** The step whose success is being shown. */
  feedbackOk: string | null;
  steps: readonly string[];
  current: number;
}): { practice: boolean; resume: boolean } {
  const isPassed = (step: string): boolean =>
    run.manual || run.feedbackOk === step || run.current > Math.max(0, run.steps.indexOf(step));
  return {
    practice: run.micGranted && isPassed('mic'),
    resume: run.resumeReady && isPassed('resume'),
  };
}

export function lightCells(facts: {
  audioOk: boolean;
  liveInterviewCount: number;
  resumeReady: boolean;
  hasKnowledge: boolean;
  practiced: boolean;
  knowledgeVisible: boolean;
}): LightCell[] {
  const cells: LightCell[] = [
    { id: 'live', lit: facts.audioOk || facts.liveInterviewCount > 0 },
    { id: 'resume', lit: facts.resumeReady },
    { id: 'knowledge', lit: facts.hasKnowledge },
    { id: 'practice', lit: facts.practiced },
  ];
  return cells.filter(({ id }) => id !== 'knowledge' || facts.knowledgeVisible);
}

export function lightCardMode(cells: readonly LightCell[], store: LightCardStore) {
  if (store.collapsed || cells.length === 0) return 'hidden';
  if (cells.some(({ lit }) => !lit)) return 'show';
  return store.allLitShown ? 'hidden' : 'all-lit';
}

export function readLightCardStore(storage: GuideStorage, userId: string): LightCardStore {
  return readFields(storedCard, storage, LIGHT_CARD_PREFIX + userId);
}

export function writeLightCardStore(storage: GuideStorage, userId: string, store: LightCardStore) {
  writeFields(storage, LIGHT_CARD_PREFIX + userId, store);
}
