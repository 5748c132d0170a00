import type { Call } from '#shared/api/call';
import { dataRecords } from '#shared/api/event-stream';
import { type ApiFailure, isApiFailure } from '#shared/api/failure';
import { t } from '#shared/text/i18n';
import type { Asker } from './road';

/** A line of a streamed answer or expansion. */
export interface StreamRecord {
  chunk: string;
  isEnd: boolean;
  errorCode: unknown;
  message: unknown;
}

/** How a request ended, where its last record did not end it. */
type StreamEnd =
  /** By a record, by a newer request, by the stop of the interview, or with the window. */
  | { kind: 'done' }
  | { kind: 'refused'; failure: ApiFailure }
  /** The body was over before its end record. */
  | { kind: 'ran out' }
  | { kind: 'broke'; error: unknown };

const DONE: StreamEnd = { kind: 'done' };

/**
 * Streams the one request that may run under `key`; an older one stops without another word.
 * `onRecord` says whether its record was the last.
 */
export async function streamPlainly<Key>(
  { server, audience }: Asker,
  [running, key]: [Map<Key, AbortController>, Key],
  call: Call,
  onRecord: (record: StreamRecord) => boolean,
): Promise<StreamEnd> {
  const request = new AbortController();
  running.get(key)?.abort();
  running.set(key, request);

  async function read(): Promise<StreamEnd> {
    const reply = await server.open({ ...call, signal: request.signal });
    if (!reply.ok) return { kind: 'refused', failure: await reply.failure() };
    for await (const { chunk, isEnd, errorCode, message } of dataRecords(reply)) {
      const text = typeof chunk === 'string' ? chunk : '';
      const record = { chunk: text, isEnd: isEnd === true, errorCode, message };
      if (audience.isGone() || onRecord(record)) return DONE;
    }
    return { kind: 'ran out' };
  }

  const end = await read().catch((error: unknown): StreamEnd => ({ kind: 'broke', error }));
  if (running.get(key) === request) running.delete(key);
  return request.signal.aborted ? DONE : end;
}

/** The server's own words for a refusal, when they are meant for people. */
function serverWords(failure: unknown): string | undefined {
  return isApiFailure(failure, 'status') && !failure.messageIsFallback
    ? failure.message
    : undefined;
}

export function loginExpiredText(failure: ApiFailure): string {
  if (failure.errorCode !== 'SESSION_REPLACED') return t('system.loginExpiredRelogin');
  return serverWords(failure) ?? t('system.loginExpired');
}

/** Beside a lost login and a limit, only these refusals are explained in the server's words. */
export function explanationOf(failure: ApiFailure): string | undefined {
  const { status, errorCode } = failure;
  const isExplained = status === 503 || (status === 400 && errorCode === 'CONTENT_BLOCKED');
  return isExplained ? serverWords(failure) : undefined;
}
