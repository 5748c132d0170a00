import { QUESTION_WORDS } from '../../texts/terms';
import type { World } from '../../world';
import { passagesOf, versionsFor } from './excerpts';

/** Beside the question words, Chinese questions are made of these, whatever they are about. */
const COMMON_CHARACTERS =
  '您们吧啊这还个请说谈讲聊一下是有会想要能对时和最做在里办先怎样哪些多少觉得认为处理区别介绍简单自己可以工作';

/** "weakness" and "weaknesses" are the same. */
const WORD_CHARACTERS = 6;

/** Some answers are as short as "15K". */
const ANSWER_LINE = /\S.{0,299}/gu;

/** One of two questions that are much alike may say twice as much as the other. */
const MIN_LIKENESS = 0.5;

/** The answer that somebody has written down to a question much like this one. */
export function ownAnswerTo(world: World, interviewId: string, question: string) {
  // An interviewer says more than the question: "我看过你的简历了，为什么想换工作？"
  const asked = [question, ...question.split(/[，。？！；：,.?!;:]/)].map(subjectOfQuestion);
  const [closest] = versionsFor(world, interviewId)
    .map((version) => {
      const own = subjectOfQuestion(version.content.question ?? '');
      return { version, likeness: Math.max(...asked.map((part) => likeness(part, own))) };
    })
    .filter(({ likeness }) => likeness >= MIN_LIKENESS)
    .sort((one, other) => other.likeness - one.likeness);
  const answer = closest?.version.content.answer?.trim();
  if (!closest || !answer) return undefined;

  const [source] = passagesOf(closest.version, ANSWER_LINE);
  return {
    // The numbers of the sources follow, and would keep a block of code from ending.
    text: answer.endsWith('```') ? `${answer}\n\n` : answer,
    excerpts: source ? [source.detail] : [],
  };
}

/** The words of a question, and the characters of a Chinese one, that tell what it is about. */
export function subjectOfQuestion(question: string): Set<string> {
  const words =
    question
      .toLowerCase()
      .replace(/自我介绍|介绍.{0,3}自己/, '自传')
      .replace(/从?上一?家公司/, '')
      .replace(QUESTION_WORDS, ' ')
      .match(/[a-z0-9+#]+|\p{Script=Han}/gu) ?? [];
  const telling = words.filter((word) => !COMMON_CHARACTERS.includes(word));
  return new Set(telling.map((word) => word.slice(0, WORD_CHARACTERS)));
}

/** From 0 to 1. None where each asks for something else, too: "进程和线程", "线程和协程". */
function likeness(one: Set<string>, other: Set<string>): number {
  const shared = [...one].filter((word) => other.has(word)).length;
  const isWithin = shared > 0 && shared === Math.min(one.size, other.size);
  return isWithin ? shared / Math.max(one.size, other.size) : 0;
}
