import type { MatchItem, MatchResult } from '#shared/jobs/job-target';
import { entries, textOrFigure, texts } from '#shared/resumes/fields';
import { resumeOutline } from '#shared/resumes/outline';
import type { ParsedResume } from '#shared/resumes/resume';
import { partSkills } from '#shared/resumes/skill-lines';
import { sentencesIn } from '../texts/sentences';
import { termsOf } from '../texts/terms';
import { jobSections } from './jobs-sections';

/** Compares a résumé with a job's description by the words that they share, in a model's place. */

const REQUIREMENTS_MAX = 15;

/** In a chat, all requirements may stand in one line. */
const LONG_LINE = 60;

/** What is offered, or how to apply, where no heading says so; and what no résumé is judged by. */
const NO_REQUIREMENT =
  /已隐去|https?:|截止|[月年底]薪|面议|五险|包[吃住食]|双休|有意者|投递|^地点|\d ?元|工资\P{L}*\d|[-~～–]\d+k|招.{0,12}\d ?[人名]|应届|不限(?!于)|年龄(?!段)|有限公司$|\bltd$|^\P{L}+岁(以[上下])?$|初中(及?以上)?(学历|文化|毕业)/iu;

/** "，有主班经验优先" is a demand of its own; "，核对单据" belongs to the duty before it. */
const OWN_DEMAND =
  /，(?=要求|[有懂熟]|[管做带]过|精通|掌握|具[有备]|持有|会(?![计议员])|能(?![源耗])|[^，]*(?:经验|学历|优先|加分))/;

const ATTITUDE =
  /[爱耐细信恒]心|责任[心感]|上进|功底|(沟通|表达|学习|协[调作]|抗压|思维).{0,4}能力|能力[较很]?[强好]|工作压力|抗压|吃苦|耐劳|认真负责|工作.{0,3}认真|踏实|勤[快劳奋]|性格|热爱|(?<![^，、\s心])喜欢|团队(合作|协作|精神|意识)|执行力|亲和力|服从|[能可]够?(适应|接受|承受)|[夜倒加]班|出差|轮岗|愿意|感兴趣|身体健康|品[行德]|communication skills|team player|self-motivated|attention to detail/i;

/** What requirements of any trade are made of. */
const REQUIREMENT_WORDS =
  /\d|每[天日周月季年]|[二两三四五六七八九十几]?个月|年|以上|至少|最[少低]|不[少低]于|学历|专业|相关|岗位|工作|经验|能力|能?(?:适应|接受)|公司|届|毕业(?!班|设计|论文)生?|全日制|统招|熟悉|熟练|精通|掌握|使用|具有|具备|优先|要求|负责|[或与和及等有者级]|\b(least|minimum|more|than|over|years|work(ing)?|relevant|professional|experience|skills|knowledge|degree|related|field)\b/gi;

/** The lowest first. */
const DEGREES = [
  /高中/,
  /中专/,
  /大专|专科/,
  /本科|学士|bachelor|\bb\.?(sc|a|eng)\b/i,
  /硕士|master|\bm\.?(sc|b?a|eng)\b/i,
  /博士|ph\.?d/i,
];

/** "大专以上，财会专业", but neither "带过高中毕业班" nor "提供专业的服务" */
const SCHOOLING =
  /学[历位]|专业(?=$|[，者]|优先|毕业|背景)|(高中|[中大]专|本科|硕士|博士)(?=$|[，者]|[及或]?以上|优先)|degree/i;
const CERTIFICATE =
  /(?<![保凭验论取求])证(?![券明据实])|驾照|会开车|资格|职称|注册.{1,9}师|[初中]级.{0,9}师|[一二三四六甲乙]级(?!医院|甲等医|市场|代理|城市)|cet|licen[cs]e|certificat/i;

/** Who has passed "CET-6" doesn't lack "英语可作为工作语言". */
const ENGLISH = /英[语文]|cet|english/i;

/** What stands around the name of a certificate. */
const CERTIFICATE_WORDS =
  /证书?|[驶照]|职称|资格|执业|从业|大学|考试|通过|取得|持有?|具[有备]|相[关应]|以上|优先|要求|必须|[有者及或的]|\b(an?|valid|current|have|hold|licen[cs]e|certificat\w+|required|preferred|plus)\b/gi;

/** "电工证或焊工证" and "英语四级或六级", but not "初级或中级会计师", whose first half names nothing. */
const OR_CERTIFICATE = /(?<=[证书师照\w]|四级)或/;

/** "C1", "四级" */
const LEVEL = /[\d一二三四六甲乙]/;

/** "希望往团队管理方向发展" tells of nothing that somebody has done. */
const WISH = /希望|期[望待]|兴趣|打算|争取|目标是|计划[今明后考]/;

/** "注册会计师（已过 3 科）" */
const UNFINISHED = new RegExp(`${WISH.source}|备考|在考|报名|过.{0,30}[科门]`);

/** They stand behind a degree, and may name other subjects and degrees. */
const COURSES = /；[^；]*(课|主修|course).*/i;

/** "3年以上", "3-5年工作经验", "5+ years". */
const YEARS =
  /(?<!\d)(\d{1,2}|[一二两三四五六七八九十])(?: ?[-~～–至到] ?\d+)?\+? ?(?:年(?:以上|[^，]{0,12}经验)|years)/i;

/** "Vue3" and "Vue.js" are Vue, but CET-6 isn't CET-4. */
const VERSION = /^((?!cet)[a-z]{2,})(?:\.?js|\d+)$/;

/** "负责收货、上架、盘点和叉车作业" */
const TASKS = /^(?:负责)?((?:\p{Script=Han}{2}、)+\p{Script=Han}{2})(?=$|[，和及])/u;

/** Whoever uses one of its programs uses "办公软件". A "back office" or "London office" is none. */
const OFFICE =
  /办公软件|[做作]表格|电子表格|(?:(?<![a-z][ -]?)|(?<=microsoft |ms ))office(?! ?[a-z])/g;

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
  const all = met + half + lacking;
  // A description that asks for nothing is no poor match.
  const share = all > 0 ? (met + half / 2) / all : 0.5;
  return { level: share >= 0.65 ? 'HIGH' : share >= 0.35 ? 'MEDIUM' : 'LOW', ...lists };
}

/** What a description asks for, then what there is to do; all of it where no heading parts them. */
export function requirementsOf(jd: string): string[] {
  const { opening, requirements, duties } = jobSections(jd);
  const isHeaded = requirements.length + duties.length > 0;
  const asked = (line: string) =>
    line
      .split('，')
      .filter((part) => !NO_REQUIREMENT.test(part))
      .join('，');
  const demands = (isHeaded ? requirements : opening).map(asked).flatMap(demandsIn);
  return [...demands, ...duties.map(asked)]
    .flatMap((line) => (line.length > LONG_LINE ? line.split('，') : line))
    .filter((line) => line.length > 2)
    .slice(0, REQUIREMENTS_MAX);
}

function demandsIn(line: string): string[] {
  const provable = line.split('，').filter((part) => !isAttitude(part));
  return provable.length > 0 ? provable.join('，').split(OWN_DEMAND) : [line];
}

/** Nobody lacks one for not having written it down. */
export function isAttitude(requirement: string): boolean {
  return ATTITUDE.test(requirement);
}

/** What is proven by a document, and not by work. */
export function isPaper(text: string): boolean {
  return SCHOOLING.test(text) || CERTIFICATE.test(text);
}

type Judgement = [list: Exclude<keyof MatchResult, 'level'>, Omit<MatchItem, 'requirement'>];

const MISSING: Judgement = ['missing', { suggestion: '简历里没有提到，准备一个最接近的例子' }];
const UNPROVEN: Judgement = ['unstated', { suggestion: '准备一个能说明它的例子' }];

function judge(requirement: string, resume: ParsedResume): Judgement {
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
  const { education, experience, projects } = resumeOutline(resume);
  if (SCHOOLING.test(requirement)) {
    return judgeSchooling(
      requirement,
      education.map(({ heading }) => heading.replace(COURSES, '')),
    );
  }
  const tools = entries(resume.projects).flatMap(({ techStack }) => texts(techStack));
  const own = partSkills(texts(resume.skills));
  const skills = sentencesIn([...own.skills, own.said, ...tools]);
  const work = [...experience, ...projects].flatMap((one) => [...one.bullets, one.heading]);
  if (CERTIFICATE.test(requirement)) {
    const named = sentencesIn(work).filter((line) => CERTIFICATE.test(line));
    return judgeCertificate(requirement, [...skills, ...named]);
  }

  const told = sentencesIn(work);
  // One of "法务或律师" is enough.
  const asked = requirement.split('或');
  const evidence = told.find((line) => asked.some((one) => isToldIn(line, one)));
  if (evidence) return ['matched', { evidence }];
  if (isAttitude(requirement)) return UNPROVEN;
  const isRelated = /经[历验]/.test(requirement) ? sharesTerm : sharesTask;
  const related = told.find((line) => isRelated(line, requirement));
  if (related) return ['unstated', { evidence: related, suggestion: '写清在哪里做的、做了多久' }];
  const skill = skills.find(
    (one) => isToldIn(one, requirement) || (ENGLISH.test(requirement) && ENGLISH.test(one)),
  );
  if (!skill) return MISSING;
  // What somebody says of themselves is no skill, but may name a tool.
  const isOpinion = own.said.includes(skill) && skill.includes('，');
  if ((isOpinion && toolsIn(requirement).length === 0) || UNFINISHED.test(skill)) return UNPROVEN;
  const suggestion = '在经历里写清用它解决了什么问题';
  return ['unstated', { evidence: `只在技能里提到 ${skill}`, suggestion }];
}

/** Whoever has a higher degree has the one that is asked for. Which subjects are related, no word tells. */
function judgeSchooling(requirement: string, studies: string[]): Judgement {
  const asked = DEGREES.findIndex((degree) => degree.test(requirement));
  const own = DEGREES.findLastIndex((degree) => degree.test(studies.join()));
  if (own < 0) return ['unstated', { suggestion: '在简历里写明学历' }];
  if (asked > own) return MISSING;
  const subjects = DEGREES.reduce((text, degree) => text.replace(degree, ' '), requirement)
    .split(/[，、或]/)
    .filter((subject) => workTermsIn(subject).size > 0);
  const fitting = studies.filter((study) =>
    subjects.length > 0
      ? subjects.some((subject) => isToldIn(study, subject))
      : DEGREES[own]?.test(study),
  );
  const [evidence = studies.join('；')] = fitting;
  if (fitting.length > 0) return ['matched', { evidence }];
  return ['unstated', { evidence, suggestion: '核对专业是否对口' }];
}

/** Only what names a certificate proves one, and "小学教师资格证" is none for "初中". */
function judgeCertificate(requirement: string, told: string[]): Judgement {
  const papers = told.flatMap(listedIn).filter((one) => partsOfName(one).length > 0);
  const name = partsOfName(requirement);
  const found = listedIn(requirement).map((asked) => {
    const names = asked.split(OR_CERTIFICATE).map(partsOfName);
    return papers.find((one) => !UNFINISHED.test(one) && names.some((any) => isNamedIn(one, any)));
  });
  if (found.every(Boolean)) return ['matched', { evidence: [...new Set(found)].join('、') }];
  const kind = name.filter((part) => !LEVEL.test(part));
  const similar =
    papers.find((one) => isNamedIn(one, kind)) ??
    papers.find((one) => isToldIn(nameIn(one), nameIn(requirement))) ??
    // "有从业资格证" names none.
    (name.length === 0 && told.flatMap(listedIn).find((one) => isToldIn(one, requirement)));
  if (similar) {
    return ['unstated', { evidence: similar, suggestion: '核对名称和级别是否符合要求' }];
  }
  return MISSING;
}

/** "MySQL（主从、分库）" is one thing. */
export function listedIn(line: string): string[] {
  return line.split(/、(?![^（(]{0,30}[）)])/);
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

function sharesTerm(told: string, asked: string): boolean {
  const terms = workTermsIn(asked);
  return toolsIn(asked).length === 0 && [...workTermsIn(told)].some((term) => terms.has(term));
}

/** In Chinese, what is done stands last: "每月组织盘点". */
function sharesTask(told: string, asked: string): boolean {
  const tasks = TASKS.exec(told)?.[1]?.split('、') ?? [];
  return asked.split(/[，、和]/).some((part) => tasks.some((task) => part.endsWith(task)));
}

/**
 * "C++", "CET-6", and the "B2" of a driver's licence. Of single letters, only C and R are tools, and none in
 * "C端" and "R&D".
 */
function toolsIn(line: string): string[] {
  const text = line.toLowerCase().replace(OFFICE, '$& word excel ppt wps');
  const names = text.match(/[a-z](?:[\w.+#]|-(?=\d))*[\w+#]|(?<!\w)[cr](?![端&])/g) ?? [];
  return names.map((name) => name.replace('-', '').replace(VERSION, '$1'));
}

function workTermsIn(line: string): Set<string> {
  return termsOf(line.replace(REQUIREMENT_WORDS, ' '));
}

function isNamedIn(paper: string, name: string[]): boolean {
  const own = partsOfName(paper);
  return name.length > 0 && name.every((part) => own.includes(part));
}

/** Its characters, since "会计师（中级）" is "中级会计师", too; and whole words, such as "C1" and "PMP". */
function partsOfName(certificate: string): string[] {
  return nameIn(certificate).match(/[a-z][a-z\d]+|\p{Script=Han}/gu) ?? [];
}

function nameIn(certificate: string): string {
  return certificate
    .toLowerCase()
    .replace('会开车', '驾照')
    .replace(/cet-?([46])/, (_, level) => (level === '4' ? '英语四级' : '英语六级'))
    .replace(CERTIFICATE_WORDS, ' ')
    .trim();
}

function yearsIn(requirement: string): number {
  const figure = YEARS.exec(requirement)?.[1]?.replace('两', '二');
  return figure ? Number(figure) || '一二三四五六七八九十'.indexOf(figure) + 1 : 0;
}
