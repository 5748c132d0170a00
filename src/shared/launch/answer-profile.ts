import {
  descriptionCategory,
  jobTitleCategory,
  keywordPatterns,
  type PositionCategory,
} from '#shared/jobs/category';
import type { JobType } from '#shared/jobs/job-target';
import { t } from '#shared/text/i18n';
import {
  type AnswerDepthPreset,
  BUSINESS_DEPTH_PRESETS,
  CAMPUS_DEPTH_PRESETS,
  TECH_DEPTH_PRESETS,
} from './answer-presets';

/** Students, interns and fresh graduates are hired in other rounds, and answer otherwise. */
export const HIRING_MODES = ['campus', 'experienced'] as const;
export type HiringMode = (typeof HIRING_MODES)[number];

export const POSITION_CATEGORIES = ['tech', 'product', 'business', 'other'] as const;

export const POSITION_CATEGORY_LABELS: Readonly<Record<PositionCategory, string>> = {
  tech: '技术岗',
  product: '产品岗',
  business: '业务岗',
  other: '其他',
};

/** A finer grouping than the category, which an interview's context may name. */
const POSITION_TRACKS = ['tech', 'product', 'ops', 'design', 'data', 'other'] as const;

export type PositionTrack = (typeof POSITION_TRACKS)[number];

const CAMPUS_KEYWORDS = [
  '实习',
  '暑期',
  '日常实习',
  '应届',
  '毕业生',
  '校招',
  '秋招',
  '春招',
  'intern',
  'internship',
  'graduate',
  'fresh',
  'campus',
];
const INTERN_KEYWORDS = ['实习', '暑期', '日常实习', 'intern', 'internship'];
const GRADUATE_KEYWORDS = CAMPUS_KEYWORDS.filter((word) => !INTERN_KEYWORDS.includes(word));

/** A graduating class: "2026届" or "26届", but not "第26届". */
const CAMPUS_YEAR_PATTERN = /(?<![\d第])(?:20)?[23]\d\s*届/;
const GRADUATE_PATTERNS = [CAMPUS_YEAR_PATTERN, ...keywordPatterns(GRADUATE_KEYWORDS)];
const INTERN_PATTERNS = keywordPatterns(INTERN_KEYWORDS);

/**
 * What only experienced people are asked for: a senior title, in the first line; "3-5年开发经验" or "4 years of
 * experience"; to have led interns. One year is asked of students, too, and ten are what their mentors have.
 */
const EXPERIENCE_PATTERNS = [
  /^.*(?:高级|资深|架构师|\bsenior\b)/,
  /(?<![\d第~～–至到-])[2-9两二三四五六七八九](?: ?[-~～–至到] ?\d+)?\+? ?年(?:及?以上|[^，。；\n级]{0,12}经[验历])/,
  /(?<![\d-])[2-9]\+? years\b.{0,40}experience/,
  /带[过领]?实习生|社招/,
];

export interface HiringJob {
  readonly position: string;
  readonly jd: string;
  readonly jobType?: JobType;
}

type HiringSigns = readonly (readonly [JobType, readonly RegExp[]])[];

/** The surest first. A job for experienced people may name students in passing, but not in its title. */
const TITLE_SIGNS: HiringSigns = [
  ['INTERN', INTERN_PATTERNS],
  ['CAMPUS', GRADUATE_PATTERNS],
];
const TEXT_SIGNS: HiringSigns = [
  ['CAMPUS', [CAMPUS_YEAR_PATTERN]],
  ['SOCIAL', EXPERIENCE_PATTERNS],
  ['CAMPUS', GRADUATE_PATTERNS],
  ['INTERN', INTERN_PATTERNS],
];

export function parsePositionCategory(value: unknown): PositionCategory | null {
  return POSITION_CATEGORIES.find((category) => category === value) ?? null;
}

export function parsePositionTrack(value: unknown): PositionTrack | null {
  return POSITION_TRACKS.find((track) => track === value) ?? null;
}

/** The description only speaks where the title says nothing at all. */
export function guessPositionCategory(position: string, jd = ''): PositionCategory {
  return jobTitleCategory(position.toLowerCase()) ?? descriptionCategory(jd.toLowerCase());
}

/** How a job hires, the surest first: what it says itself, then its title, then its description. */
export function hiringTypes({ position, jd, jobType = 'UNKNOWN' }: HiringJob): JobType[] {
  const said = [...signsIn(position, TITLE_SIGNS), ...signsIn(`${position}\n${jd}`, TEXT_SIGNS)];
  return jobType === 'UNKNOWN' ? said : [jobType, ...said];
}

export function detectHiringMode(job: HiringJob): HiringMode {
  const [type = 'SOCIAL'] = hiringTypes(job);
  return type === 'SOCIAL' ? 'experienced' : 'campus';
}

export function guessStudentDepth(job: HiringJob): string {
  const type = hiringTypes(job).find((one) => one !== 'SOCIAL');
  return type === 'CAMPUS' ? 'student-fresh' : 'student-intern';
}

export function hiringModeOfDepth(depth: string): HiringMode {
  return depth.startsWith('student-') ? 'campus' : 'experienced';
}

export function depthPresets(mode: HiringMode, isTech: boolean): readonly AnswerDepthPreset[] {
  if (mode === 'campus') return CAMPUS_DEPTH_PRESETS;
  return isTech ? TECH_DEPTH_PRESETS : BUSINESS_DEPTH_PRESETS;
}

/** Says where the hiring mode comes from; empty when there is nothing to point at. */
export function campusModeHint(
  mode: HiringMode,
  modeOverride: HiringMode | null,
  position: string,
  jd: string,
): string {
  if (modeOverride) return t('interview.config.manualHint');
  const text = `${position} ${jd}`.toLowerCase();
  const hit = mode === 'campus' && CAMPUS_KEYWORDS.find((keyword) => text.includes(keyword));
  return hit ? t('interview.config.keywordHit', { hit }) : '';
}

function signsIn(text: string, signs: HiringSigns): JobType[] {
  const plain = text.toLowerCase();
  const isThere = (pattern: RegExp) => pattern.test(plain);
  return signs.flatMap(([type, patterns]) => (patterns.some(isThere) ? type : []));
}
