import { fieldsOf } from '#shared/base/is-record';
import { joinPresent } from '#shared/text/join-present';
import { entries, text, texts, workExperience } from './fields';
import { skillLines } from './skill-lines';

/**
 * A word processor takes any sign for a bullet; several of them are a rating, "●●●○ 英语". Radicals of
 * characters count as signs, too, but are text.
 */
const BULLET = String.raw`[\s•·-]|(?!\p{Script=Han})\p{So}\uFE0F?(?!\p{So})|[*–—](?=\s)`;
const BULLETS = new RegExp(`^(?:${BULLET})+`, 'u');
/**
 * Bullets, and digits where they number a list: "1. ", "2、", "（3）", "④". A figure that begins a
 * sentence ("2023年起", "1.5 倍") belongs to it, as the dot of ".NET" does.
 */
const LIST_MARKS = new RegExp(
  String.raw`^(?:${BULLET}|[①-⑳]|[(（]?\d{1,2}(?:[)）]|[.、](?!\d))|[.、)）](?![A-Za-z\d]))+`,
  'u',
);
/** With the mark behind it. "EC2、", "第2、", "2.5 年" and "3、4 年级" count nothing. */
const ITEM_NUMBER = /[①-⑳]|(?<![\w./第])\d{1,2}(?=([.、)）])(?!\d))/g;

export interface OutlineEntry {
  heading: string;
  period: string;
  bullets: string[];
}

/** What of a résumé an employer gets to see: on paper, as copied text and in the preview. */
export interface ResumeOutline {
  name: string;
  contact: string;
  education: OutlineEntry[];
  experience: OutlineEntry[];
  projects: OutlineEntry[];
  /** One line of words, or a sentence in each. */
  skills: string[];
}

export function resumeOutline(parsedData: unknown): ResumeOutline {
  const { basic, education, experience, projects, skills } = fieldsOf(parsedData);
  const { name, phone, email, workYears } = fieldsOf(basic);
  return {
    name: text(name),
    contact: joinPresent([text(phone), text(email), workExperience(text(workYears))]),
    education: entries(education).flatMap((one) =>
      entry([one.school, one.major, one.degree], one.period),
    ),
    experience: entries(experience).flatMap((one) =>
      entry([one.company, one.title], one.period, text(one.description)),
    ),
    projects: entries(projects).flatMap((one) =>
      entry([one.name, one.role], one.period, text(one.achievement) || text(one.description)),
    ),
    skills: skillLines(texts(skills).flatMap(printedLines)),
  };
}

export function bullets(description: string): string[] {
  return description
    .split(/[\r\n]+/)
    .map((line) => line.replace(LIST_MARKS, '').trim())
    .filter(Boolean);
}

/** A list within one line keeps its numbers: "1. 排课；2. 家校沟通". */
function printedLines(description: string): string[] {
  return description
    .split(/[\r\n]+/)
    .flatMap((line) => (isWholeList(line) ? line.replace(BULLETS, '').trim() : bullets(line)));
}

function isWholeList(line: string): boolean {
  const [first, ...others] = [...line.matchAll(ITEM_NUMBER)].map(([digits, mark]) => ({
    no: Number(digits.normalize('NFKC')),
    mark,
  }));
  return others.some(({ no, mark }) => first && no === first.no + 1 && mark === first.mark);
}

/** None for an entry that says nothing. */
function entry(headingParts: unknown[], period: unknown, description = ''): OutlineEntry[] {
  const read = {
    heading: joinPresent(headingParts.map(text)),
    period: text(period),
    bullets: printedLines(description),
  };
  return read.heading || read.period || read.bullets.length > 0 ? [read] : [];
}
