/** An end hands over what is left of the transcript within seconds, or it never will. */
const END_STUCK_MS = 15_000;

interface LiveInterviewFacts {
  active: boolean;
  /** A start is under way: its window is still to come. */
  starting: boolean;
  floatingOpen: boolean;
  /** When the end began to collect the last words. */
  endStartedAtMs?: number;
  nowMs: number;
}

type StaleReason = 'no-floating' | 'end-stuck';

/** Why an interview that counts as running can't be alive, so that a new one may take its place. */
export function staleInterviewReason(facts: LiveInterviewFacts): StaleReason | undefined {
  if (!facts.active || facts.starting) return undefined;
  if (!facts.floatingOpen) return 'no-floating';
  const { endStartedAtMs, nowMs } = facts;
  const isStuck = endStartedAtMs !== undefined && nowMs - endStartedAtMs >= END_STUCK_MS;
  return isStuck ? 'end-stuck' : undefined;
}
