import { isRecord } from '#shared/base/is-record';
import { isSealed } from '#shared/session/sealed-secret';
import { SESSION_KEY } from '#shared/session/session-key';

/** Every key of page storage with its value. */
export type StorageEntries = Record<string, string>;

const TOKENS = ['token', 'refreshToken'];

/**
 * The entries as a file may hold them. Older releases kept the session's tokens in the clear, so
 * the first copy after an update could still meet them; everything else stays as it is.
 */
export function withoutClearTokens(entries: StorageEntries): StorageEntries {
  const record = entries[SESSION_KEY];
  if (record === undefined) return entries;
  const kept = withoutTokensOf(record);
  if (kept !== undefined) return { ...entries, [SESSION_KEY]: kept };
  const { [SESSION_KEY]: _unreadable, ...others } = entries;
  return others;
}

/** Nothing when the record can't be read: what it holds is then anybody's guess. */
function withoutTokensOf(text: string): string | undefined {
  let record: unknown;
  try {
    record = JSON.parse(text);
  } catch {
    return undefined;
  }
  if (!isRecord(record) || !isRecord(record.state)) return text;
  const { state } = record;
  const clear = TOKENS.filter((name) => typeof state[name] === 'string' && !isSealed(state[name]));
  if (clear.length === 0) return text;
  const removed = Object.fromEntries(clear.map((name) => [name, null]));
  return JSON.stringify({ ...record, state: { ...state, ...removed } });
}
