import type { MatchItem, MatchResult } from '#shared/jobs/job-target';
import { entries, text, textOrFigure, texts } from '#shared/resumes/fields';
import { bullets } from '#shared/resumes/outline';
import type { ParsedResume } from '#shared/resumes/resume';
import { joinPresent } from '#shared/text/join-present';
import { jobSections } from './jobs-sections';
import { termsOf } from './knowledge-answers/excerpts';

/** Compares a résumé with a job's description by the words that they share, in a model's place. */

const REQUIREMENTS_MAX = 8;
const LONG_LINE = 40;

/** What is offered, or how to apply, where no heading says so. */
const NO_REQUIREMENT =
  /已隐去|https?:|截止|不限(?!于)|[月年底]薪|面议|五险|包[吃住食]|双休|有意者|^地[点址]|\d ?元|[-~～–—] ?\d+ ?k\b/i;

/** What requirements of any trade are made of. */
const EMPTY_WORDS =
  /\d|年|以上|学历|专业|相关|工作|经验|能力|熟悉|熟练|精通|掌握|了解|使用|具有|具备|持有|优先|要求|负责|[或与和及等有者级]|\b(years?|experience|strong|good|skills?|knowledge)\b/gi;

/** The lowest first. */
const DEGREES = ['高中', '大专', '本科', '硕士', '博士'];

/** Who has studied a trade needn't have worked in it. */
const SCHOOLING = /学历|专业|毕业|高中|大专|本科|硕士|博士|degree/i;

/** There is no more to tell of one than that somebody has it. */
const CERTIFICATE = /证书|[证照](?:，|$)|资格|职称|[一二三四六甲乙]级|licen[cs]e|certifi/i;

/** "3年以上", "3-5年工作经验", "5+ years". */
const YEARS =
  /(?<!\d)(\d{1,2}|[一二两三四五六七八九十])( ?[-~～至到] ?\d+)?\+? ?(年[^，]{0,12}(以上|经验)|years?)/i;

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
  return (headed.length > 0 ? headed : opening)
    .flatMap((line) => {
      const parts = line.split('，').filter((part) => !NO_REQUIREMENT.test(part));
      const whole = parts.join('，');
      // In a chat, all requirements may stand in one line.
      return whole.length > LONG_LINE ? parts : whole;
    })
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
  if (yearsAsked > 0 && years >= yearsAsked && subjectOf(requirement).size === 0) {
    return ['matched', { evidence: `${years} 年工作经验` }];
  }
  const skill = skillsIn(resume).find((one) => isToldIn(one, requirement));
  if (skill && CERTIFICATE.test(skill) && CERTIFICATE.test(requirement)) {
    return ['matched', { evidence: skill }];
  }
  const schooling = SCHOOLING.test(requirement) ? schoolingIn(resume) : [];
  const asked = withDegreeOf(schooling, requirement);
  const evidence = [...schooling, ...workIn(resume)].find((line) => isToldIn(line, asked));
  if (evidence) return ['matched', { evidence }];
  if (skill) {
    const suggestion = '在经历里写清用它解决了什么问题';
    return ['unstated', { evidence: `只在技能里提到 ${skill}`, suggestion }];
  }
  return ['missing', { suggestion: '简历里没有提到，准备一个最接近的例子' }];
}

/**
 * Whether a line tells of what another one asks for: they share two terms, or all that one of them has.
 * Where tools are asked for, one of them must be told: years with Java are no years with React. All words
 * of an English text count like tools.
 */
export function isToldIn(told: string, asked: string): boolean {
  const isChinese = /\p{Script=Han}/u.test(asked);
  const tools = isChinese ? toolsIn(asked) : [...subjectOf(asked)];
  if (tools.length > 0) {
    return asked.includes(told) || toolsIn(told).some((tool) => tools.includes(tool));
  }
  const [terms, others] = [subjectOf(asked), subjectOf(told)];
  const shared = [...terms].filter((term) => others.has(term)).length;
  return shared > 0 && shared >= Math.min(2, terms.size, others.size);
}

/** "Node.js", "C++", and the "B2" of a driver's licence. */
function toolsIn(line: string): string[] {
  return line.toLowerCase().match(/[a-z][\w.+#]*[\w+#]/g) ?? [];
}

function subjectOf(line: string): Set<string> {
  return termsOf(line.replace(EMPTY_WORDS, ' '));
}

function yearsIn(requirement: string): number {
  const figure = YEARS.exec(requirement)?.[1]?.replace('两', '二');
  return figure ? Number(figure) || '一二三四五六七八九十'.indexOf(figure) + 1 : 0;
}

/** Who has a higher degree than the one that is asked for has that, too. */
function withDegreeOf(schooling: string[], requirement: string): string {
  const asked = DEGREES.find((degree) => requirement.includes(degree));
  const own = DEGREES.findLast((degree) => schooling.join().includes(degree));
  const isHigher = asked && own && DEGREES.indexOf(own) > DEGREES.indexOf(asked);
  return isHigher ? requirement.replace(asked, own) : requirement;
}

function schoolingIn({ education }: ParsedResume): string[] {
  return entries(education).map((one) =>
    joinPresent([one.school, one.major, one.degree].map(text)),
  );
}

function workIn({ experience, projects }: ParsedResume): string[] {
  return [
    ...entries(experience).flatMap((one) => [
      one.description,
      joinPresent([one.company, one.title].map(text)),
    ]),
    ...entries(projects).flatMap((one) => [one.achievement, one.description, one.name]),
  ].flatMap((one) => bullets(text(one).replace(/[；;。]/g, '\n')));
}

function skillsIn({ skills, projects }: ParsedResume): string[] {
  return [...texts(skills), ...entries(projects).flatMap(({ techStack }) => texts(techStack))];
}
