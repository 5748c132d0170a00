import { fieldsOf } from '#shared/base/is-record';
import { withoutBoldMarks } from '#shared/text/bold-words';

/** A model has parsed the résumé, so any field may be of the wrong kind. Such a one is empty. */

/** A word processor has bullets in a font of its own, for which all others draw an empty box. */
const OWN_BULLET = /\p{Co}/gu;

/** Many PDFs give a radical in place of the character that looks the same: no search finds "⼤数据". */
const RADICAL = /[\u2E80-\u2FDF]/g;

/** Those for which Unicode names no character, each followed by it. */
const NEWER_RADICALS =
  '⺠民⻁虎⻄西⻅见⻆角⻉贝⻋车⻓长⻔门⻘青⻙韦⻚页⻛风⻜飞⻝食⻢马⻣骨⻤鬼⻥鱼⻦鸟⻨麦⻩黄⻬齐⻮齿⻰龙';

export type Fields = Record<string, unknown>;

export function entries(value: unknown): Fields[] {
  return Array.isArray(value) ? value.map(fieldsOf) : [];
}

/** As it can be read anywhere: the marks of bold words mean nothing on paper. */
export function text(value: unknown): string {
  if (typeof value !== 'string') return '';
  return withoutBoldMarks(value).replace(OWN_BULLET, '•').replace(RADICAL, characterOf).trim();
}

export function textOrFigure(value: unknown): string {
  return typeof value === 'number' ? String(value) : text(value);
}

/** The texts of a list that say something. */
export function texts(value: unknown): string[] {
  return Array.isArray(value) ? value.map(text).filter(Boolean) : [];
}

function characterOf(radical: string): string {
  const at = NEWER_RADICALS.indexOf(radical);
  return at < 0 ? radical.normalize('NFKC') : NEWER_RADICALS.charAt(at + 1);
}
