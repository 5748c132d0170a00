import type { MatchItem, MatchResult } from '#shared/jobs/job-target';
import { entries, textOrFigure, texts } from '#shared/resumes/fields';
import { resumeOutline } from '#shared/resumes/outline';
import type { ParsedResume } from '#shared/resumes/resume';
import { sentencesIn } from '../texts/sentences';
import { termsOf } from '../texts/terms';
import { jobSections } from './jobs-sections';

/** Compares a résumé with a job's description by the words that they share, in a model's place. */

const REQUIREMENTS_MAX = 8;

/** In a chat, all requirements may stand in one line. */
const LONG_LINE = 60;

/** What is offered, or how to apply, where no heading says so. */
const NO_REQUIREMENT =
  /已隐去|https?:|截止|[月年底]薪|面议|五险|包[吃住食]|双休|有意者|^地点|\d ?元|[-~～–]\d+k/i;

/** What requirements of any trade are made of. */
const REQUIREMENT_WORDS =
  /\d|年|以上|至少|最[少低]|不[少低]于|学历|专业|相关|岗位|工作|经验|能力|熟悉|熟练|精通|掌握|使用|具有|具备|优先|要求|负责|[或与和及等有者级]|\b(least|minimum|more|than|over|years|work(ing)?|relevant|professional|experience|skills|knowledge)\b/gi;

/** The lowest first. */
const DEGREES = ['高中', '大专', '本科', '硕士', '博士'];

/** Of degrees and certificates there is no more to tell than that somebody has them. */
const SCHOOLING = /学历|专业|高中|大专|本科|硕士|博士|degree/i;
const CERTIFICATE = /[^保]证|驾照|资格|职称|[一二三四六甲乙]级|licen[cs]e|certificate/i;

/** "3年以上", "3-5年工作经验", "5+ years". */
const YEARS =
  /(?<!\d)(\d{1,2}|[一二两三四五六七八九十])(?: ?[-~～–至到] ?\d+)?\+? ?(?:年(?:以上|[^，]{0,12}经验)|years)/i;

/** "Vue3" and "Vue.js" are Vue, but CET-6 isn't CET-4. */
const VERSION = /^((?!cet)[a-z]{2,})(?:\.?js|\d+)$/;

/** Changes whenever an analysis would have to be made anew. */
export function basisOf(jd: string | null | undefined, resume: ParsedResume | undefined): string {
  return JSON.stringify([jd, resume]);
}

export function matchResume(jd: string, resume: ParsedResume): MatchResult {
  const lists: Omit<MatchResult, 'level'> = { matched: [], unstated: [], missing: [] };
  for (const requirement of requirementsOf(jd)) {
    const [list, item] = judge(requirement, resume);
    lists[list].push({ requirement, ...item });
  }
  const [met, half, lacking] = [lists.matched.length, lists.unstated.length, lists.missing.length];
  const share = (met + half / 2) / Math.max(met + half + lacking, 1);
  return { level: share >= 0.65 ? 'HIGH' : share >= 0.35 ? 'MEDIUM' : 'LOW', ...lists };
}

/** What a description asks for, then what there is to do; all of it where no heading parts them. */
export function requirementsOf(jd: string): string[] {
  const { opening, requirements, duties } = jobSections(jd);
  const headed = [...requirements, ...duties];
  const isAsked = (part: string) => !NO_REQUIREMENT.test(part);
  return (headed.length > 0 ? headed : opening)
    .flatMap((line) => (line.length > LONG_LINE ? line.split('，') : line))
    .map((line) => line.split('，').filter(isAsked).join('，'))
    .filter((line) => line.length > 2)
    .slice(0, REQUIREMENTS_MAX);
}

function judge(
  requirement: string,
  resume: ParsedResume,
): [list: Exclude<keyof MatchResult, 'level'>, Omit<MatchItem, 'requirement'>] {
  // Where the résumé doesn't say how long somebody has worked, no number of years is too many.
  const years = Number.parseInt(textOrFigure(resume.basic?.workYears), 10);
  const yearsAsked = yearsIn(requirement);
  if (yearsAsked > years) {
    return ['missing', { suggestion: '年限还差一些，准备一个能说明深度的例子' }];
  }
  if (yearsAsked > 0 && workTermsIn(requirement).size === 0) {
    return years
      ? ['matched', { evidence: `${years} 年工作经验` }]
      : ['unstated', { suggestion: '在简历里写明工作年限' }];
  }
  const tools = entries(resume.projects).flatMap(({ techStack }) => texts(techStack));
  const skills = [...texts(resume.skills), ...tools];
  const { education, experience, projects } = resumeOutline(resume);
  const schooling = education.map(({ heading }) => heading);
  const papers = [
    ...(CERTIFICATE.test(requirement) ? skills : []),
    ...(SCHOOLING.test(requirement) ? schooling : []),
  ];
  const work = [...experience, ...projects].flatMap((one) => [...one.bullets, one.heading]);
  const asked = withDegreeOf(schooling, requirement);
  const told = sentencesIn([...papers, ...work]);
  const evidence = told.find((line) => isToldIn(line, asked));
  if (evidence) return ['matched', { evidence }];
  const skill = skills.find((one) => isToldIn(one, requirement));
  if (skill) {
    const suggestion = '在经历里写清用它解决了什么问题';
    return ['unstated', { evidence: `只在技能里提到 ${skill}`, suggestion }];
  }
  return ['missing', { suggestion: '简历里没有提到，准备一个最接近的例子' }];
}

/**
 * Whether a line tells of what another one asks for: it stands there whole, or they share two terms, or all
 * that one of them has. Where tools are asked for, one of them must be told: years with Java are no years
 * with JavaScript. All words of an English text count like tools.
 */
export function isToldIn(told: string, asked: string): boolean {
  const [own, named] = [toolsIn(told), toolsIn(asked)];
  if (asked.includes(told) && own.every((tool) => named.includes(tool))) return true;

  const isChinese = /\p{Script=Han}/u.test(asked);
  const tools = isChinese ? named : [...workTermsIn(asked)];
  if (tools.length > 0) return own.some((tool) => tools.includes(tool));

  const [terms, others] = [workTermsIn(asked), workTermsIn(told)];
  const shared = [...terms].filter((term) => others.has(term)).length;
  return shared > 0 && shared >= Math.min(2, terms.size, others.size);
}

/**
 * "C++", "CET-6", and the "B2" of a driver's licence. Of single letters, only C and R are tools, and none in
 * "C端" and "R&D".
 */
function toolsIn(line: string): string[] {
  const names =
    line.toLowerCase().match(/[a-z](?:[\w.+#]|-(?=\d))*[\w+#]|(?<!\w)[cr](?![端&])/g) ?? [];
  return names.map((name) => name.replace('-', '').replace(VERSION, '$1'));
}

function workTermsIn(line: string): Set<string> {
  return termsOf(line.replace(REQUIREMENT_WORDS, ' '));
}

function yearsIn(requirement: string): number {
  const figure = YEARS.exec(requirement)?.[1]?.replace('两', '二');
  return figure ? Number(figure) || '一二三四五六七八九十'.indexOf(figure) + 1 : 0;
}

/** Who has a higher degree than the one that is asked for has that, too. */
function withDegreeOf(schooling: string[], requirement: string): string {
  const own = DEGREES.findLast((degree) => schooling.join().includes(degree));
  const lower = DEGREES.slice(0, own ? DEGREES.indexOf(own) : 0);
  const asked = lower.find((degree) => requirement.includes(degree));
  return own && asked ? requirement.replace(asked, own) : requirement;
}
