import { fieldsOf } from '#shared/base/is-record';
import { t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { entries, text, texts } from './fields';
import { skillLines } from './skill-lines';

/**
 * Bullet marks, and digits where they number a list: "1. ", "2、", "（3）", "④". A word processor takes
 * any sign for a bullet; several of them are a rating, "●●●○ 英语". Radicals of characters count as
 * signs, too, but are text. A figure that begins a sentence ("2023年起", "1.5 倍") belongs to it, as the
 * dot of ".NET" does.
 */
const LIST_MARKS =
  /^(?:[\s•·①-⑳-]|(?!\p{Script=Han})\p{So}\uFE0F?(?!\p{So})|[*–—](?=\s)|[(（]?\d{1,2}(?:[)）]|[.、](?!\d))|[.、)）](?![A-Za-z\d]))+/u;

/** Years of work that lack their unit: "3", "3.5", "5+". Not the year in which somebody began. */
const BARE_FIGURE = /^\d{1,2}(?:\.\d)?\+?$/;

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
  const years = text(workYears);
  const unit = BARE_FIGURE.test(years) ? 'workYearsFigure' : 'workYears';
  const seniority = years && t(`jobs.resume.${unit}`, { years });
  return {
    name: text(name),
    contact: joinPresent([text(phone), text(email), seniority]),
    education: entries(education).flatMap((one) =>
      entry([one.school, one.major, one.degree], one.period),
    ),
    experience: entries(experience).flatMap((one) =>
      entry([one.company, one.title], one.period, text(one.description)),
    ),
    projects: entries(projects).flatMap((one) =>
      entry([one.name, one.role], one.period, text(one.achievement) || text(one.description)),
    ),
    skills: skillLines(texts(skills).flatMap(bullets)),
  };
}

export function bullets(description: string): string[] {
  return description
    .split(/[\r\n]+/)
    .map((line) => line.replace(LIST_MARKS, '').trim())
    .filter(Boolean);
}

/** None for an entry that says nothing. */
function entry(headingParts: unknown[], period: unknown, description = ''): OutlineEntry[] {
  const read = {
    heading: joinPresent(headingParts.map(text)),
    period: text(period),
    bullets: bullets(description),
  };
  return read.heading || read.period || read.bullets.length > 0 ? [read] : [];
}
