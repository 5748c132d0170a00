/*
 * Boils any error from reading a question aloud down to a small tagged value, then to one line of
 * log text. Request errors and rejected playback have separate builders, and
 * `describeSpeechFailure` words either result, as well as `media` failures that its callers hand
 * it.
 */
import { isApiFailure } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { isRecord } from '#shared/base/is-record';

/** Why a question wasn't read aloud. It goes into the log, so it holds nothing that was said. */
export type SpeechFailure =
  | { kind: 'http'; status: number }
  | { kind: 'timeout' | 'network' | 'empty' }
  | { kind: 'play'; name: string }
  | { kind: 'media'; code: number | null };

export function speechRequestFailure(error: unknown): SpeechFailure {
  const status = failureStatus(error);
  // A status wins over the other kinds: a timeout is looked for only when there is none.
  if (status !== undefined) return { kind: 'http', status };
  return { kind: isApiFailure(error, 'timeout', 'idle') ? 'timeout' : 'network' };
}

export function playRejectionFailure(error: unknown): SpeechFailure {
  const name = isRecord(error) && typeof error.name === 'string' ? error.name : '';
  // A name passes only as 1 to 40 plain letters: `NotAllowedError` stays, `my error 7` becomes
  // `Unknown`.
  return { kind: 'play', name: /^[a-z]{1,40}$/i.test(name) ? name : 'Unknown' };
}

export function describeSpeechFailure(failure: SpeechFailure): string {
  switch (failure.kind) {
    case 'http':
      return `http ${failure.status}`;
    case 'media':
      return `media code=${failure.code ?? 'unknown'}`;
    case 'play':
      return `play ${failure.name}`;
    default:
      return failure.kind;
  }
}
