import { parseUrl } from '#shared/base/parse-url';

const LINK_MAX = 2048;

/** A link that may go to the browser: the system would open others with any program. */
export function safeMeetingUrl(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > LINK_MAX) return null;
  const url = parseUrl(value.trim());
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url.href : null;
}

/** A web link as it is written, in one piece. */
export function isPlainWebLink(text: string): boolean {
  return /^https?:\/\/[^\s\p{Cc}]+$/iu.test(text);
}
