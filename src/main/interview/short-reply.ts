import type { Call } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isApiFailure, isKeptBack } from '#shared/api/failure';
import type { RawReply } from '#shared/api/raw-reply';
import { fieldsOf, isRecord } from '#shared/base/is-record';

const REQUEST_TIMEOUT_MS = 15_000;
const MAX_CHARACTERS = 65_536;

/** For the call of a short reply: UTF-8 takes up to three bytes for what counts as a character. */
export const SHORT_REPLY_MAX_BYTES = 3 * MAX_CHARACTERS;

/**
 * The envelope of a reply; empty for one that is too long. Fails for a body that is no JSON, and for
 * an empty one unless it `mayBeEmpty`.
 */
export async function shortEnvelope(
  reply: RawReply,
  { mayBeEmpty = false } = {},
): Promise<Record<string, unknown>> {
  const text = await reply.text().catch((error: unknown) => {
    if (!isApiFailure(error, 'too-large')) throw error;
  });
  if (text === undefined || text.length > MAX_CHARACTERS) return {};
  if (mayBeEmpty && text.trim() === '') return {};
  const envelope: unknown = JSON.parse(text);
  return fieldsOf(envelope);
}

/** The envelope of a refusal, whose status holds even when nothing else can be read. */
export function refusalEnvelope(reply: RawReply): Promise<Record<string, unknown>> {
  return shortEnvelope(reply).catch(() => ({}));
}

/** A success has its `data` if that is a record in a sound envelope; a refusal has its envelope. */
export interface ShortReply {
  readonly status: number;
  readonly data?: Record<string, unknown>;
  readonly refusal?: Record<string, unknown>;
}

/** Asks about an end, which follows no redirect. Gives nothing unless the server has answered. */
export async function askBriefly(server: Connection, call: Call): Promise<ShortReply | undefined> {
  try {
    const reply = await server.open({
      ...call,
      timeoutMs: REQUEST_TIMEOUT_MS,
      maxBytes: SHORT_REPLY_MAX_BYTES,
      redirect: 'error',
    });
    const { status } = reply;
    if (!reply.ok) {
      const failure = await reply.failure();
      // A server may say in any words that it has no such service (501).
      const isAnswer = status === 501 || !isKeptBack(failure);
      return isAnswer ? { status, refusal: fieldsOf(failure.body) } : undefined;
    }
    const { code, data } = await shortEnvelope(reply);
    return code === 0 && isRecord(data) ? { status, data } : { status };
  } catch {
    return undefined;
  }
}
