import { isRecord } from '#shared/base/is-record';
import { defaultPrefsFor, type PrefsPatch } from '#shared/prefs/prefs';

/**
 * A change as a page asks for it; nothing when it can't be one. Values of the wrong kind are left
 * out: they would go on to the file and to every window. Fields without a default are of a kind
 * that only their reader knows.
 */
export function readPrefsPatch(value: unknown, platform: string): PrefsPatch | undefined {
  if (!isRecord(value)) return undefined;
  const patch: Record<string, unknown> = {};
  for (const [section, defaults] of Object.entries(defaultPrefsFor(platform))) {
    const changes = value[section];
    if (isRecord(defaults) && isRecord(changes)) patch[section] = fitting(changes, defaults);
  }
  return patch;
}

function fitting(changes: Record<string, unknown>, defaults: Record<string, unknown>) {
  return Object.fromEntries(
    Object.entries(changes).filter(
      ([field, value]) => isOfKind(value, defaults[field]) && survivesJson(value),
    ),
  );
}

function isOfKind(value: unknown, example: unknown): boolean {
  if (example === undefined) return true;
  // Null stands for a text that nobody has chosen yet.
  if (example === null) return value === null || typeof value === 'string';
  if (!Array.isArray(example)) return typeof value === typeof example;
  return Array.isArray(value) && value.every((item) => typeof item === typeof example[0]);
}

/** The file would hold null in place of NaN and of the infinities. */
function survivesJson(value: unknown): boolean {
  if (typeof value === 'number') return Number.isFinite(value);
  return typeof value !== 'object' || value === null || Object.values(value).every(survivesJson);
}
