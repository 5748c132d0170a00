import { isApiFailure, isRefusal } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { isRecord } from '#shared/base/is-record';

/** A second failure in a row is no accident any more. */
const MAX_RETRIES = 1;

/** Whether a failed read is worth another try: the connection or the server itself may recover. */
export function shouldRetryQuery(failures: number, error: unknown): boolean {
  if (failures >= MAX_RETRIES || isCancelled(error)) return false;
  const status = failureStatus(error);
  return status === undefined || (status >= 500 && !isRefusal(error));
}

function isCancelled(error: unknown): boolean {
  return isApiFailure(error, 'aborted') || (isRecord(error) && error.name === 'AbortError');
}
