import { isRecord } from '#shared/base/is-record';
import type { PageStorage } from '#shared/base/page-storage';
import { withoutEndSlashes } from '#shared/config/build-config';

/**
 * The switches that the server sets for the pages, and the copies of them in page storage that let
 * the next start do without waiting. Storage that fails only costs that copy. A server is the same
 * one with or without a slash at the end of its address.
 */

export const REMOTE_CONFIG_GLOBAL_KEY = 'qv.remote-config.v1.global';
export const REMOTE_CONFIG_ACCOUNT_KEY = 'qv.remote-config.v1.account';

/** The same for every user of a server: which logins it offers. */
export const PERSISTED_GLOBAL_FIELDS = {
  auth: ['wechatLogin', 'alipayLogin', 'douyinLogin'],
} as const;

/** The signed-in user's own: which areas are open to them. */
export const PERSISTED_ACCOUNT_FIELDS = {
  jobTarget: ['visible', 'boardVisible', 'scheduleVisible'],
} as const;

type Fields = Readonly<Record<string, readonly string[]>>;
type Config<F extends Fields> = { [Group in keyof F]?: { [Name in F[Group][number]]?: boolean } };

export type GlobalConfig = Config<typeof PERSISTED_GLOBAL_FIELDS>;
export type AccountConfig = Config<typeof PERSISTED_ACCOUNT_FIELDS>;

export function pickGlobalConfig(replies: { providers: unknown }): GlobalConfig | undefined {
  return pick(PERSISTED_GLOBAL_FIELDS, { auth: replies.providers });
}

export function pickAccountConfig(replies: { jobTarget: unknown }): AccountConfig | undefined {
  const { jobTarget } = replies;
  if (!isRecord(jobTarget)) return undefined;
  const scheduleVisible = isRecord(jobTarget.schedule) ? jobTarget.schedule.visible : undefined;
  return pick(PERSISTED_ACCOUNT_FIELDS, { jobTarget: { ...jobTarget, scheduleVisible } });
}

export function readGlobalConfig(storage: PageStorage, apiBase: string): GlobalConfig | undefined {
  const entry = read(storage, REMOTE_CONFIG_GLOBAL_KEY);
  return entry?.apiBase === withoutEndSlashes(apiBase)
    ? pick(PERSISTED_GLOBAL_FIELDS, entry.data)
    : undefined;
}

export function writeGlobalConfig(
  storage: PageStorage,
  apiBase: string,
  config: GlobalConfig,
): void {
  const data = pick(PERSISTED_GLOBAL_FIELDS, config);
  write(storage, REMOTE_CONFIG_GLOBAL_KEY, { apiBase: withoutEndSlashes(apiBase), data });
}

/** Removes what was kept for another user or another server. */
export function syncAccountScope(
  storage: PageStorage,
  apiBase: string,
  userId: string | null,
): void {
  const entry = read(storage, REMOTE_CONFIG_ACCOUNT_KEY);
  if (!entry || belongsTo(entry, apiBase, userId)) return;
  try {
    storage.removeItem(REMOTE_CONFIG_ACCOUNT_KEY);
  } catch {
    // Whoever reads it next checks whose it is.
  }
}

export function readAccountConfig(
  storage: PageStorage,
  apiBase: string,
  userId: string | null,
): AccountConfig | undefined {
  syncAccountScope(storage, apiBase, userId);
  const entry = read(storage, REMOTE_CONFIG_ACCOUNT_KEY);
  return entry && belongsTo(entry, apiBase, userId)
    ? pick(PERSISTED_ACCOUNT_FIELDS, entry.data)
    : undefined;
}

export function writeAccountConfig(
  storage: PageStorage,
  apiBase: string,
  userId: string,
  config: AccountConfig,
): void {
  const data = pick(PERSISTED_ACCOUNT_FIELDS, config);
  write(storage, REMOTE_CONFIG_ACCOUNT_KEY, { apiBase: withoutEndSlashes(apiBase), userId, data });
}

/** Keeps the switches that are set to yes or no; nothing when there are none. */
function pick<F extends Fields>(fields: F, source: unknown): Config<F> | undefined {
  if (!isRecord(source)) return undefined;
  const groups = Object.entries(fields).flatMap(([group, names]) => {
    const values = source[group];
    if (!isRecord(values)) return [];
    const flags = names.flatMap((name) =>
      typeof values[name] === 'boolean' ? [[name, values[name]]] : [],
    );
    return flags.length > 0 ? [[group, Object.fromEntries(flags)]] : [];
  });
  return groups.length > 0 ? Object.fromEntries(groups) : undefined;
}

function belongsTo(
  entry: Record<string, unknown>,
  apiBase: string,
  userId: string | null,
): boolean {
  return userId !== null && entry.userId === userId && entry.apiBase === withoutEndSlashes(apiBase);
}

function read(storage: PageStorage, key: string): Record<string, unknown> | undefined {
  try {
    const entry: unknown = JSON.parse(storage.getItem(key) ?? 'null');
    return isRecord(entry) ? entry : undefined;
  } catch {
    return undefined;
  }
}

function write(storage: PageStorage, key: string, entry: object): void {
  try {
    storage.setItem(key, JSON.stringify(entry));
  } catch {
    // The next start asks the server first.
  }
}
