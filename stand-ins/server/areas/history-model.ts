import type { InterviewReport, ReviewDimension, ReviewItem } from '#shared/api/interview';
import { splitAnswerReferences } from '#shared/knowledge/answer-references';
import { isAdvice } from './answers-model';
import type { StoredRound } from './answers-rounds';

/** The model that reviews an interview. It looks for four virtues in each suggested answer. */

const BASE_SCORE = 50;
const SCORE_PER_VIRTUE = 11;
const GOOD_FROM = 75;
const MAX_ITEMS = 3;

interface Virtue {
  shows: RegExp;
  praise: string;
  lack: string;
  advice: string;
}

const VIRTUES: Record<ReviewDimension, Virtue> = {
  technicalDepth: {
    shows: /```|\$\$|复杂度|索引|缓存|队列|架构|拆分|P99/,
    praise: '讲到了具体的机制',
    lack: '没有讲到具体的做法',
    advice: '挑一个关键的做法，往下多讲一层',
  },
  expressionClarity: {
    shows: /\*\*/,
    praise: '重点突出',
    lack: '重点不突出',
    advice: '第一句话先给结论',
  },
  projectExperience: {
    shows: /\d+(?:\.\d+)? ?(?:%|毫秒|秒|小时|人|ms|hours)/,
    praise: '有数字作证',
    lack: '缺少能说明结果的数字',
    advice: '补一个亲身经历的例子，报出改之前和改之后的数字',
  },
  logicalThinking: {
    shows: /^(?:-|\d\.) /m,
    praise: '条理分明',
    lack: '没有分层展开',
    advice: '分成两三点来讲，先说一共有几点',
  },
};

const ALL = Object.values(VIRTUES);

interface Judged extends ReviewItem {
  score: number;
}

export function reviewOf(stored: readonly StoredRound[]): InterviewReport {
  const rounds = stored.map((round) => ({ ...round, aiAnswer: ownWordsOf(round.aiAnswer) }));
  const judged = rounds.map(judge).sort((one, other) => other.score - one.score);
  const good = judged.filter(({ score }) => score >= GOOD_FROM);
  const weak = judged.filter(({ score }) => score < GOOD_FROM).reverse();
  const shareOf = ({ shows }: Virtue): number =>
    rounds.filter(({ aiAnswer }) => shows.test(aiAnswer)).length / rounds.length;
  const scoreOf = (virtue: Virtue): number =>
    Math.round(BASE_SCORE + shareOf(virtue) * SCORE_PER_VIRTUE * ALL.length);

  return {
    overallScore: Math.round(judged.reduce((sum, { score }) => sum + score, 0) / judged.length),
    dimensionScores: {
      technicalDepth: scoreOf(VIRTUES.technicalDepth),
      expressionClarity: scoreOf(VIRTUES.expressionClarity),
      projectExperience: scoreOf(VIRTUES.projectExperience),
      logicalThinking: scoreOf(VIRTUES.logicalThinking),
    },
    summary: [
      `这场一共 ${rounds.length} 个问题。`,
      good[0] && `参考回答写得最好的是「${good[0].question}」。`,
      weak[0] && `下一面之前，最值得再准备的是「${weak[0].question}」。`,
    ].join(''),
    strengths: good.slice(0, MAX_ITEMS),
    weaknesses: weak.slice(0, MAX_ITEMS),
    suggestions: ALL.filter((virtue) => shareOf(virtue) <= 0.5).map(({ advice }) => advice),
  };
}

/** Neither the quoted sources nor advice on how to answer. */
function ownWordsOf(aiAnswer: string): string {
  const { body } = splitAnswerReferences(aiAnswer);
  return isAdvice(body) ? '' : body;
}

function judge({ questionText: question, aiAnswer }: StoredRound): Judged {
  const shown = ALL.filter(({ shows }) => shows.test(aiAnswer));
  const lacking = ALL.filter((virtue) => !shown.includes(virtue));
  const score = BASE_SCORE + (aiAnswer ? shown.length : -1) * SCORE_PER_VIRTUE;
  const remarks =
    score >= GOOD_FROM ? shown.map(({ praise }) => praise) : lacking.map(({ lack }) => lack);
  const comment = aiAnswer ? remarks.join('，') : '只给了思路，内容要靠你自己的经历';
  return {
    question,
    score,
    comment: `参考回答${comment}。`,
    ...(score < GOOD_FROM && {
      suggestion: `用自己的话讲时，${lacking.map(({ advice }) => advice).join('；')}。`,
    }),
  };
}
