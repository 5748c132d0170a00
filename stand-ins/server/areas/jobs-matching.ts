import type { MatchItem, MatchResult } from '#shared/jobs/job-target';
import { bullets } from '#shared/resumes/outline';
import type { ParsedResume } from '#shared/resumes/resume';

/** Compares a résumé with a job's description by the words that they share, in a model's place. */

const REQUIREMENTS_MAX = 8;

/** What a description asks for, and how a résumé says the same. */
const TOPICS: readonly [topic: string, asked: RegExp, told: RegExp][] = [
  ['前端架构', /架构/, /架构/],
  ['性能优化', /性能|加载|稳定/, /性能|首屏|耗时|虚拟列表/],
  ['带团队', /带\s*\d|带领|小组|管理/, /带 ?\d|负责人/],
  ['数据可视化', /可视化|图表/, /可视化|图表/],
  ['组件建设', /组件/, /组件/],
  ['工程化', /工程化|构建|脚手架|发布/, /工程化|构建|发布/],
];

/** Changes whenever an analysis would have to be made anew. */
export function basisOf(jd: string | null | undefined, resume: ParsedResume | undefined): string {
  return JSON.stringify([jd, resume]);
}

/** The topics of a description, and the tools that it names. */
export function demandsOf(jd: string): { name: string; isToldIn(text: string): boolean }[] {
  const tools = [...new Set(jd.match(/[A-Za-z][A-Za-z.+#]+/g))];
  return [
    ...TOPICS.filter(([, asked]) => asked.test(jd)).map(([name, , told]) => ({
      name,
      isToldIn: (text: string) => told.test(text),
    })),
    ...tools.map((name) => ({
      name,
      isToldIn: (text: string) => text.toLowerCase().includes(name.toLowerCase()),
    })),
  ];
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

function requirementsOf(jd: string): string[] {
  const lines = bullets(jd.replace(/[；;。]/g, '\n'));
  // Whatever stands before the first heading is about the company.
  const firstHeading = lines.findIndex((line) => /[：:]$/.test(line));
  return lines
    .slice(firstHeading + 1)
    .filter((line) => line.length > 5 && !/[：:]$|已隐去|https?:|截止/.test(line))
    .slice(0, REQUIREMENTS_MAX);
}

function judge(
  requirement: string,
  { basic, experience = [], projects = [], skills = [] }: ParsedResume,
): [list: Exclude<keyof MatchResult, 'level'>, Omit<MatchItem, 'requirement'>] {
  const yearsAsked = Number(/(\d+)\s*年以上/.exec(requirement)?.[1] ?? 0);
  const years = Number.parseInt(String(basic?.workYears), 10) || 0;
  if (yearsAsked > years) {
    return ['missing', { suggestion: '年限还差一些，准备一个能说明深度的项目' }];
  }
  const demands = demandsOf(requirement);
  const meets = (text: string): boolean => demands.some((demand) => demand.isToldIn(text));
  const told = [
    ...experience.map(({ description }) => description),
    ...projects.flatMap(({ achievement, description }) => [achievement, description]),
  ].flatMap((text) => bullets(text ?? ''));
  const evidence = told.find(meets);
  if (evidence) return ['matched', { evidence: evidence.replace(/。$/, '') }];

  const skill = [...skills, ...projects.flatMap(({ techStack = [] }) => techStack)].find(meets);
  if (skill) {
    const suggestion = '在经历里写清用它解决了什么问题';
    return ['unstated', { evidence: `只在技能里提到 ${skill}`, suggestion }];
  }
  if (yearsAsked > 0) return ['matched', { evidence: `${years} 年工作经验` }];
  return ['missing', { suggestion: '准备一个你研究过的方案，说清取舍' }];
}
