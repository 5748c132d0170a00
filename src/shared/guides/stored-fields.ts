import * as v from 'valibot';
import { fieldsOf } from '#shared/base/is-record';
import { type PageStorage, readStoredJson, tryToStore } from '#shared/base/page-storage';

/** Null where a page can't reach its storage. Guides then remember nothing, and work all the same. */
export type GuideStorage = PageStorage | null;

/** A field that can't be read takes nothing else with it. */
export const flag = v.fallback(v.boolean(), false);
export const wholeNumber = v.pipe(v.number(), v.integer(), v.minValue(0));
export const count = v.fallback(wholeNumber, 0);

/** For a schema whose every field has a fallback. Without a key, those are all there is. */
export function readFields<Schema extends v.GenericSchema>(
  schema: Schema,
  storage: GuideStorage,
  key: string | null,
): v.InferOutput<Schema> {
  const stored = storage && key ? readStoredJson(storage, key) : undefined;
  return v.parse(schema, fieldsOf(stored));
}

export function writeFields(storage: GuideStorage, key: string | null, fields: object): void {
  if (storage && key) tryToStore(storage, key, JSON.stringify(fields));
}
