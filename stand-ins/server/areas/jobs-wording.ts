import { finalText, TAILOR_NUMBER_PLACEHOLDER, type TailorLine } from '#shared/jobs/tailor';
import type { ParsedResume } from '#shared/resumes/resume';
import { isToldIn, requirementsOf } from './jobs-matching';

/** Rewrites a résumé for a job from a few patterns, in a model's place. */

type Place = Pick<TailorLine, 'section' | 'index' | 'field' | 'original'>;

/** They suit any trade, and claim little. */
const ENDINGS: readonly [chinese: string, english: string][] = [
  ['，并持续改进', ', improving it steadily'],
  [`，涉及 ${TAILOR_NUMBER_PLACEHOLDER} 人`, `, involving ${TAILOR_NUMBER_PLACEHOLDER} people`],
  ['，全程参与', ', from start to finish'],
  ['，按时完成', ', on time'],
];

export function proposeLines(jd: string, resume: ParsedResume): TailorLine[] {
  const { experience = [], projects = [], skills = [] } = resume;
  const requirements = requirementsOf(jd);
  const askedIn = (told: string) => requirements.find((asked) => isToldIn(told, asked));
  const places = [
    ...experience.flatMap(({ description }, index) =>
      linesOf(description, { section: 'experience', index, field: 'description' }),
    ),
    ...projects.flatMap(({ achievement }, index) =>
      linesOf(achievement, { section: 'projects', index, field: 'achievement' }),
    ),
  ];
  const proposals = places.map((place, at) => {
    const asked = askedIn(place.original);
    const reason = `${asked ? `岗位提到「${asked}」，` : ''}把你的角色和影响写出来`;
    return { ...place, suggested: wording(place.original, at), reason };
  });

  const original = skills.join('、');
  const suggested = [...skills.filter(askedIn), ...skills.filter((one) => !askedIn(one))].join(
    '、',
  );
  if (suggested !== original) {
    const reason = '把岗位点名的技能放到前面';
    proposals.push({ section: 'skills', index: 0, field: 'skills', original, suggested, reason });
  }
  return proposals.map((line, at) => ({ ...line, id: `line-${at + 1}`, state: 'PENDING' }));
}

/** The endings take turns. */
export function wording(original: string, turn: number): string {
  const [chinese, english] = ENDINGS[turn % ENDINGS.length] ?? [];
  const ending = /\p{Script=Han}/u.test(original) ? chinese : english;
  return original.replace(/[。.；;，,]$/, '') + ending;
}

/** The résumé that the lines were proposed for, with those that the candidate has taken. */
export function applyLines(base: ParsedResume, lines: readonly TailorLine[]): ParsedResume {
  const resume = structuredClone(base);
  for (const line of lines) {
    const text = finalText(line);
    if (text === null) continue;
    const rewritten = (old = ''): string => old.replace(line.original, () => text);
    const job = line.section === 'experience' && resume.experience?.[line.index];
    const project = line.section === 'projects' && resume.projects?.[line.index];
    if (job) job.description = rewritten(job.description);
    else if (project) project.achievement = rewritten(project.achievement);
    else resume.skills = text.split('、');
  }
  return resume;
}

function linesOf(text: string | undefined, place: Omit<Place, 'original'>): Place[] {
  return (text?.match(/.+/g) ?? []).map((original) => ({ ...place, original }));
}
