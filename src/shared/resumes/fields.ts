import { fieldsOf } from '#shared/base/is-record';
import { withoutBoldMarks } from '#shared/text/bold-words';
import { withoutRadicals } from '#shared/text/radicals';

/** A model has parsed the résumé, so any field may be of the wrong kind. Such a one is empty. */

/** A word processor has bullets in a font of its own, for which all others draw an empty box. */
const OWN_BULLET = /\p{Co}/gu;

export type Fields = Record<string, unknown>;

export function entries(value: unknown): Fields[] {
  return Array.isArray(value) ? value.map(fieldsOf) : [];
}

/** As it can be read anywhere: the marks of bold words mean nothing on paper. */
export function text(value: unknown): string {
  if (typeof value !== 'string') return '';
  return withoutRadicals(withoutBoldMarks(value)).replace(OWN_BULLET, '•').trim();
}

export function textOrFigure(value: unknown): string {
  return typeof value === 'number' ? String(value) : text(value);
}

/** The texts of a list that say something. */
export function texts(value: unknown): string[] {
  return Array.isArray(value) ? value.map(text).filter(Boolean) : [];
}
