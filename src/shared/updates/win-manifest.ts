import * as v from 'valibot';
import { get } from '#shared/api/call';
import type { Connection } from '#shared/api/connection';
import { isApiFailure, isRefusalStatus } from '#shared/api/failure';
import { failureStatus } from '#shared/api/failure-status';
import { parseUrl } from '#shared/base/parse-url';
import { ifValid } from '#shared/base/schemas';

export const WIN_UPDATE_MANIFEST_FILE = 'win-latest.json';
const WIN_UPDATE_FETCH_TIMEOUT_MS = 8000;

/** Under a country's com.cn, co.uk or bj.cn anybody can register a name. */
const TWO_PART_SUFFIX = /\.(?:com|net|org|gov|edu|mil|idv|ltd|biz|[a-z]{2})\.[a-z]{2}$/;
const IP_ADDRESS = /^[\d.]+$|^\[/;

const Text = v.pipe(v.string(), v.trim(), v.nonEmpty());

/** Nothing checks a digest here: it is the browser that downloads. */
const FILE_FACTS = {
  size: ifValid(v.pipe(v.number(), v.gtValue(0))),
  sha256: ifValid(v.pipe(v.string(), v.regex(/^[\da-f]{64}$/i), v.toLowerCase())),
};

function manifestSchema(feedBase: string) {
  const isTrusted = trustedHostsFromFeed(feedBase);
  const Address = v.pipe(
    Text,
    v.check((address) => {
      const url = parseUrl(address);
      return (
        url?.protocol === 'https:' && !url.username && !url.password && isTrusted(url.hostname)
      );
    }),
  );
  return v.object({
    version: Text,
    /** The archive. */
    downloadUrl: Address,
    ...FILE_FACTS,
    installer: ifValid(v.object({ url: Address, ...FILE_FACTS })),
    downloadPageUrl: ifValid(Address),
    releaseNotes: ifValid(Text),
    releaseDate: ifValid(Text),
  });
}

export type WinUpdateManifest = v.InferOutput<ReturnType<typeof manifestSchema>>;

/** A manifest may name the hosts of whoever owns the feed's domain, and no others. */
function trustedHostsFromFeed(feedBase: string): (host: string) => boolean {
  const feedHost = parseUrl(feedBase)?.hostname ?? '';
  if (IP_ADDRESS.test(feedHost)) return (host) => host === feedHost;
  const labels = feedHost.split('.');
  if (labels.length < 2) return () => true;
  const base = labels.slice(TWO_PART_SUFFIX.test(feedHost) ? -3 : -2).join('.');
  return (host) => host === base || host.endsWith(`.${base}`);
}

export function parseWinUpdateManifest(raw: unknown, feedBase: string): WinUpdateManifest | null {
  const { success, output } = v.safeParse(manifestSchema(feedBase), raw);
  return success ? output : null;
}

/** Gives nothing when the feed answers without a usable manifest, and fails when it can't be asked. */
export async function fetchWinUpdateManifest(feed: Connection): Promise<WinUpdateManifest | null> {
  if (!feed.base) return null;
  const call = get(`/${WIN_UPDATE_MANIFEST_FILE}`, {
    headers: { Accept: 'application/json' },
    timeoutMs: WIN_UPDATE_FETCH_TIMEOUT_MS,
  });
  try {
    const raw = await feed.send({ ...call, read: (reply) => reply.json() });
    return parseWinUpdateManifest(raw, feed.base);
  } catch (error) {
    // A host of plain files says in HTML or XML that one is missing.
    const isAnswered = isRefusalStatus(failureStatus(error)) || isApiFailure(error, 'unreadable');
    if (isAnswered) return null;
    throw error;
  }
}

/** Only a copy that came from the installer is sent to it: another would end up as two. */
export function manualDownload(
  manifest: WinUpdateManifest,
  installed: boolean,
): { url: string; size?: number | undefined } {
  if (installed && manifest.installer) return manifest.installer;
  return { url: manifest.downloadPageUrl ?? manifest.downloadUrl, size: manifest.size };
}

/** The installer leaves its uninstaller beside the program; an archive holds none. */
export function isNsisInstall(exePath: string, exists: (path: string) => boolean): boolean {
  const nameAt = exePath.lastIndexOf(exePath.includes('\\') ? '\\' : '/') + 1;
  const name = exePath.slice(nameAt).replace(/\.exe$/i, '');
  return nameAt > 0 && name !== '' && exists(`${exePath.slice(0, nameAt)}Uninstall ${name}.exe`);
}
