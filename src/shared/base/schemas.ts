import * as v from 'valibot';

/** A member that can't be read counts as not given, and doesn't cost the others. */
export const ifValid = <Schema extends v.GenericSchema>(schema: Schema) =>
  v.fallback(v.optional(schema), undefined);

export const wholeBetween = (least: number, most: number) =>
  v.pipe(v.number(), v.integer(), v.minValue(least), v.maxValue(most));

export const instantText = v.pipe(
  v.string(),
  v.check((text) => Number.isFinite(Date.parse(text))),
);
