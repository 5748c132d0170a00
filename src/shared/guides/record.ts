/** What one user has seen of one guide. Each change gives a new record. */
export interface GuideRecord {
  schema: 1;
  /** Runs that were taken up again don't count. */
  shownCount: number;
  lastShownAt?: number | undefined;
  lastOccasion?: string | undefined;
  completedVersion?: number | undefined;
  seenStepIds: string[];
  /** Where the last run was interrupted. */
  resumeStepIndex?: number | undefined;
  resumeStepId?: string | undefined;
  dontRemind: boolean;
  dontRemindAt?: number | undefined;
  /** Facts that belong to the guide, such as the passed sound test of the first steps. */
  extra: Record<string, boolean>;
}

const NOTHING_TO_RESUME = { resumeStepIndex: undefined, resumeStepId: undefined };

export function emptyGuideRecord(): GuideRecord {
  return { schema: 1, shownCount: 0, seenStepIds: [], dontRemind: false, extra: {} };
}

export function markShown(record: GuideRecord, occasionKey: string, nowMs: number): GuideRecord {
  const shown = { shownCount: record.shownCount + 1, lastShownAt: nowMs };
  return { ...record, ...shown, lastOccasion: occasionKey, ...NOTHING_TO_RESUME };
}

export function markOccasion(record: GuideRecord, occasionKey: string): GuideRecord {
  return record.lastOccasion === occasionKey ? record : { ...record, lastOccasion: occasionKey };
}

export function markStepSeen(record: GuideRecord, stepId: string): GuideRecord {
  const { seenStepIds } = record;
  return seenStepIds.includes(stepId)
    ? record
    : { ...record, seenStepIds: [...seenStepIds, stepId] };
}

export function markInterrupted(record: GuideRecord, index: number, stepId?: string): GuideRecord {
  return { ...record, resumeStepIndex: Math.max(0, Math.floor(index)), resumeStepId: stepId };
}

export function markCompleted(record: GuideRecord, version: number): GuideRecord {
  const completedVersion = Math.max(record.completedVersion ?? 0, version);
  return { ...record, completedVersion, ...NOTHING_TO_RESUME };
}

export function markDontRemind(record: GuideRecord, nowMs: number): GuideRecord {
  return { ...record, dontRemind: true, dontRemindAt: nowMs, ...NOTHING_TO_RESUME };
}

export function markReenabled(record: GuideRecord): GuideRecord {
  return { ...record, dontRemind: false, dontRemindAt: undefined };
}

export function setRecordExtra(record: GuideRecord, key: string, value: boolean): GuideRecord {
  return { ...record, extra: { ...record.extra, [key]: value } };
}

/** Dormant: a run is taken up by `resumeIndexById`. */
export function resumeIndex({ resumeStepIndex = 0 }: GuideRecord, total: number): number {
  return resumeStepIndex >= 0 && resumeStepIndex < total ? resumeStepIndex : 0;
}

/** Steps come and go with the window's size, so a run is taken up by its step, not by a number. */
export function resumeIndexById({ resumeStepId }: GuideRecord, stepIds: readonly string[]): number {
  return Math.max(0, stepIds.indexOf(resumeStepId ?? ''));
}

export function hasUnfinishedRun(record: GuideRecord, occasionKey: string): boolean {
  const { dontRemind, lastOccasion, resumeStepIndex } = record;
  return !dontRemind && lastOccasion === occasionKey && resumeStepIndex !== undefined;
}
