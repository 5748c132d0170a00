const MAX_THUMBNAIL_CHARS = 1024 * 1024;
const MAX_KEPT_CHARS = 4 * 1024 * 1024;
const MAX_KEPT_PREVIEWS = 8;

/** "/9j/" is how the first bytes of a JPEG read in Base64. */
const BASE64_JPEG = /^\/9j\/[A-Za-z0-9+/]*={0,2}$/;

/** The address under which a page may show a thumbnail; nothing for what is no small JPEG. */
export function screenshotThumbnail(raw: unknown): string | undefined {
  const isJpeg =
    typeof raw === 'string' &&
    raw.length <= MAX_THUMBNAIL_CHARS &&
    raw.length % 4 === 0 &&
    BASE64_JPEG.test(raw);
  return isJpeg ? `data:image/jpeg;base64,${raw}` : undefined;
}

/** The previews by operation, with this one as the newest and as many older ones as there is room for. */
export function retainScreenshotPreview(
  previous: ReadonlyMap<string, string>,
  id: string,
  image: string,
): Map<string, string> {
  const kept = new Map(previous);
  kept.delete(id);
  kept.set(id, image);
  let chars = [...kept.values()].reduce((sum, { length }) => sum + length, 0);
  for (const [oldest, { length }] of kept) {
    if (chars <= MAX_KEPT_CHARS && kept.size <= MAX_KEPT_PREVIEWS) break;
    kept.delete(oldest);
    chars -= length;
  }
  return kept;
}
