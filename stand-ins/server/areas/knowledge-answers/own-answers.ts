import { KNOWLEDGE_QA_MAX } from '#shared/knowledge/checks';
import { QUESTION_WORDS } from '../../texts/terms';
import type { StoredVersion } from '../knowledge/records';
import { answerPassages, excerptOf } from './excerpts';
import { type Span, sectionsIn } from './sections';
import { COMMON_CHARACTERS, FROM_NOTES, inPlainWords } from './wording';

/** What somebody has written below a question, or below a heading. */
interface OwnAnswer {
  readonly question: string;
  readonly text: string;
  readonly version: StoredVersion;
  readonly source: Span;
}

/** "weakness" and "weaknesses" are the same. */
const WORD_CHARACTERS = 6;

/** Some answers are as short as "15K". */
const ANSWER_LINE = /\S.{0,299}/gu;

/** One of two questions that are much alike may say twice as much as the other. */
const MIN_LIKENESS = 0.5;

/** The answer that somebody has written down to a question much like this one. */
export function ownAnswerTo(versions: readonly StoredVersion[], question: string) {
  // An interviewer says more than the question: "我看过你的简历了，为什么想换工作？"
  const asked = [question, ...question.split(/[，。？！；：,.?!;:]/)].map(subjectOfQuestion);
  const [closest] = versions
    .flatMap(ownAnswersIn)
    .map((answer) => {
      const own = subjectOfQuestion(answer.question);
      return { ...answer, likeness: Math.max(...asked.map((part) => likeness(part, own))) };
    })
    .filter(({ likeness }) => likeness >= MIN_LIKENESS)
    .sort((one, other) => other.likeness - one.likeness);
  return closest && { text: closest.text, excerpts: [excerptOf(closest.version, closest.source)] };
}

function ownAnswersIn(version: StoredVersion): OwnAnswer[] {
  const { content } = version;
  const [line] = content.answer ? answerPassages(content, ANSWER_LINE) : [];
  if (content.answer && line) {
    return [{ question: line.heading, text: content.answer.trim(), version, source: line }];
  }
  return sectionsIn(content.text)
    .filter(({ start, end }) => end - start <= KNOWLEDGE_QA_MAX)
    .map((section) => ({
      question: section.heading,
      text: FROM_NOTES + content.text.slice(section.start, section.end),
      version,
      source: section,
    }));
}

/** The words of a question, and the characters of a Chinese one, that tell what it is about. */
export function tellingWordsOf(question: string): string[] {
  const words =
    inPlainWords(question)
      .replace(QUESTION_WORDS, ' ')
      .match(/[a-z0-9+#]+|\p{Script=Han}/gu) ?? [];
  return words.filter((word) => !COMMON_CHARACTERS.includes(word));
}

function subjectOfQuestion(question: string): Set<string> {
  const telling = tellingWordsOf(question);
  // "好的" leaves one character, which a heading may have by chance.
  if (telling.join('').length < 2) return new Set();
  return new Set(telling.map((word) => word.slice(0, WORD_CHARACTERS)));
}

/** From 0 to 1. None where each asks for something else, too: "进程和线程", "线程和协程". */
function likeness(one: Set<string>, other: Set<string>): number {
  const shared = [...one].filter((word) => other.has(word)).length;
  const isWithin = shared > 0 && shared === Math.min(one.size, other.size);
  return isWithin ? shared / Math.max(one.size, other.size) : 0;
}
