import type { ParsedResume } from '#shared/resumes/resume';
import { isListed, longestOf, withoutLineBreaks } from '../texts/printed-text';

/**
 * Reads a résumé by its usual headings and its periods, in a model's place. Each part of these rules is there
 * for a résumé in `read-resumes.txt`.
 */

/** The first section that has a heading counts: "..经历" leaves "教育经历" to those above it. */
const HEADINGS = {
  person:
    '(个人|基本)(信息|资料|情况)|联系方式|求职意向|(personal|contact) (information|details)|contact',
  education:
    '(教育|学习|学历)(背景|经历)|教育培训|学历|(education(al)?|academic) background|education',
  projects:
    '项目(经历|经验)|科研项目|(校园|校内|社团)(经历|活动|实践)|学生工作|((personal|academic) )?projects|project experience',
  skills:
    '(专业|职业|个人|核心|证书)?技能(特长|专长|证书|兴趣|清单|其他)*|(专业|语言|计算机)能力|外语水平|个人特长|((technical|key|professional|additional|computer|it) )?skills|core competencies',
  other:
    '(自我|个人|核心)(评价|简介|介绍|优势|总结|鉴定)|(所获|在校)?(荣誉|获奖|奖项)(奖项|奖励|证书|情况|经历)?|(职业|专业)?(资格)?证书|(职业|专业)资格|培训经历|(教学|科研)成果|(兴趣|爱好|特长)+|语言|其他(信息)?|((professional|personal|career) )?(summary|profile|statement|objective)|about me|certificat(ion|e)s|licen[cs]es|languages|awards|honou?rs|publications|interests|hobbies|references|additional information',
  experience:
    '(主要|社会|实习|工作)?..经历|(工作|实习|教学)经验|教育实习(经历)?|社会实践|志愿服务|((work|professional|relevant|teaching|volunteer|clinical|research|internship) )?experience|(work|career|employment) history|employment|internships?|volunteer work',
};
type Section = keyof typeof HEADINGS;

/**
 * Its first words, behind signs or a number such as "一、", and what stands beside them. English ones begin with
 * a capital: "skills" may be the end of a sentence in the line above, and "IT skills" one of somebody's skills.
 */
const HEADING_LINE =
  /^(?!.*\b(?:IT|Computer) skills$)(?:\P{L}|\p{L}、)*(\p{Script=Han}[\p{Script=Han}/]*|[A-Z][A-Za-z/]*(?: (?:& )?[A-Za-z]+)*)(.*)/u;

/** The title of the whole, the numbers of pages, and what stands above the columns of a table. */
const MARGIN =
  /^((个人|求职)?简历( ?resume)?|(personal )?resume|curriculum vitae|第 ?\d ?页.*|(起止)?时间\s\D*)$/i;

/** "陈 静" and "工 作 经 历" are spread to look better. */
const SPREAD = /(?<=(?<!\p{Script=Han})\p{Script=Han})\s+(?=\p{Script=Han}(?!\p{Script=Han}))/gu;

const NAMED = /(?<=姓名[：\s]{1,5})\p{Script=Han}{2,4}/u;
/** In English, each word of it begins with a capital. */
const NAME = /^(\p{Script=Han}{2,4}(?![\p{L}：])|(\p{Lu}[^\s:]*(?!\S) ?){2,})/mu;
/** Ten digits at least, neither of dates ("1994.06 138…", "2015-03-2018-02") nor of a QQ number or address. */
const PHONE =
  /(?<!\d[./-]?|QQ\W{0,3})(?!(19|20)\d{2,4}\b)[+(]{0,2}\d([ ()-]{0,2}\d){9,13}(?![\d@])/i;
const EMAIL = /[\w.+-]{1,64}@[\w.-]+/;
/** "8年工作经验", "工作年限：7年" and "5+ years in sales", but not "1996年3月" and "连续3年获评". */
const YEARS = /(?<!\d)\d{1,2}(?=\+? ?(years|年(以上|\p{L}{0,12}经验|(?!\p{Script=Han}))))/u;
/** What employers ask of a person, beside name and contacts. "男装" and "女装" are none of it. */
const FACTS =
  /[男女岁](?!\p{L})|年(以上)?(工作)?经验(?!\p{Script=Han})|^工作(年限|经验\P{L}+年(以上)?$)|籍贯|民族(?!\p{Script=Han})|出生|年龄|婚姻|政治面貌|现居|意向|期望|^薪资/u;
/** What stays beside a fact: a link, or a list of what somebody can do. */
const KEPT = /\/\/|\.[a-z]+\/|^(?!.*(意向|期望)).*、/i;

const MONTH = '(jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]{0,6}\\.? ';
const DATE = `((\\d\\d?/|${MONTH})?(19|20)\\d\\d( ?[年./-] ?\\d{0,2} ?月?|[01]\\d)?)`;
const PERIOD = new RegExp(`${DATE} ?(to|[\\p{Pd}~～至到]+) ?(${DATE}|至?今|now|present)`, 'iu');

const TITLE =
  /([师员长士任]|经理|助理|主管|总监|顾问|代表|engineer|developer|designer|manager|analyst|assistant|teacher|nurse|chef|intern|accountant|driver|executive|representative)(?![\p{L}：])/iu;
const DEGREE =
  /博士|硕士|学士|本科|大专|中专|\b(ph\.?d|[bm]\.?(a|s|sc|ba|eng|tech)|bachelor|master|diploma)\b/i;

/**
 * A tab stands in place of the period, perhaps behind its bracket or before its colon. A label such as "职位："
 * parts names, too, and a blank parts Chinese ones. "Java 工程师" is one name, and English names have blanks.
 */
const BETWEEN_NAMES = /[（(]?[\t|｜·•,]:?|\s{2,}|\s\p{Pd}|\p{L}*：|(?<=[\p{Script=Han}）])\s/u;
/** Signs between brackets part nothing: "MySQL（主从、分库）". */
const BETWEEN_SKILLS = /[；、,，|](?![^（(]{0,30}[）)])/;

export function readResume(text: string, isPrinted: boolean): ParsedResume {
  const lines = text
    .split('\n')
    // Many blanks push a date to the right, and would make the line as long as a sentence.
    .map((line) => line.trim().replace(SPREAD, '').replace(/ {3,}/g, '  '))
    .filter(Boolean);
  const { person, education, experience, projects, skills, other } = sectionsOf(lines);
  const name = found(NAMED, lines.join('\n')) || found(NAME, person.join('\n'));
  const phone = found(PHONE, text);
  const email = found(EMAIL, text);
  const years = found(YEARS, [...person, ...other].join('\n'));

  const longest = isPrinted ? longestOf(lines) : Number.POSITIVE_INFINITY;
  const described = (below: string[]) => withoutLineBreaks(below, longest).join('\n');
  const studies = entriesOf(education, (names) => names.filter((one) => DEGREE.test(one)));
  const isSorted = [education, experience, projects, skills, other].some(({ length }) => length);
  const about = isSorted ? withoutFacts(person, [name, phone, email]) : person;
  const rest = [...about, ...other, ...studies.flatMap(({ below }) => below)];

  return {
    basic: { name, phone, email, workYears: years && `${years} 年` },
    education: studies.map(({ names: [school = '', ...majors], roles, period }) => ({
      school,
      major: majors.join(' '),
      degree: roles.join(' '),
      period,
    })),
    experience: entriesOf(experience, titlesIn).map(({ names, roles, period, below }) => ({
      company: names.join(' '),
      title: roles.join(' '),
      period,
      description: described(below),
    })),
    projects: [
      ...entriesOf(projects, titlesIn).map(({ names, roles, period, below }) => ({
        name: names.join(' '),
        role: roles.join(' '),
        period,
        // Of a project, only its achievement is rewritten for a job.
        achievement: described(below),
      })),
      ...(rest.length > 0 ? [{ description: described(rest) }] : []),
    ],
    // Sentences stay whole.
    skills: withoutLineBreaks(skills, longest).flatMap((line) =>
      partsOf(line, /^\P{L}*(熟|精通|掌握|了解|擅长)|。/u.test(line) ? '；' : BETWEEN_SKILLS),
    ),
  };
}

function sectionsOf(lines: string[]): Record<Section, string[]> {
  const all = { person: [], education: [], experience: [], projects: [], skills: [], other: [] };
  const lastDated = lines.findLastIndex((line) => PERIOD.test(line));
  let current: string[] = all.person;
  for (const [at, line] of lines.entries()) {
    const { section, entry } = headingIn(line, at < lastDated);
    if (section) current = all[section];
    if (entry && !MARGIN.test(entry)) current.push(entry);
  }
  return all;
}

/**
 * Without a section, the line is an entry as a whole. So is "专业技能：Excel" while jobs or studies follow: it
 * belongs to a form, or to the job above it.
 */
function headingIn(line: string, hasDatedBelow: boolean): { section?: Section; entry: string } {
  const [, words = '', beside = ''] = HEADING_LINE.exec(line) ?? [];
  const section = sectionCalled(words);
  if (!section) return { entry: line };
  const entry = beside.replace(/^[\s：:】\]|｜/\p{Pd}]+/u, '');
  const hasColon = /^\s?[：:]/.test(beside);
  const isRemark = /^[（(][^）)]*[）)]$/.test(entry);
  // "技能证书（驾驶证C1）" is an entry, too.
  if (isRemark && /skills|other/.test(section) && /[\p{Script=Han}\d]/u.test(entry))
    return { section, entry: line };
  // Decoration, a remark such as "（部分）", or the same in another language.
  const isAlone = isRemark || /^[^\p{L}\d，、。；,.;]*$/u.test(entry);
  if (isAlone || (!hasColon && sectionCalled(entry))) return { section, entry: '' };
  // "工作经验 7年", "语言：英语", and "外语水平 四级" in a form
  const isFact =
    /^\d\d? ?年/.test(entry) ||
    (hasColon && /^(..$|[A-Z])/.test(words)) ||
    (hasDatedBelow && (hasColon || /^(学历|求职意向|社会实践)$|能力$|水平$/.test(words)));
  // Before a comma or a letter, the words go on with a sentence of the line above.
  const isEntry = /^[\s：:】\]|｜]/.test(beside) && (!isFact || PERIOD.test(entry));
  return isEntry ? { section, entry } : { entry: line };
}

function sectionCalled(words: string): Section | undefined {
  const name = words.replace(/( and | & |\/)[a-z]+$|[/与及和]/gi, '');
  const sections = Object.keys(HEADINGS) as Section[];
  return sections.find((one) => new RegExp(`^(${HEADINGS[one]})$`, 'i').test(name));
}

/** A sentence with a fact stays whole. */
function withoutFacts(lines: string[], contacts: string[]): string[] {
  const isFact = (line: string) =>
    !isSentence(line) && (FACTS.test(line) || contacts.some((one) => one && line.includes(one)));
  const restOf = (line: string) => partsOf(line, /[\s|｜]/).filter((part) => KEPT.test(part));
  return lines.flatMap((line) => (isFact(line) ? restOf(line) : line));
}

/**
 * A line with a period begins an entry. Names that stand above the first one stand above each. Where a name
 * or a role is still missing, it stands below.
 */
function entriesOf(lines: string[], rolesIn: (names: string[]) => string[]) {
  const dated = lines.flatMap((line, at) => (isShort(line) && PERIOD.test(line) ? [at] : []));
  const [first = 0] = dated;
  const above = first < 3 && lines.slice(0, first).every(isShort) ? first : 0;
  const starts = dated.map((at) => at - above);
  if (lines.length > 0 && starts[0] !== 0) starts.unshift(0);
  return starts.map((start, nth) => {
    const below = lines.slice(start, starts[nth + 1]);
    const head = isShort(below[0]) ? below.splice(0, above + 1).join('\t') : '';
    const period = found(PERIOD, head);
    const names = partsOf(head.replace(period, '\t'), BETWEEN_NAMES);
    const isRole = (one: string, among: string[]) => rolesIn(among).includes(one);
    const isMissing = (line: string) =>
      names.every((one) => isRole(one, names) !== isRole(line, [line]));
    while (isShort(below[0]) && !isListed(below[0]) && isMissing(below[0]))
      names.push(...partsOf(below.shift() ?? '', BETWEEN_NAMES));
    const roles = rolesIn(names);
    return { names: names.filter((one) => !roles.includes(one)), roles, period, below };
  });
}

/** In Chinese, a title that isn't known stands behind the company. "Acme, London" is a company. */
function titlesIn(names: string[]): string[] {
  const known = names.filter((one) => TITLE.test(one));
  return known.length === 0 && /\p{Script=Han}/u.test(names.join()) ? names.slice(1) : known;
}

/** Sentences that tell of a period begin no entry. */
function isShort(line = ''): line is string {
  return line !== '' && line.length < 80 && !isSentence(line);
}

/** "Acme Ltd." is none. */
function isSentence(line: string): boolean {
  return /[，。；]|[a-z]{4}\.$/.test(line);
}

/** Each only once: who is self-employed may write "自由职业 自由职业". */
function partsOf(line: string, between: RegExp | string): string[] {
  const parts = line.split(between).filter((part) => /[\p{L}\d]/u.test(part));
  return [...new Set(parts.map((part) => part.trim()))];
}

function found(pattern: RegExp, text: string): string {
  return pattern.exec(text)?.[0].trim() ?? '';
}
