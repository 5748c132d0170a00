/** The parsed address, or nothing when the value isn't one. */
export function parseUrl(address: unknown): URL | undefined {
  if (typeof address !== 'string') return undefined;
  try {
    return new URL(address);
  } catch {
    return undefined;
  }
}
