/** A guide comes up by itself at most once for each of these. */
export const occasionKey = {
  launch: (launchId: string | null) => `launch:${launchId || 'pending'}`,
  interview: (interviewId: string | undefined) => `interview:${interviewId || 'pending'}`,
  attempt: (bootId: string, index: number) => `attempt:${bootId}:${index}`,
  manual: (bootId: string) => `manual:${bootId}`,
};

export type AttemptOutcome = 'started' | 'failed' | 'cancelled';

/** Whoever tries again after a failure has just seen the preview, and isn't shown it again. */
export function nextAttemptIndex(index: number, outcome: AttemptOutcome): number {
  return outcome === 'failed' ? index : index + 1;
}
