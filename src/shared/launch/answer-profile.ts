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
const FRESH_GRADUATE_KEYWORDS = ['应届', '毕业生', 'graduate', 'fresh'];

/** A graduating class: 2026届. */
const CAMPUS_YEAR_PATTERN = /20\d\d\s*届/;
const CAMPUS_PATTERNS = [CAMPUS_YEAR_PATTERN, ...keywordPatterns(CAMPUS_KEYWORDS)];
const GRADUATE_PATTERNS = [CAMPUS_YEAR_PATTERN, ...keywordPatterns(FRESH_GRADUATE_KEYWORDS)];

/** These titles say who is wanted, whatever students the description names. */
const SENIOR_TITLE = /高级(?!中学)|资深|架构师|\bsenior\b/i;
const INTERN_TITLE = /实习|\bintern(?:ship)?\b/i;

/**
 * "有带实习生经验者优先" and "承担实习护士带教" are said to people who have worked for years. A title says only
 * the second of it: "带货主播（实习）" is an intern.
 */
const LEADING_INTERNS = /(?:带(?!薪)|指导)[^，。；,;\n]{0,12}(?:实习|校招)/g;
const TEACHING_INTERNS = /实习(?!期)[^，。；,;\n]{0,12}带教/g;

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

/** The job's own type decides, then its title, then its description. */
export function detectHiringMode(
  position: string,
  jd = '',
  jobType: JobType = 'UNKNOWN',
): HiringMode {
  if (jobType !== 'UNKNOWN') return jobType === 'SOCIAL' ? 'experienced' : 'campus';
  const more = SENIOR_TITLE.test(position) ? '' : jd;
  return mentions(CAMPUS_PATTERNS, position, more) ? 'campus' : 'experienced';
}

export function guessStudentDepth(position: string, jd = '', jobType: JobType = 'UNKNOWN'): string {
  if (jobType === 'CAMPUS') return 'student-fresh';
  const isIntern = jobType === 'INTERN' || INTERN_TITLE.test(position);
  const isGraduate = !isIntern && mentions(GRADUATE_PATTERNS, position, jd);
  return isGraduate ? 'student-fresh' : 'student-intern';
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
  const text = jobText(position, jd);
  const hit = mode === 'campus' && CAMPUS_KEYWORDS.find((keyword) => text.includes(keyword));
  return hit ? t('interview.config.keywordHit', { hit }) : '';
}

function mentions(patterns: readonly RegExp[], position: string, jd: string): boolean {
  const text = jobText(position, jd);
  return patterns.some((pattern) => pattern.test(text));
}

function jobText(position: string, jd: string): string {
  const text = `${position}\n${jd.replace(LEADING_INTERNS, '')}`;
  return text.replace(TEACHING_INTERNS, '').toLowerCase();
}
