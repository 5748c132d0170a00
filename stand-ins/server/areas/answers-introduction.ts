/*
 * Recognises a request for a self-introduction and writes one from a résumé. The question decides
 * between Chinese and English wording; what the résumé says is quoted as it stands.
 */
import { fieldsOf } from '#shared/base/is-record';
import { textOrFigure, texts } from '#shared/resumes/fields';
import { resumeOutline } from '#shared/resumes/outline';
import { partSkills } from '#shared/resumes/skill-lines';
import { joinPresent } from '#shared/text/join-present';
import { sentencesIn } from '../texts/sentences';
import { INTRODUCTION_IN_CHINESE } from './knowledge-answers/wording';
import { LINK } from './resumes-reading';

/**
 * No `g` flag: with it, `test` would remember its last position and miss every other question.
 */
export const ASKS_FOR_INTRODUCTION = new RegExp(
  `${INTRODUCTION_IN_CHINESE.source}|(?:tell|say|talk).{1,30} about yourself|introduce yourself`,
  'i',
);

const MAX_LINES = 3;
const MAX_SKILLS = 5;

/** "5 年", "3-5年", "5 years" or a bare figure, but not the year in which somebody began. */
const YEARS = /^([1-9]\d?(?!\d)[\d.~+-]*) ?(?:年|years?|$)/i;

/** What people say of themselves, from their résumé. Empty where that tells nothing of their work. */
export function introductionFrom(resume: unknown, question: string): string {
  const { name, experience, projects, education } = resumeOutline(resume);
  // Nobody tells the marks and courses that stand behind a degree.
  const studies = education.map((one) => ({ ...one, heading: one.heading.replace(/；.*/, '') }));
  // The first entry with a heading wins, work before projects before studies, so a graduate
  // without jobs or projects is introduced by a degree.
  const latest = [...experience, ...projects, ...studies].find(({ heading }) => heading);
  const own = partSkills(texts(fieldsOf(resume).skills));
  // Links go before the cut to five, so they don't use up a place.
  const skills = sentencesIn(own.skills.filter((one) => !LINK.test(one))).slice(0, MAX_SKILLS);
  // A name alone is no introduction. On the empty text `answerTo` falls back to general advice.
  if (!latest && skills.length === 0) return '';

  const lines = sentencesIn(latest?.bullets ?? []).slice(0, MAX_LINES);
  const done = lines.map((line) => `- ${line}`).join('\n');
  const { workYears } = fieldsOf(fieldsOf(resume).basic);
  // "3-5年" gives "3-5" and "5 years" gives "5". "2019年" gives nothing, since at most two digits
  // may stand together at the start.
  const years = YEARS.exec(textOrFigure(workYears))?.[1];

  // One Chinese character in the question is enough for the Chinese wording.
  if (/\p{Script=Han}/u.test(question)) {
    const opening = [
      name ? `您好，我叫${name}` : '您好',
      years && `有 ${years} 年工作经验`,
      latest && `最近的经历是**${latest.heading}**`,
    ];
    const closing = skills[0] && `我的专业技能有：${skills.join('、')}。`;
    return joinPresent([`${joinPresent(opening, '，')}。`, done, closing], '\n\n');
  }
  const opening = [
    name ? `Hello, I'm ${name}.` : 'Hello.',
    years && `I have ${years} years of experience.`,
    latest && `Most recently: **${latest.heading}**.`,
  ];
  const closing = skills[0] && `My skills: ${skills.join(', ')}.`;
  return joinPresent([joinPresent(opening, ' '), done, closing], '\n\n');
}
