import { fieldsOf } from '#shared/base/is-record';
import { textOrFigure, texts } from '#shared/resumes/fields';
import { bullets, resumeOutline } from '#shared/resumes/outline';
import { joinPresent } from '#shared/text/join-present';

/** Not "介绍一下自己的缺点", and not "你在自我介绍里提到…". */
export const ASKS_FOR_INTRODUCTION =
  /自我介绍(?![里中])|介绍.{0,3}自己(?!的)|(?:tell|say|talk).{1,30} about yourself|introduce yourself/i;

const MAX_LINES = 3;
const MAX_SKILLS = 5;

/** "5 年", "3-5年", "5 years" or a bare figure, but not the year in which somebody began. */
const YEARS = /^([1-9]\d?(?!\d)[\d.~+-]*) ?(?:年|years?|$)/i;
const SENTENCE_END = /[。；;]|\.$/gm;

interface Person {
  name: string;
  years: string | undefined;
  latest: string | undefined;
  skills: string[];
}

/** What people say of themselves, from their résumé. Empty where that tells nothing of their work. */
export function introductionFrom(resume: unknown, question: string): string {
  const { name, experience, projects, education } = resumeOutline(resume);
  const latest = [...experience, ...projects, ...education].find(({ heading }) => heading);
  const skills = statementsOf(texts(fieldsOf(resume).skills)).slice(0, MAX_SKILLS);
  if (!latest && skills.length === 0) return '';

  const { workYears } = fieldsOf(fieldsOf(resume).basic);
  const years = YEARS.exec(textOrFigure(workYears))?.[1];
  const isChinese = /\p{Script=Han}/u.test(question);
  const tell = isChinese ? inChinese : inEnglish;
  const [opening, closing] = tell({ name, years, latest: latest?.heading, skills });
  const done = statementsOf(latest?.bullets ?? []).slice(0, MAX_LINES);
  return joinPresent([opening, done.map((line) => `- ${line}`).join('\n'), closing], '\n\n');
}

/** One line may hold several sentences. */
function statementsOf(lines: string[]): string[] {
  return bullets(lines.join('\n').replace(SENTENCE_END, '\n'));
}

function inChinese({ name, years, latest, skills }: Person) {
  const opening = [
    name ? `您好，我叫${name}` : '您好',
    years && `有 ${years} 年工作经验`,
    latest && `最近的经历是**${latest}**`,
  ];
  return [`${joinPresent(opening, '，')}。`, skills[0] && `我的专业技能有：${skills.join('、')}。`];
}

function inEnglish({ name, years, latest, skills }: Person) {
  const opening = [
    name ? `Hello, I'm ${name}.` : 'Hello.',
    years && `I have ${years} years of experience.`,
    latest && `Most recently: **${latest}**.`,
  ];
  return [joinPresent(opening, ' '), skills[0] && `My skills: ${skills.join(', ')}.`];
}
