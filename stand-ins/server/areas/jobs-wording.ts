import { finalText, TAILOR_NUMBER_PLACEHOLDER, type TailorLine } from '#shared/jobs/tailor';
import { bullets } from '#shared/resumes/outline';
import type { ParsedResume } from '#shared/resumes/resume';
import { partSkills, withSaid } from '#shared/resumes/skill-lines';
import { isAttitude, isPaper, isToldIn, listedIn, requirementsOf } from './jobs-matching';
import { SAMPLE_WORDINGS } from './jobs-sample-wordings';
import { hasSize } from './practice/gaps';

/**
 * Rewrites a résumé for a job, in a model's place. It knows nothing of anybody's work, so it claims nothing:
 * it asks for the figure that a line lacks.
 */

const REWRITTEN_MAX = 4;

const EACH_LINE = /.+/g;

type Place = Pick<TailorLine, 'section' | 'index' | 'field' | 'original'>;

/** Where the figure is to stand. */
const FRAMES: readonly [chinese: string, english: string][] = [
  [`（${TAILOR_NUMBER_PLACEHOLDER}）`, ` (${TAILOR_NUMBER_PLACEHOLDER})`],
  [`，${TAILOR_NUMBER_PLACEHOLDER}`, `, ${TAILOR_NUMBER_PLACEHOLDER}`],
  [`：${TAILOR_NUMBER_PLACEHOLDER}`, `: ${TAILOR_NUMBER_PLACEHOLDER}`],
];

/** "证件", "主要业绩", "工作职责：", "离职原因：…", a prize; and figures that stand there as words. */
const HAS_NONE =
  /^.{0,4}$|[：:]$|^(离职原因|汇报对象|证明人|工作地点|技术栈)|奖(?!金)|称号|一[个名位家次]|\b(two|three|four|five|six|seven|eight|nine|ten|half|halved|doubled)\b/i;

export function proposeLines(jd: string, resume: ParsedResume): TailorLine[] {
  const { experience = [], projects = [], skills = [] } = resume;
  const requirements = requirementsOf(jd).filter((one) => !isAttitude(one));
  const work = requirements.filter((one) => !isPaper(one));
  const askedIn = (line: string) => work.find((asked) => isToldIn(line, asked));

  const places = [
    ...experience.flatMap(({ description }, index) =>
      linesOf(description, { section: 'experience', index, field: 'description' }),
    ),
    ...projects.flatMap(({ achievement }, index) =>
      linesOf(achievement, { section: 'projects', index, field: 'achievement' }),
    ),
  ];
  const proposals = askedFirst(places, ({ original }) => askedIn(original))
    .filter(({ original }) => SAMPLE_WORDINGS.has(original) || lacksFigure(original))
    .slice(0, REWRITTEN_MAX)
    .map((place) => {
      const asked = askedIn(place.original);
      const why =
        SAMPLE_WORDINGS.get(place.original)?.reason ??
        '写上真实的数字更有说服力，例如「6 人」「每月 20 次」';
      const reason = `${asked ? `岗位提到「${asked}」，` : ''}${why}`;
      return { ...place, suggested: wording(place.original, 0), reason };
    });

  const between = areInLines(skills) ? '\n' : '、';
  const original = skills.join(between);
  const list: Place = { section: 'skills', index: 0, field: 'skills', original };
  const own = partSkills(skills);
  const isAsked = (skill: string) => requirements.some((asked) => isToldIn(skill, asked));
  const suggested = withSaid(askedFirst(own.skills, isAsked), own.said).join(between);
  if (suggested !== original) {
    proposals.push({ ...list, suggested, reason: '把岗位点名的技能放到前面' });
  }

  // Only a line that was taken makes a version final, also where there is nothing to improve.
  const [good] = original ? [list] : places;
  if (proposals.length === 0 && good) {
    const reason = '已经合适，原样采用就可以定稿';
    proposals.push({ ...good, suggested: good.original, reason });
  }
  return proposals.map((line, at) => ({ ...line, id: `line-${at + 1}`, state: 'PENDING' }));
}

/** Each of them asks for the same, or says the same. They take turns. */
export function wording(original: string, turn: number): string {
  const prepared = SAMPLE_WORDINGS.get(original)?.wordings;
  if (prepared) return prepared[turn % prepared.length] ?? original;
  const [chinese = '', english = ''] = FRAMES[turn % FRAMES.length] ?? [];
  const frame = /\p{Script=Han}/u.test(original) ? chinese : english;
  return original.trimEnd().replace(/[。.；;，,]?$/, (end) => frame + end);
}

/** The résumé that the lines were proposed for, with those that the candidate has taken. */
export function applyLines(base: ParsedResume, lines: readonly TailorLine[]): ParsedResume {
  const resume = structuredClone(base);
  const rewritten = (text: string, section: TailorLine['section'], index: number): string => {
    const waiting = lines.filter((line) => line.section === section && line.index === index);
    return text.replace(EACH_LINE, (original) => {
      // Of two equal lines, each has a proposal of its own.
      const at = waiting.findIndex((line) => line.original === original);
      const [line] = at < 0 ? [] : waiting.splice(at, 1);
      return (line && finalText(line)) ?? original;
    });
  };
  for (const [index, job] of (resume.experience ?? []).entries()) {
    if (job.description) job.description = rewritten(job.description, 'experience', index);
  }
  for (const [index, project] of (resume.projects ?? []).entries()) {
    if (project.achievement) {
      project.achievement = rewritten(project.achievement, 'projects', index);
    }
  }
  const skills = lines.find(({ section }) => section === 'skills');
  const list = skills && finalText(skills);
  if (list) resume.skills = areInLines(resume.skills) ? list.split('\n') : listedIn(list);
  return resume;
}

function linesOf(text: string | undefined, place: Omit<Place, 'original'>): Place[] {
  return (text?.match(EACH_LINE) ?? []).map((original) => ({ ...place, original }));
}

function lacksFigure(line: string): boolean {
  const told = bullets(line).join();
  return !hasSize(told) && !HAS_NONE.test(told) && !isPaper(told);
}

/** Sentences may hold a "、". */
function areInLines(skills: string[] = []): boolean {
  return skills.some((one) => /[，。]|\.$/.test(one) || listedIn(one).length > 1);
}

function askedFirst<Item>(items: Item[], isAsked: (item: Item) => unknown): Item[] {
  return [...items.filter(isAsked), ...items.filter((item) => !isAsked(item))];
}
