import * as v from 'valibot';
import { readStoredJson, tryToStore } from '#shared/base/page-storage';
import { lastingStorage } from './lasting-storage';

/** A text that waits for the server, with all that the server may have of it already. */
const unsavedText = v.object({
  text: v.string(),
  versions: v.array(v.string()),
});
type UnsavedText = v.InferOutput<typeof unsavedText>;

export function storeUnsavedText(key: string, unsaved: UnsavedText): void {
  tryToStore(lastingStorage, key, JSON.stringify(unsaved));
}

export function readUnsavedText(key: string): UnsavedText | null {
  const read = v.safeParse(unsavedText, readStoredJson(localStorage, key));
  return read.success ? read.output : null;
}

/**
 * What to save of a text that has waited, given what the server has by now. If somebody has written it
 * anew meanwhile, that comes first, and below it the waiting one, unless all of it stands there already.
 * What makes sense `onlyWhole`, as a date, can't be joined: there the newer one stays.
 */
export function textToSave(
  text: string,
  versions: Iterable<string>,
  theirs: string,
  onlyWhole = false,
): string {
  const [here, there] = [withoutBlanks(text), withoutBlanks(theirs)];
  const isKnown = [...versions].some((version) => withoutBlanks(version) === there);
  if (isKnown || here.startsWith(there)) return text;
  if (onlyWhole || there.includes(here)) return theirs;
  // A field of a single line shows only the blank.
  return `${theirs} \n${text}`;
}

/** Servers trim texts, and have line ends of their own. */
const withoutBlanks = (text: string): string => text.replace(/\s/g, '');
