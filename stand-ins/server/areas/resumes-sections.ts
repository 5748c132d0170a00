import { PERIOD } from '../texts/periods';

/** Finds the sections of a résumé by their usual headings. */

/** The first section that has a heading counts: "..经历" leaves "教育经历" to those above it. */
const HEADINGS = {
  person:
    '(个人|基本)(信息|资料|情况)|联系方式|求职意向|(personal|contact) (information|details)|contact',
  education:
    '(教育|学习|学历)(背景|经历)|教育(培训)?|学历|(education(al)?|academic) background|education',
  projects:
    '(主要|重点)?项目(经历|经验)|(主要|重点)项目业绩|科研项目|(校园|校内|社团)(经历|活动|实践)|学生工作|((personal|academic) )?projects|project experience',
  skills:
    '(?=.*(技能|证书|语言|资格|能力|水平|个人特长))(专业|职业|个人|核心|相关|所获|计算机|办公|外语|语言|技能|证书|(?<=证书)(奖项|荣誉)|资格|能力|水平|特长|专长|兴趣|清单|其他)+|((technical|key|professional|additional|computer|it) )?skills|core competencies|certificat(ion|e)s|licen[cs]es|languages',
  other:
    '(自我|个人|核心)(评价|简介|介绍|优势|总结|鉴定)|(所获|在校)?(荣誉|获奖|奖项)(奖项|奖励|证书|情况|经历)?|培训经历|(教学|科研)成果|(兴趣|爱好|特长)+|其他(信息)?|((professional|personal|career) )?(summary|profile|statement|objective)|关于我|about me|awards|honou?rs|publications|interests|hobbies|references|additional information',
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

/** The title of the whole, and what stands above the columns of a table. */
const MARGIN =
  /^((个人|求职)?简历( ?resume)?|(personal )?resume|curriculum vitae|(起止)?时间\s\D*)$/i;

export function sectionsOf(lines: string[]): Record<Section, string[]> {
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
    (hasColon && /^((?!证书)..$|[A-Z])/.test(words)) ||
    (hasDatedBelow && (hasColon || /^(学历|求职意向|社会实践|办公技能)$|能力$|水平$/.test(words)));
  // Before a comma or a letter, the words go on with a sentence of the line above.
  const isEntry = /^[\s：:】\]|｜]/.test(beside) && (!isFact || PERIOD.test(entry));
  return isEntry ? { section, entry } : { entry: line };
}

function sectionCalled(words: string): Section | undefined {
  const name = words.replace(/( and | & |\/)[a-z]+$|[/与及和]/gi, '');
  const sections = Object.keys(HEADINGS) as Section[];
  return sections.find((one) => new RegExp(`^(${HEADINGS[one]})$`, 'i').test(name));
}
