import { bullets } from '#shared/resumes/outline';
import type { ParsedResume } from '#shared/resumes/resume';
import { partSkills, withSaid } from '#shared/resumes/skill-lines';
import { joinPresent } from '#shared/text/join-present';
import { PERIOD } from '../texts/periods';
import { sentencesIn } from '../texts/sentences';
import { isListed } from '../texts/whole-lines';
import { sectionsOf } from './resumes-sections';

/**
 * Reads a résumé by its usual headings and its periods, in a model's place. Each part of these rules is there
 * for a résumé in `read-resumes.txt`.
 */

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
/** In a form, what somebody has studied stands behind its labels. */
const SCHOOL = /(?<=毕业(院校|学校)[：\t ]{1,5})(?!专业|学历)[^\s：，。|｜]+/u;
const MAJOR = /(?<=(?<!\p{L})(所学)?专业[：\t ]{1,5})(?!毕业|学历)[^\s：，。|｜]+/u;
const SCHOOLING = /(?<=学历[：\t ]{1,5})(?!毕业|专业)[^\s：，。|｜]+/u;
const GRADUATION = /(?<=毕业时间[：\t ]{1,5})\d{4}( ?[年月./-] ?\d{0,2}){0,2}/;
/** Or behind the school, in the same cell: "江州大学 物流管理 2005.9-2008.7". */
const MAJOR_BEHIND_SCHOOL = /^ (?!学历|专业|毕业)[^\s：\d|｜]+(?= |$)/u;
/** What employers ask of a person, beside name and contacts. "男装" and "女装" are none of it. */
const FACTS =
  /(毕业(院校|学校)|(?<!\p{L})(所学)?专业|学历)[：\s]|[男女岁](?!\p{L})|年(以上)? ?(工作)?经验(?!\p{Script=Han})|^工作(年限|经验\P{L}+年(以上)?$)|籍贯|民族(?!\p{Script=Han})|出生|年龄|婚姻|政治面貌|现居|意向|期望|^应聘|^薪资|^\p{Script=Han}{2,4} · \p{Script=Han}{2,4}$/u;
/** What stays beside a fact: a link, or a list of what somebody can do. */
const KEPT = /\/\/|\.[a-z]+\/|^(?!应聘|.*(意向|期望)).*、/i;
/** "https://…", "作品集 lin.example.com", but not "Node.js/Express". */
export const LINK = /\/\/|\.(com|cn)\b/i;

const TITLE =
  /([师员长士任]|经理|助理|主管|总监|顾问|代表|engineer|developer|designer|manager|analyst|assistant|teacher|nurse|chef|intern|accountant|driver|executive|representative)(?![\p{L}：])/iu;
const DEGREE =
  /博士|硕士|学士|本科|大专|(?<!职业)中专|\b(ph\.?d|[bm]\.?(a|s|sc|ba|eng|tech)|bachelor|master|diploma)\b/i;

/**
 * A tab stands in place of the period, perhaps behind its bracket or before its colon. A label such as "职位："
 * parts names, too, and a blank parts Chinese ones. "Java 工程师" is one name, and English names have blanks.
 */
const BETWEEN_NAMES =
  /[（(]?[\t|｜·•,]:?|\s{2,}|\s\p{Pd}|\p{L}*：|(?<=[\p{Script=Han}）])\s(?![^（(]{0,30}[）)])/u;
/** Without a period, "项目名称：滨江大桥" is a name, and "滨江大桥：提前完工" a name and a result. */
const LABEL = /^\P{L}*\p{L}{0,2}(名称|公司|单位|项目.?|岗位|职[位务]|[院学]校|专业|学历)：/u;
/** Not in "MySQL（主从、分库）" and "3、4 年级", and not behind the number of "1、PS；2、AI". */
const BETWEEN_SKILLS = /(?<!(?:^|；)\s?\d{1,2})[；、,，|](?!(?<=\d、)\d(?!\w)|[^（(]{0,30}[）)])/;

/** On paper that this application has printed, marks and courses stand between a degree and its period. */
const PRINTED_STUDY = new RegExp(
  `^(?<study>(?=[^；\\n]* · )[^；\\n]+)；(?<more>(?:(?! · )[^]){0,500}?)\\s+(?<period>${PERIOD.source})$`,
  'gimu',
);

export function readResume(text: string): ParsedResume {
  const lines = text
    // What somebody looks for may stand below its heading.
    .replace(/(?<=求职意向)[^\p{L}\d]*\n/gu, '：')
    .split('\n')
    // Many blanks push a date to the right, and would make the line as long as a sentence.
    .map((line) => line.trim().replace(SPREAD, '').replace(/ {3,}/g, '  '))
    .filter(Boolean);
  const { person, education, experience, projects, skills, other } = sectionsOf(lines);
  const own = partSkills(skills);
  const name = found(NAMED, lines.join('\n')) || found(NAME, person.join('\n'));
  const phone = found(PHONE, text);
  const email = found(EMAIL, text);
  const years = found(YEARS, [...person, ...other].join('\n'));

  const printed = education.join('\n').replace(PRINTED_STUDY, '$<study>\t$<period>\n$<more>');
  const studies = entriesOf(printed.split('\n').filter(Boolean), (names) =>
    names.filter((one) => DEGREE.test(one)),
  );
  const inForm = studyInForm(person.join('\n'), education.join('\n'));
  const isGraduationTold = [...studies, ...inForm].some(({ period }) => period);
  const isSorted = [education, experience, projects, skills, other].some(({ length }) => length);
  const about = [
    ...withoutFacts(person, [name, phone, email, isGraduationTold ? '毕业时间' : '']),
    ...other.filter((line) => !NAMED.test(line)),
    own.said,
  ];
  const said = isSorted ? sentencesIn(about) : [];

  return {
    basic: { name, phone, email, workYears: years && `${years} 年` },
    education: [
      ...studies.map(({ names: [school = '', ...majors], roles, period, below }) => ({
        school,
        major: majors.join(' '),
        // With marks and courses.
        degree: joinPresent([roles.join(' '), ...sentencesIn(below)], '；'),
        period,
      })),
      ...inForm,
    ],
    experience: entriesOf(experience, titlesIn).map(({ names, roles, period, below }) => ({
      company: names.join(' '),
      title: roles.join(' '),
      period,
      description: below.join('\n'),
    })),
    projects: [
      ...entriesOf(projects, titlesIn).map(({ names, roles, period, below }) => ({
        name: names.join(' '),
        role: roles.join(' '),
        period,
        // Of a project, only its achievement is rewritten for a job.
        achievement: below.join('\n'),
      })),
      ...(isSorted ? [] : [{ description: person.join('\n') }]),
    ],
    skills: withSaid(
      [...own.skills.flatMap(skillsIn).flatMap(bullets), ...said.filter((one) => LINK.test(one))],
      inSentences(said.filter((one) => !LINK.test(one))),
    ),
  };
}

/**
 * Sentences stay whole. One that is numbered has a comma: "1、口语流利，能谈判、写信". On paper that this
 * application has printed, each has a "·" instead. A row of words may have one, too, but is alone.
 */
function skillsIn(line: string, _at: number, { length }: string[]): string[] {
  const isSentence =
    /^\P{L}*(熟|精通|掌握|了解|擅长)|^[（(]?([①-⑳]|\d{1,2}[.、)）](?!\d)).*，|。/u.test(line) ||
    (length > 1 && /^·.*，/.test(line));
  return partsOf(line.replace(/。$/, ''), isSentence ? '；' : BETWEEN_SKILLS);
}

function inSentences(said: string[]): string {
  const end = /\p{Script=Han}/u.test(said.join()) ? '。' : '. ';
  return said.reduce((text, one) => text + one.replace(/(?<![！!])[！!]*$/, end), '').trim();
}

/** Where no section tells of it. */
function studyInForm(form: string, education: string) {
  const [school, degree] = [found(SCHOOL, form), found(SCHOOLING, form)];
  const line = form.split('\n').find((one) => SCHOOL.test(one)) ?? '';
  const behind = line.slice(line.indexOf(school) + school.length);
  const major = found(MAJOR, form) || found(MAJOR_BEHIND_SCHOOL, behind);
  const isNew = school ? !education.includes(school) : degree && !education;
  const period = found(PERIOD, behind) || found(GRADUATION, form);
  return isNew ? [{ school, major, degree, period }] : [];
}

/** A sentence with a fact stays whole. */
function withoutFacts(lines: string[], toldElsewhere: string[]): string[] {
  const isFact = (line: string) =>
    !isSentence(line) &&
    (FACTS.test(line) || toldElsewhere.some((one) => one && line.includes(one)));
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
    const between = period || (LABEL.test(head) ? '' : '：');
    const names = partsOf(head.replace(between, '\t'), BETWEEN_NAMES);
    const isRole = (one: string, among: string[]) => rolesIn(among).includes(one);
    // "Harbor Software" behind a Chinese company is its English name, and "PM" a title.
    const among = (one: string) => (/^[A-Z]\S+ [A-Z]/.test(one) ? [one] : names);
    const isMissing = (line: string) =>
      names.every((one) => isRole(one, among(one)) !== isRole(line, [line]));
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
