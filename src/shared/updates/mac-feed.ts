import type { UpdateInfo } from './update-state';

export const MAC_FEED_FILE = 'latest-mac.yml';

/** The two members of the feed that a development build shows. Releases leave it to the client. */
export function readMacFeed(yaml: string): UpdateInfo | null {
  const version = /^version:\s*(\S+)/m.exec(yaml)?.[1];
  if (!version) return null;
  const block = /^releaseNotes:\s*\|.*\r?\n([\s\S]*?)(?=^\S|$(?![\s\S]))/m.exec(yaml)?.[1] ?? '';
  return { version, releaseNotes: block.replace(/^ {2}/gm, '').trim() || null };
}
