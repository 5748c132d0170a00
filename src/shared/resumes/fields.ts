import { fieldsOf } from '#shared/base/is-record';
import { withoutBoldMarks } from '#shared/text/bold-words';
import { t } from '#shared/text/i18n';
import { withoutRadicals } from '#shared/text/radicals';

/** A model has parsed the résumé, so any field may be of the wrong kind. Such a one is empty. */

/** A word processor has bullets in a font of its own, for which all others draw an empty box. */
const OWN_BULLET = /\p{Co}/gu;

/** "0 年", "无工作经验" and a mere "-", but not "0.5 年" */
const NO_YEARS =
  /^(?:0|零|暂?无|没有|未[知提填]|不详|no(?:ne)?\b|n\/a|[^\p{L}\p{N}]+$)(?!.*[1-9])/iu;

/** "6 年", "近三年", "1年以下", "2019.07 至今". "应届生" and "5年工作经验" say more than a time. */
const MERE_TIME =
  /^(?:[^\p{L}]|[零一二两三四五六七八九十半几多余年个月近约满至到今起自]|大约|将近|不[到足]|超过|以[上下内]|左右|现在|years?|months?)+$/iu;

/** "3" and "3-5" have neither. */
const UNIT_OR_YEAR = /\p{L}|\d{4}/u;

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

/** The years of work as an employer reads them; empty for none. */
export function workExperience(years: string): string {
  if (NO_YEARS.test(years)) return '';
  if (!MERE_TIME.test(years)) return years;
  return t(`jobs.resume.${UNIT_OR_YEAR.test(years) ? 'workYears' : 'workYearsFigure'}`, { years });
}
