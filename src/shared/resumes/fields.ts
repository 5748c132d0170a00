import { fieldsOf } from '#shared/base/is-record';

/** A model has parsed the résumé, so any field may be of the wrong kind. Such a one is empty. */

export type Fields = Record<string, unknown>;

export function entries(value: unknown): Fields[] {
  return Array.isArray(value) ? value.map(fieldsOf) : [];
}

export function text(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

export function textOrFigure(value: unknown): string {
  return typeof value === 'number' ? String(value) : text(value);
}

/** The texts of a list that say something. */
export function texts(value: unknown): string[] {
  return Array.isArray(value) ? value.map(text).filter(Boolean) : [];
}
