/*
 * Turns the stored rounds of an interview into a report by matching patterns, so equal rounds give
 * equal reports. Each round is judged by itself: its sources are split off, its own words
 * extracted, and its score raised for each virtue found. reviewOf then parts answers with words
 * from mere advice, picks strengths and weaknesses, and averages the scores. Advice reaches the
 * weaknesses but no average.
 */
import type { InterviewReport, ReviewDimension, ReviewItem } from '#shared/api/interview';
import { splitAnswerReferences } from '#shared/knowledge/answer-references';
import { contentOf } from './answers-model';
import type { StoredRound } from './answers-rounds';

/**
 * The model that reviews the suggested answers of an interview. What an answer needs depends on its
 * question and on the trade, so a virtue counts where it is found, and is missed nowhere.
 */

const BASE_SCORE = 70;
const SCORE_PER_VIRTUE = 6;
const MAX_ITEMS = 3;

/**
 * The order of the keys is the order of the praise in a comment. The clarity pattern has no m
 * flag, so its short sentence must open the answer, while the logic pattern accepts a list item on
 * any line. A g flag would make test() remember its position between answers.
 */
const VIRTUES: Record<ReviewDimension, { shows: RegExp; praise: string }> = {
  technicalDepth: {
    shows: /```|\$\$|复杂度|索引|缓存|队列|架构|拆分|P99/,
    praise: '讲到了具体的机制',
  },
  expressionClarity: { shows: /\*\*|^.{1,40}[。！？]|^[ -~]{1,80}[.!?]/, praise: '重点突出' },
  projectExperience: {
    shows: /\d ?(?:%|[万元年月周天次人个份台米秒]|小时|分钟|毫秒|ms|hours|years)/,
    praise: '有数字作证',
  },
  logicalThinking: { shows: /^(?:-|\d\.) |先.+[再后]/m, praise: '条理分明' },
};

const ONLY_ADVICE = {
  comment: '这题只有思路，内容要你自己来补。',
  suggestion: '写下两三句自己的话，下次就不用现想。',
};
const SAYS_LEAST = {
  comment: '几个参考回答里，这题说得最少。',
  suggestion: '出声讲一遍，想想还能多说哪一句。',
};

interface Answer {
  question: string;
  /** Without its sources. Empty where there is only advice on how to answer. */
  words: string;
  praise: string[];
  score: number;
}

export function reviewOf(rounds: readonly StoredRound[]): InterviewReport {
  const answers = rounds.map(judge);
  const advised = answers.filter(({ words }) => !words);
  // filter makes a new array, so sorting by length leaves the order of answers, and thus of the
  // advice, as it was asked.
  const own = answers
    .filter(({ words }) => words)
    .sort((one, other) => other.words.length - one.words.length);
  // The shortest of at least two. A lone answer has nothing to be compared with, so it can be a
  // strength but never the briefest.
  const briefest = own.slice(1).at(-1);

  const strengths = own
    .filter((answer) => answer !== briefest && answer.praise.length > 0)
    .sort((one, other) => other.score - one.score)
    .map(({ question, score, praise }) => {
      return { question, score, comment: `参考回答${praise.join('，')}。` };
    });
  // Advice goes in first, so three such questions fill the list and the briefest answer is cut off
  // by MAX_ITEMS.
  const weaknesses: ReviewItem[] = advised.map(({ question }) => ({ question, ...ONLY_ADVICE }));
  if (briefest) {
    const { question, score } = briefest;
    weaknesses.push({ question, score, ...SAYS_LEAST });
  }
  // Averages the whole scores of the answers that show the virtue: with 82 and 76 where only the
  // first is orderly, logicalThinking is 82. Null means that no answer showed it.
  const scoreOf = (dimension: ReviewDimension) =>
    meanScore(own.filter(({ words }) => VIRTUES[dimension].shows.test(words)));

  return {
    overallScore: meanScore(own),
    dimensionScores: {
      technicalDepth: scoreOf('technicalDepth'),
      expressionClarity: scoreOf('expressionClarity'),
      projectExperience: scoreOf('projectExperience'),
      logicalThinking: scoreOf('logicalThinking'),
    },
    summary: [
      `这场一共 ${rounds.length} 个问题。`,
      strengths[0] && `参考回答写得最好的是「${strengths[0].question}」。`,
      weaknesses[0] && `下一面之前，最值得再准备的是「${weaknesses[0].question}」。`,
    ].join(''),
    strengths: strengths.slice(0, MAX_ITEMS),
    weaknesses: weaknesses.slice(0, MAX_ITEMS),
    suggestions: [
      ...(advised.length > 0 ? ['把只有思路的问题写成自己的回答，存进知识库，下一面就能用上'] : []),
      '挑两三个问题，不看参考回答，出声讲一遍',
    ],
  };
}

function judge({ questionText: question, aiAnswer }: StoredRound): Answer {
  const { body } = splitAnswerReferences(aiAnswer);
  const words = contentOf(body);
  const praise = Object.values(VIRTUES)
    .filter(({ shows }) => shows.test(words))
    .map((virtue) => virtue.praise);
  // From 70 with no virtue to 94 with all four.
  return { question, words, praise, score: BASE_SCORE + praise.length * SCORE_PER_VIRTUE };
}

/** None where nothing was judged. */
function meanScore(answers: readonly Answer[]): number | null {
  // Without this, an empty list would divide by zero and give NaN.
  if (answers.length === 0) return null;
  return Math.round(answers.reduce((sum, { score }) => sum + score, 0) / answers.length);
}
