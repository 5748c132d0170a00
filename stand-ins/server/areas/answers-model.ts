import { type Piece, pause } from '../replies';
import { COMMON_KNOWLEDGE } from './answers-for-all';
import { ASKS_FOR_INTRODUCTION, introductionFrom } from './answers-introduction';
import {
  INTRODUCTION,
  INTRODUCTION_IN_ENGLISH,
  OWN_STORY,
  type PreparedAnswer,
} from './answers-prepared';
import { tellingWordsOf } from './knowledge-answers/own-answers';
import { FROM_NOTES } from './knowledge-answers/wording';
import { CHINESE_RESUME, isSample } from './resumes-seed';

/** The language model: what it says, and the pace at which it says it. */

const FIRST_TOKEN_MS = 280;

/** A model sends a few characters at a time, and not evenly. Both lists go round. */
const TOKEN_CHARS = [2, 5, 3, 7, 4, 6, 3];
const TOKEN_GAPS_MS = [18, 25, 12, 40, 20];

/** Characters that ask for nothing else, whatever a question is about. */
const ASIDE =
  /[最大近突然出遇到解决释介接受看法待需要好方案经历验手写段两三过用啥上中给呀分享别次没面概]/g;

/** "有什么缺点？" and "这样做呢？" ask about what was said before. */
const POINTS_BACK = /^有什么|[这它他她]/;

/** `resume` is null where nothing is known of the person. Tests ask as the sample person. */
export function answerTo(question: string, resume: unknown = CHINESE_RESUME): string {
  const isOwn = isSample(resume);
  if (ASKS_FOR_INTRODUCTION.test(question)) {
    const prepared = /\p{Script=Han}/u.test(question) ? INTRODUCTION : INTRODUCTION_IN_ENGLISH;
    return (isOwn ? prepared : introductionFrom(resume, question)) || adviceOn(question);
  }
  const known = isOwn ? [...OWN_STORY, ...COMMON_KNOWLEDGE] : COMMON_KNOWLEDGE;
  // An interviewer says more than the question: "我看过你的简历了，为什么想换工作？"
  const clauses = question.split(/[，。？！；：,.?!;:]/);
  const prepared =
    known.find((answer) => isFor(answer, question)) ??
    known.find((answer) => clauses.some((clause) => isFor(answer, clause)));
  return prepared?.text ?? adviceOn(question);
}

/** "你最大的缺点" is about shortcomings, and "微前端有什么缺点" isn't. */
function isFor({ about, beside = about }: PreparedAnswer, question: string): boolean {
  const rest = question.replace(about, ' ').replace(beside, ' ').replace(ASIDE, ' ');
  const isNamed = question.search(about) >= 0;
  return isNamed && !POINTS_BACK.test(rest) && tellingWordsOf(rest).length === 0;
}

/** Whether a text only tells how to answer, also below "换一种讲法。". */
export const isAdvice = (text: string): boolean => /^(?:换一种讲法。\s+)?关于「/.test(text);

/** What a text says itself, without how to answer, or what stands above somebody's notes. */
export function contentOf(text: string): string {
  return isAdvice(text) ? '' : text.replace(/^换一种讲法。\s+/, '').replace(FROM_NOTES, '');
}

/** How an answer can be built, whatever is asked and in whichever trade. */
function adviceOn(question: string): string {
  const quoted = question.replace(/^(.{80}).+/su, '$1…');
  return `关于「${quoted}」，可以这样答：

1. **先直接回答**：一个结论、一个数字，或你最想问的事
2. **再说依据**：两三点理由或步骤，有亲身经历的就举一个
3. **最后收尾**：用一句话说回应聘的岗位

没有经历过的就照实说，再讲你会怎么做。`;
}

export function expansionOf(concept: string): string {
  return `「${concept}」可以分三层来讲：

- **是什么**：用一句外行也能听懂的话说明
- **为什么重要**：它解决什么问题，没有它会怎样
- **怎么用**：举一个你亲身经历或见过的例子，说清当时要注意什么

只听说过的部分就照实说，不必往深里讲。`;
}

export function tokensOf(text: string): string[] {
  const characters = [...text];
  const tokens: string[] = [];
  while (characters.length > 0) {
    tokens.push(characters.splice(0, TOKEN_CHARS[tokens.length % TOKEN_CHARS.length]).join(''));
  }
  return tokens;
}

const gapBefore = (token: number): number =>
  token === 0 ? FIRST_TOKEN_MS : (TOKEN_GAPS_MS[token % TOKEN_GAPS_MS.length] ?? 0);

export const writingTimeMs = (tokens: readonly string[]): number =>
  tokens.reduce((sum, _, at) => sum + gapBefore(at), 0);

/** The frame of each token, each after the time that it takes to think of. */
export function paced(tokens: readonly string[], frameOf: (token: string, at: number) => string) {
  return tokens.flatMap((token, at): Piece[] => [pause(gapBefore(at)), frameOf(token, at)]);
}
