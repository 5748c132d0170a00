import { isRecord } from '#shared/base/is-record';
import { parseUrl } from '#shared/base/parse-url';

/*
 * Where a new user came from, as a link, a folder name or the installer tells it. All of this is
 * outside input: whatever isn't exactly as expected counts as nothing.
 */

export const PROTOCOL_SCHEME = 'quorvel';

const LINK_SLUG_RE = /^[a-z0-9][a-z0-9-]{1,38}[a-z0-9]$/;

export const LINK_SOURCE_CATEGORIES = [
  'douyin',
  'xiaohongshu',
  'bilibili',
  'zhihu',
  'weixin',
  'baijiahao',
  'cnblogs',
  'juejin',
  'csdn',
  'weibo',
  'kuaishou',
  'baidu',
  'bing',
  'google',
  'sogou',
  'so360',
  'ai',
  'other',
  'direct',
] as const;

export const PENDING_ATTRIBUTION_TTL_MS = 7 * 24 * 60 * 60 * 1000;

/** A clock that was set back a little since must not cost the source. */
const MAX_AHEAD_MS = 60_000;

const MAX_LINK_LENGTH = 512;
const MAX_NAME_LENGTH = 255;

/** A source: the slug of the place, and the kind of place it is. */
export interface LinkPair {
  c: string;
  s: (typeof LINK_SOURCE_CATEGORIES)[number];
}

const WAYS = ['folder', 'installer', 'deeplink'] as const;
export type AttributionWay = (typeof WAYS)[number];

/** A source that waits for the first login. */
export interface PendingAttribution extends LinkPair {
  via: AttributionWay;
  at: number;
}

/** What a login tells the server about it. */
export interface AttributionPayload {
  source: string;
  medium: string;
  campaign: string;
}

function validLinkPair(c: unknown, s: unknown): LinkPair | undefined {
  const category = LINK_SOURCE_CATEGORIES.find((known) => known === s);
  return typeof c === 'string' && LINK_SLUG_RE.test(c) && category ? { c, s: category } : undefined;
}

/** Systems put a number in brackets behind the name of a folder that exists twice. */
export function parseAttributionFolder(name: unknown): LinkPair | undefined {
  return parseTail(name, /--c-([^/\\]+?)--s-([a-z0-9]+)(?: \(\d{1,3}\))?$/);
}

export function parseInstallSource(text: unknown): LinkPair | undefined {
  return parseTail(text, /^\s*--c-([^/\\\s]+?)--s-([a-z0-9]+)\s*$/);
}

function parseTail(text: unknown, form: RegExp): LinkPair | undefined {
  if (typeof text !== 'string' || text.length > MAX_NAME_LENGTH) return undefined;
  const [, slug, category] = form.exec(text) ?? [];
  return validLinkPair(slug, category);
}

export function parseAttributionDeepLink(raw: unknown): LinkPair | undefined {
  const query = parseLink(raw, 'attr', ['c', 's']);
  return query && validLinkPair(query.get('c'), query.get('s'));
}

/** The link that opens the application on its jobs page. */
export function parseJobsEntryDeepLink(raw: unknown): 'prep' | undefined {
  return parseLink(raw, 'jobs', ['entry'])?.get('entry') === 'prep' ? 'prep' : undefined;
}

/** The query of a link of ours, when it names this host and carries just these keys, each once. */
function parseLink(raw: unknown, host: string, keys: readonly string[]) {
  if (typeof raw !== 'string' || raw.length > MAX_LINK_LENGTH) return undefined;
  const url = parseUrl(raw);
  const isOurs =
    url?.protocol === `${PROTOCOL_SCHEME}:` &&
    url.host === host &&
    (url.pathname === '' || url.pathname === '/') &&
    url.username === '' &&
    url.password === '' &&
    url.hash === '';
  if (!isOurs) return undefined;
  const found = [...url.searchParams.keys()].sort();
  return found.join() === [...keys].sort().join() ? url.searchParams : undefined;
}

/** The stored record when it still counts: whole, a week old at most, and not from the future. */
export function freshPendingAttribution(
  raw: unknown,
  nowMs: number,
): PendingAttribution | undefined {
  if (!isRecord(raw)) return undefined;
  const pair = validLinkPair(raw.c, raw.s);
  const via = WAYS.find((way) => way === raw.via);
  const at = raw.at;
  if (!pair || !via || typeof at !== 'number' || !Number.isFinite(at)) return undefined;
  const ageMs = nowMs - at;
  if (ageMs < -MAX_AHEAD_MS || ageMs > PENDING_ATTRIBUTION_TTL_MS) return undefined;
  return { ...pair, via, at };
}

export function attributionPayload({ c, s, via }: PendingAttribution): AttributionPayload {
  return { source: c, medium: s, campaign: `dl-${via}` };
}

/** Whether an argument of the command line is a link of ours, valid or not. */
export function isDeepLinkArgument(argument: unknown): argument is string {
  return typeof argument === 'string' && argument.toLowerCase().startsWith(`${PROTOCOL_SCHEME}:`);
}
