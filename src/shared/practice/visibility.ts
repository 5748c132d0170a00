import { isNotOffered } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { isRecord } from '#shared/base/is-record';

/** What is known of the server's practice sessions. */
export type PracticeProbe =
  | { kind: 'known'; enabled: boolean }
  /** This server has none, or has them switched off. */
  | { kind: 'absent' }
  | { kind: 'unknown' }
  | { kind: 'pending' };

export function practiceProbeFromError(error: unknown): PracticeProbe {
  const disabled =
    failureStatus(error) === 503 && isRecord(error) && error.errorCode === 'PRACTICE_DISABLED';
  return { kind: isNotOffered(error) || disabled ? 'absent' : 'unknown' };
}

/** A server that couldn't say takes nothing away from people. */
export function practiceEntryVisible(probe: PracticeProbe): boolean {
  return probe.kind === 'known' ? probe.enabled : probe.kind === 'unknown';
}
