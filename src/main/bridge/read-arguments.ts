import * as v from 'valibot';

/** Reads one value that a page has sent: a schema, or a function that gives nothing for a bad one. */
type Reader<T> = v.GenericSchema<unknown, T> | ((value: unknown) => T | undefined);

/** Every place of a list of arguments; one that may be left out holds `undefined` then. */
export type Places<Args extends readonly unknown[], All = Required<Args>> = {
  -readonly [At in keyof All]: Args[At & keyof Args];
};

export type Readers<Values> = { readonly [At in keyof Values]: Reader<Values[At]> };

/** One value for each reader, or nothing when any can't be read. Further arguments are dropped. */
export function readArguments(
  readers: readonly Reader<unknown>[],
  sent: readonly unknown[],
): unknown[] | undefined {
  const values: unknown[] = [];
  for (const [at, reader] of readers.entries()) {
    if (typeof reader === 'function') {
      const value = reader(sent[at]);
      if (value === undefined) return undefined;
      values.push(value);
    } else {
      const { success, output } = v.safeParse(reader, sent[at]);
      if (!success) return undefined;
      values.push(output);
    }
  }
  return values;
}
