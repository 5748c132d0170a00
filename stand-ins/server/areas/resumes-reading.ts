import type { ParsedResume } from '#shared/resumes/resume';
import { longestOf, withoutLineBreaks } from '../texts/printed-text';

/** Reads a résumé by its usual headings and its periods, in a model's place. */

const HEADINGS = {
  education: /^(教育(背景|经历)|education)$/i,
  experience:
    /^((工作|实习|教学|任教)(经历|经验)|((work|professional) )?experience|work history|employment)$/i,
  projects: /^((项目|校园)(经历|经验)|projects)$/i,
  skills: /^((专业|职业)?技能(与?证书|特长)?|((technical|key) )?skills)$/i,
  other:
    /^((个人|基本)信息|联系方式|求职意向|(自我|个人)(评价|简介|优势)|(教学|科研)成果|(所获)?(荣誉|获奖)(奖项|证书|情况|经历)?|(资格)?证书(与荣誉)?|职业资格|兴趣爱好|(professional )?summary|profile|certifications|languages|awards|publications)$/i,
};
type Section = keyof typeof HEADINGS;

/** Its first words, and what stands beside them. "工作经验 6年" is none. */
const HEADING_LINE =
  /^(?:\P{L}|[一二三四五六七八九]、)*(\p{Script=Han}{2,}|[a-z]+(?: [a-z]+)*)(?![：:，,、].| ?\d{1,2} ?年)(.*)/iu;

/** "陈 静" and "工 作 经 历" are spread to look better. */
const SPREAD = /(?<=(?<![\p{Script=Han}\d])\p{Script=Han}) (?=\p{Script=Han}(?!\p{Script=Han}))/gu;

/** The title of the whole, and the numbers of pages. */
const MARGIN = /^(个人|求职)?简历$|^resume$|第 ?\d+ ?页/i;

const NAMED = /(?<=姓名[：:\s]{0,5})\p{Script=Han}{2,4}/u;
const NAME = /^(\p{Script=Han}{2,4}|\p{Lu}[\p{L}'.-]+( \p{Lu}[\p{L}'.-]+)+)(?![\p{L}：:])/mu;
const PHONE = /(?<!\d)(\+\d\d ?)?\(?\d{3}\)?[ -]?\d{3,4}[ -]?\d{4}(?!\d)/;
const EMAIL = /[\w.+-]{1,64}@[\w.-]+/;
/** "8年工作经验", "工作年限：7年" and "5+ years in sales", but not "1996年3月". */
const YEARS = /(?<!\d)\d{1,2}(?=\+? ?(年|years)([^\d，。]{0,8}经验|[\s｜]|$))/m;

const MONTH = '(jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec)[a-z]{0,6}\\.? ';
const DATE = `((\\d\\d?/|${MONTH})?(19|20)\\d\\d( ?[年./-] ?\\d{0,2}月?)?)`;
const PERIOD = new RegExp(`${DATE} ?(to|[\\p{Pd}~～至到]+) ?(${DATE}|至?今|now|present)`, 'iu');

const JOB =
  /([师员长士任]|经理|助理|主管|总监|顾问|代表)(?!\p{L})|engineer|developer|designer|manager|analyst|assistant|teacher|nurse/iu;
const DEGREE = /博士|硕士|学士|本科|大专|中专|\b(ph\.?d|[bm]\.?(a|s|sc)|bachelor|master)\b/i;

/** A blank parts Chinese names. "Java 工程师" is one, and English names have blanks, too. */
const BETWEEN_NAMES = /（?[\t|｜·•,()]|(?<!\S)\S{2,4}：|(?<=[\p{Script=Han}）]) (?:- )?/u;
const BETWEEN_FACTS = /[\t|｜]| [/·•] | (?=\S{2,4}[：:])/;
/** What is left beside a fact that has been taken out. */
const LABEL = /[：:]$|(姓名|电话|手机|邮箱)$/;
const BETWEEN_SKILLS = /[；、,，|](?![^（(]{0,30}[）)])/;

export function readResume(text: string): ParsedResume {
  const lines = text
    .replace(SPREAD, '')
    .split('\n')
    .map((line) => line.trim())
    .filter((line) => line && !MARGIN.test(line));
  const { other, skills, ...dated } = sectionsOf(lines);
  const studies = entriesOf(dated.education, DEGREE);
  const longest = longestOf(lines);
  const described = (below: string[]) => withoutLineBreaks(below, longest).join('\n');

  const whole = lines.join('\n');
  const contact = {
    name: found(NAMED, whole) || found(NAME, other.join('\n')),
    phone: found(PHONE, whole),
    email: found(EMAIL, whole),
  };
  const years = found(YEARS, other.join('\n'));
  const rest = [...other, ...studies.flatMap(({ below }) => below)]
    .map((line) => Object.values(contact).reduce((left, fact) => left.replace(fact, '\t'), line))
    .map((line) => partsOf(line, BETWEEN_FACTS).filter((part) => !LABEL.test(part)))
    .flatMap((parts) => parts.join(' ') || []);

  return {
    basic: { ...contact, workYears: years && `${years} 年` },
    education: studies.map(({ period, marked: degree, names: [school = '', ...majors] }) => ({
      school,
      major: majors.join(' '),
      degree,
      period,
    })),
    experience: jobsIn(dated.experience).map(({ name: company, role: title, period, below }) => ({
      company,
      title,
      period,
      description: described(below),
    })),
    projects: [
      // Of a project, only its achievement is rewritten for a job.
      ...jobsIn(dated.projects).map(({ below, ...project }) => ({
        ...project,
        achievement: described(below),
      })),
      ...(rest.length > 0 ? [{ description: described(rest) }] : []),
    ],
    // Sentences stay whole.
    skills: withoutLineBreaks(skills, longest).flatMap((line) =>
      partsOf(line, /^\P{L}*(熟|掌握|了解|擅长)|。/u.test(line) ? '；' : BETWEEN_SKILLS),
    ),
  };
}

function sectionsOf(lines: string[]): Record<Section, string[]> {
  const sections = { education: [], experience: [], projects: [], skills: [], other: [] };
  let current: string[] = sections.other;
  for (const line of lines) {
    const [, words = '', beside = ''] = HEADING_LINE.exec(line) ?? [];
    const section = sectionCalled(words);
    const content = section ? entryIn(beside) : line;
    if (section) current = sections[section];
    if (content) current.push(content);
  }
  return sections;
}

function sectionCalled(words: string): Section | undefined {
  const sections = Object.keys(HEADINGS) as Section[];
  return sections.find((one) => HEADINGS[one].test(words));
}

/** In a table, the first entry stands beside the heading. Elsewhere, the same in another language does. */
function entryIn(beside: string): string {
  const isEntry = /^\s.*[\p{Script=Han}\d,、]/u.test(beside);
  return isEntry && !sectionCalled(found(/\p{L}+$/u, beside)) ? beside : '';
}

/** In Chinese, a title that isn't known is what stands behind the company. */
function jobsIn(lines: string[]) {
  return entriesOf(lines, JOB).map(({ period, marked, names, below }) => {
    const isChinese = /\p{Script=Han}/u.test(names.join(' '));
    const role = marked || (isChinese ? names.splice(1).join(' ') : '');
    return { name: names.join(' '), role, period, below };
  });
}

/**
 * A line with a period begins an entry. Names that stand above the first one stand above each. What is
 * marked is a title or a degree. It may also stand below, or a company where the title is known.
 */
function entriesOf(lines: string[], mark: RegExp) {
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
    const [next = ''] = below;
    // "Acme, London" is one company, whose title stands below.
    const isOpen = names.length < 2 || !(mark.test(head) || /\p{Script=Han}/u.test(head));
    if (isOpen && isShort(next) && mark.test(next) !== mark.test(head))
      names.push(...partsOf(below.shift() ?? '', BETWEEN_NAMES));
    return {
      period,
      marked: names.filter((one) => mark.test(one)).join(' '),
      names: names.filter((one) => !mark.test(one)),
      below,
    };
  });
}

/** Sentences that tell of a period begin no entry. */
function isShort(line = ''): boolean {
  return line !== '' && line.length < 80 && !/[，。；]/.test(line);
}

function partsOf(line: string, between: RegExp | string): string[] {
  return line
    .split(between)
    .map((part) => part.trim())
    .filter((part) => /[\p{L}\d]/u.test(part));
}

function found(pattern: RegExp, text: string): string {
  return pattern.exec(text)?.[0].trim() ?? '';
}
