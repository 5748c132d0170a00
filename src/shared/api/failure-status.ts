import { isRecord } from '#shared/base/is-record';

/** The HTTP status that a failed request got; nothing when no answer came at all. */
export function failureStatus(error: unknown): number | undefined {
  return isRecord(error) && typeof error.status === 'number' ? error.status : undefined;
}
