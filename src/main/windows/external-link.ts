import { parseUrl } from '#shared/base/parse-url';

const MAX_LENGTH = 2048;
const PROTOCOLS = ['http:', 'https:', 'mailto:'];

type ExternalLink = { ok: true; address: string } | { ok: false; error: string };

/** Whether a page may hand this address to the operating system, which would also run programs. */
export function readExternalLink(url: unknown): ExternalLink {
  if (typeof url !== 'string' || url.length > MAX_LENGTH) return refuse('invalid url');
  const parsed = parseUrl(url);
  if (!parsed) return refuse('malformed url');
  const { protocol, href } = parsed;
  return PROTOCOLS.includes(protocol)
    ? { ok: true, address: href }
    : refuse(`protocol ${protocol} not allowed`);
}

function refuse(error: string): ExternalLink {
  return { ok: false, error };
}
