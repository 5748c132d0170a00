import { fieldsOf } from '#shared/base/is-record';
import { entries, text as textOf } from '#shared/resumes/fields';
import type { ParsedResume } from '#shared/resumes/resume';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';

/** The server invents no figures: it writes this where only the candidate knows one. */
export const TAILOR_NUMBER_PLACEHOLDER = '【请填写真实数字】';
export const TAILOR_LINE_MAX = 1000;

export const TAILOR_LINE_STATES = ['PENDING', 'ACCEPTED', 'REJECTED', 'EDITED'] as const;

const SECTION_LABELS = new Map<string, TextKey>([
  ['experience', 'jobs.tailor.sectionExperienceFull'],
  ['projects', 'jobs.tailor.sectionProjects'],
  ['skills', 'jobs.tailor.sectionSkillsOrder'],
]);

/** A copy of a résumé with the changes that the server proposes for one job. */
export interface TailoredResume {
  /** Also its id in the library of résumés. */
  id: string;
  fileName: string;
  baseResumeId: string | null;
  /** Holds the changes only once they are final. */
  parsedData: ParsedResume;
  tailor: { lines: TailorLine[]; finalizedAt: string | null };
  /** For all lines together. */
  rephraseLimit: number;
}

/** One proposed change. */
export interface TailorLine {
  id: string;
  section: 'experience' | 'projects' | 'skills';
  /** The place of the entry within its section. */
  index: number;
  field: string;
  original: string;
  suggested: string;
  reason: string;
  state: (typeof TAILOR_LINE_STATES)[number];
  /** The candidate's own text; only an edited line has one. */
  edited?: string;
  rephraseCount?: number;
}

export type LineVerdict = Pick<TailorLine, 'id' | 'state' | 'edited'>;

export interface TailorSaveRequest {
  lines: LineVerdict[];
  finalize?: true;
}

interface TextPiece {
  text: string;
  placeholder: boolean;
}

type Lines = readonly TailorLine[];

export function splitPlaceholders(text: string): TextPiece[] {
  return text
    .split(TAILOR_NUMBER_PLACEHOLDER)
    .flatMap((segment, at) => [
      ...(at > 0 ? [{ text: TAILOR_NUMBER_PLACEHOLDER, placeholder: true }] : []),
      ...(segment ? [{ text: segment, placeholder: false }] : []),
    ]);
}

/** Placeholders count from 0, among those that the text still has. */
export function fillPlaceholder(text: string, index: number, value: string): string {
  let at = 0;
  return text.replaceAll(TAILOR_NUMBER_PLACEHOLDER, (placeholder) => {
    const isWanted = at++ === index;
    return (isWanted && value.trim()) || placeholder;
  });
}

/** What the line shows: the candidate's own text to the letter, and a model's without its marks. */
export function currentText({ state, edited, suggested }: TailorLine): string {
  return (state === 'EDITED' && edited) || textOf(suggested);
}

/** The own text lacks fewer figures than the proposal: filled in, or left out with their words. */
export function isFilledIn(line: TailorLine): boolean {
  const pieces = (text: string) => text.split(TAILOR_NUMBER_PLACEHOLDER).length;
  return pieces(currentText(line)) < pieces(line.suggested);
}

/** What the line puts into the résumé; null where the old text stays. */
export function finalText({ state, edited, suggested }: TailorLine): string | null {
  if (state === 'ACCEPTED') return suggested;
  return (state === 'EDITED' && edited?.trim()) || null;
}

export function hasFinalText(lines: Lines): boolean {
  return lines.some((line) => finalText(line) !== null);
}

export function unfilledLineIds(lines: Lines): string[] {
  return lines
    .filter((line) => finalText(line)?.includes(TAILOR_NUMBER_PLACEHOLDER))
    .map(({ id }) => id);
}

export function canFinalize(lines: Lines): boolean {
  return hasFinalText(lines) && unfilledLineIds(lines).length === 0;
}

export function processedCount(lines: Lines): number {
  return lines.filter(({ state }) => state !== 'PENDING').length;
}

export function rephraseRemaining(lines: Lines, limit: number): number {
  const used = lines.reduce((sum, { rephraseCount = 0 }) => sum + rephraseCount, 0);
  return Math.max(limit - used, 0);
}

export function verdictOf({ id, state, edited = '' }: TailorLine): LineVerdict {
  return state === 'EDITED' ? { id, state, edited } : { id, state };
}

export function saveBody(lines: Lines): LineVerdict[] {
  return lines.map(verdictOf);
}

/** Whether the candidate has said the same of this line in another list of them. */
export function hasSameVerdictIn(others: Lines, line: TailorLine): boolean {
  const other = others.find(({ id }) => id === line.id);
  return other?.state === line.state && verdictOf(other).edited === verdictOf(line).edited;
}

export function linesDirty(local: Lines, saved: Lines): boolean {
  return local.length !== saved.length || !local.every((line) => hasSameVerdictIn(saved, line));
}

/** Whether the server has worded the line anew since it was `earlier`, be it in the same words. */
export function isRewordedSince(earlier: TailorLine, line: TailorLine): boolean {
  const more = (line.rephraseCount ?? 0) - (earlier.rephraseCount ?? 0);
  return more > 0 || (more === 0 && line.suggested !== earlier.suggested);
}

/** Only this one line is the server's: all others may hold changes that aren't saved. */
export function mergeRephrased(local: Lines, server: Lines, lineId: string): TailorLine[] {
  const rephrased = server.find(({ id }) => id === lineId);
  return local.map((line) => (line.id === lineId && rephrased ? rephrased : line));
}

/** "工作经历 · 青禾网络 前端工程师" */
export function lineLabel({ section, index }: TailorLine, parsedData: unknown): string {
  const key = SECTION_LABELS.get(section);
  const label = key ? t(key) : '';
  if (section === 'skills') return label;
  const { experience, projects } = fieldsOf(parsedData);
  const entry = entries(section === 'experience' ? experience : projects)[index] ?? {};
  const names = section === 'experience' ? [entry.company, entry.title] : [entry.name];
  return joinPresent([label, joinPresent(names.map(textOf), ' ')]);
}
