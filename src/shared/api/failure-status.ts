import { isRecord } from '#shared/is-record';

/** The HTTP status that a failed request got; nothing when no answer came at all. */
export function failureStatus(error: unknown): number | undefined {
  if (!isRecord(error)) return undefined;
  const status = isRecord(error.response) ? error.response.status : error.status;
  return typeof status === 'number' ? status : undefined;
}
