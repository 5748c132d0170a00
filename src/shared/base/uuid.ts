/** Any UUID as it is usually written, in any case. */
const CANONICAL = /^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$/i;

/** One that says how it was made: a version from 1 to 8, of the usual variant. */
const VERSIONED = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-8][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

/** One that was made by chance. */
const RANDOM = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i;

export const isCanonicalUuid = (value: unknown): value is string => matches(CANONICAL, value);
export const isVersionedUuid = (value: unknown): value is string => matches(VERSIONED, value);
export const isRandomUuid = (value: unknown): value is string => matches(RANDOM, value);

/** As we make them ourselves: where one is a part of a name, each must have one spelling only. */
export const isLowerCaseRandomUuid = (value: unknown): value is string =>
  isRandomUuid(value) && value === value.toLowerCase();

function matches(form: RegExp, value: unknown): boolean {
  return typeof value === 'string' && form.test(value);
}
