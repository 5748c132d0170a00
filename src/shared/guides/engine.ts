/*
 * Decides whether a guide comes up and which of its steps a run has, from the definition, the
 * user's record and the present context. shouldShow first weighs the reasons that concern the
 * whole guide and then asks visibleSteps whether anything is left to show. visibleSteps filters
 * each step through applies and puts the new ones in front. Everything is computed from the
 * arguments; the record is only read here, so marking a guide as shown or completed is left to the
 * caller.
 */
import { compareVersions } from '#shared/base/compare-versions';
import { t } from '#shared/text/i18n';
import { type GuideRecord, resumeIndexById } from './record';
import type { GuideDefinition, GuideFact, GuidePlatform, GuideStep } from './registry';

/** One that is missing counts as false. */
export type GuideFacts = Readonly<Partial<Record<GuideFact, boolean>>>;

export interface GuideContext {
  /**
   * Without a user no guide is shown, not even on request.
   */
  userId: string | null;
  pausedAll: boolean;
  /** A guide comes up by itself at most once for each. */
  occasionKey: string;
  platform: GuidePlatform;
  appVersion: string;
  facts: GuideFacts;
  /** The user has asked for it. */
  manual?: boolean;
}

export interface VisibleStep {
  step: GuideStep;
  /** It has come since the version that the user completed. */
  isNew: boolean;
}

interface GuideStatusView {
  status: 'off' | 'completed' | 'seen' | 'never';
  label: string;
}

/**
 * The version named in retireAfter is itself already too late: with "1.10.0" the guide stops at
 * 1.10.0, not after it.
 */
export function isRetired({ retireAfter }: GuideDefinition, appVersion: string): boolean {
  return retireAfter !== undefined && compareVersions(appVersion, retireAfter) >= 0;
}

export function isCompleted(guide: GuideDefinition, record: GuideRecord): boolean {
  return (record.completedVersion ?? 0) >= guide.version;
}

/**
 * Completing an older version isn't enough, so a raised guide version makes this false again.
 */
function seenBefore(guide: GuideDefinition, record: GuideRecord): boolean {
  return record.shownCount > 0 && isCompleted(guide, record);
}

/** The steps of a run that starts now: the new ones first. */
export function visibleSteps(
  guide: GuideDefinition,
  record: GuideRecord,
  context: GuideContext,
): VisibleStep[] {
  // Spread last, so that the record decides and not a value handed in by the caller.
  const facts = { ...context.facts, seenBefore: seenBefore(guide, record) };
  const steps = guide.steps.filter((step) => applies(step, { ...context, facts }));
  // Fillers only frame other steps. An empty list ends here too, since every() holds for it.
  if (steps.every(({ filler }) => filler)) return [];

  // Somebody who never completed the guide is treated as up to date, so nothing is marked new.
  // With version 3 and 1 completed, a step since 3 is new and a step since 1 isn't.
  const completed = record.completedVersion ?? guide.version;
  const all = steps.map((step) => ({
    step,
    isNew: completed < guide.version && completed < step.since,
  }));
  // Two filters keep the order of the definition within each group.
  return [...all.filter(({ isNew }) => isNew), ...all.filter(({ isNew }) => !isNew)];
}

/** Having completed a guide doesn't stop it: whoever offers it decides whether that matters. */
export function shouldShow(guide: GuideDefinition, record: GuideRecord, context: GuideContext) {
  if (!context.userId) return false;
  const isUnwanted =
    context.pausedAll ||
    record.dontRemind ||
    isRetired(guide, context.appVersion) ||
    record.lastOccasion === context.occasionKey;
  // A request by the user overrides all of these reasons, but not the missing user above or an
  // empty run below.
  if (isUnwanted && !context.manual) return false;
  return visibleSteps(guide, record, context).length > 0;
}

export function resumePosition(guide: GuideDefinition, record: GuideRecord, context: GuideContext) {
  // Resuming counts as asking, so skipIf is lifted and the index and total refer to that fuller
  // list.
  const ids = visibleSteps(guide, record, { ...context, manual: true }).map(({ step }) => step.id);
  return { index: resumeIndexById(record, ids), total: ids.length };
}

export function guideStatus(guide: GuideDefinition, record: GuideRecord): GuideStatusView {
  const { dontRemind, shownCount } = record;
  // The order decides: a guide that is switched off shows as off even if it was completed.
  if (dontRemind) return { status: 'off', label: t('guide.dontRemind') };
  if (isCompleted(guide, record)) return { status: 'completed', label: t('guide.status.done') };
  return shownCount > 0
    ? { status: 'seen', label: t('guide.status.shownCount', { shownCount }) }
    : { status: 'never', label: t('guide.status.notShown') };
}

function applies(step: GuideStep, { platform, facts, manual }: GuideContext): boolean {
  const { onlyIf = [], skipIf = [] } = step;
  // A fact that is missing counts as false, so it fails onlyIf and doesn't trigger skipIf.
  const holds = (fact: GuideFact): boolean => facts[fact] === true;
  if (step.platform && step.platform !== platform) return false;
  // All facts of onlyIf must hold, while a single one of skipIf is enough to drop the step, unless
  // the user asked for the guide.
  return onlyIf.every(holds) && (manual === true || !skipIf.some(holds));
}
