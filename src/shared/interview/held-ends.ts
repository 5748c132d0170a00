import { isRecord } from '#shared/base/is-record';
import { isCanonicalUuid } from '#shared/base/uuid';

/** What became of the interview ends that the core held back for a user. */
export interface NativeEndResolution {
  /** Ends that are still to be sent. */
  pending: number;
  /** Those among them that only the core's memory holds. */
  volatile: number;
  /** Whether some of the stored ends can't be read. */
  invalid: boolean;
  /** An interview whose end the user should hear of. */
  notice: string | null;
}

export function parseNativeEndResolution(reply: unknown): NativeEndResolution {
  if (isRecord(reply) && Object.keys(reply).sort().join() === 'invalid,notice,pending,volatile') {
    const { pending, volatile, invalid, notice } = reply;
    const isSound =
      isCount(pending) &&
      isCount(volatile) &&
      typeof invalid === 'boolean' &&
      (notice === null || isCanonicalUuid(notice));
    if (isSound) return { pending, volatile, invalid, notice };
  }
  throw new Error('NATIVE_END_RESULT_INVALID');
}

function isCount(value: unknown): value is number {
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) <= 1000;
}
