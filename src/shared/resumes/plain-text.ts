/*
 * Flattens a parsed résumé into lines joined by single breaks: a head line, then education,
 * experience, projects and skills. Each section brings its own blank line and heading along with
 * its content, so one with nothing to say leaves no gap. The shared field readers come first,
 * which is why null, a bare string or a list as input ends in an empty text.
 */
import { fieldsOf } from '#shared/base/is-record';
import { type TextKey, t } from '#shared/text/i18n';
import { joinPresent } from '#shared/text/join-present';
import { entries, type Fields, textOrFigure as text, workExperience } from './fields';
import { skillLines } from './skill-lines';

/** A parsed résumé as text for the clipboard. Whatever is missing or of the wrong kind is left out. */
export function resumePlainText(parsedData: unknown): string {
  const { basic, education, experience, projects, skills } = fieldsOf(parsedData);
  return [
    headLine(fieldsOf(basic)),
    ...section(
      'jobs.resume.education',
      entries(education).map((one) => datedLine([one.school, one.major, one.degree], one.period)),
    ),
    ...section(
      'jobs.tailor.sectionExperienceFull',
      entries(experience).flatMap((job) => [
        datedLine([job.company, job.title], job.period),
        text(job.description),
      ]),
    ),
    ...section(
      'jobs.resume.projects',
      entries(projects).flatMap((project) => [
        datedLine([project.name, project.role], project.period),
        listed(project.techStack),
        text(project.achievement),
        text(project.description),
      ]),
    ),
    ...section(
      'jobs.tailor.sectionSkills',
      Array.isArray(skills) ? skillLines(skills.map(text).filter(Boolean)) : [text(skills)],
    ),
  ]
    .join('\n')
    .trim();
}

function headLine({ name, phone, email, workYears }: Fields): string {
  return joinPresent([text(name), text(phone), text(email), workExperience(text(workYears))]);
}

/**
 * Empty lines go before the count, so a section of [{}] yields no lines at all instead of a lone
 * heading. The leading '' becomes the blank line above the heading.
 */
function section(title: TextKey, lines: string[]): string[] {
  const written = lines.filter(Boolean);
  return written.length > 0 ? ['', t(title), ...written] : [];
}

/**
 * Joins twice, so that the period stands apart by two spaces: "江南大学  2016-2020".
 */
function datedLine(parts: unknown[], period: unknown): string {
  return joinPresent([joinPresent(parts.map(text)), text(period)], '  ');
}

function listed(value: unknown): string {
  return Array.isArray(value) ? joinPresent(value.map(text), '、') : '';
}
