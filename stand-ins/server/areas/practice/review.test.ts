/*
 * Checks how answers are judged, from single texts up to whole reports. lacksOf and isAnswer test
 * one text at a time, while hold plays a list of answers through a real Interviewer and returns
 * the review together with the follow-ups asked. The position of an answer in that list decides
 * which question it meets, so an extra follow-up shifts all answers after it.
 */
import { expect, test } from 'vitest';
import type { InterviewerStyle } from '#shared/practice/records';
import { PRACTICE_ANSWERS } from '../../../capture/practice';
import { type Gap, isAnswer, weigh } from './gaps';
import { Interviewer } from './interviewer';
import { outlineFor, type PracticeSetup, type QuestionName } from './questions';
import { review } from './review';

/**
 * Each sample needs a size that is left after ordinals are removed: '第二天就少了两成' loses '第二' and
 * still has '两成'.
 */
const FIGURES = `我用了二十分钟就恢复了 两周 百分之三十 三分之一 一半 三倍 好几倍 十几个 三十多人 六成 四秒
  半小时 一个小时 上线只有一周 省了一个月 十万行 日活三百万 降到20% 第二天就少了两成 提前四天 卖了九万多
  省了五元 读了十一本`;
/**
 * Here the number names something or has no unit: in '用Vue3重写' the 'e3' is removed before digits
 * are looked for, and '双十一' has nothing countable after it.
 */
const NO_FIGURES = `第二天 第2天 第十二周 一个 一下 一起 第一 一直 一些 一次 万一周末 统一周期 十分满意 千万别
  每一步 有一天 每一周 上半年 前端这一半 两边 一点 用Vue3重写 双十一`;

/**
 * Shows every sign but that of a full introduction: 先, 六成, 我, 因为 and 上线后, in 25 characters where
 * intro wants 100. A change to the text must keep them all, as many tests use it as the answer
 * that leads to no follow-up.
 */
const COMPLETE = '我先量了时间，因为六成在等接口，上线后对比了一周。';
/**
 * Lacks all that project-key-step expects. 我们 matters here: without it, nobody would miss the
 * speaker's own part.
 */
const VAGUE = '主要是我们把首屏做快了，大家都满意。';

const SHORT = '说得太短，听不出具体情况。';

const SETUP: PracticeSetup = {
  practiceType: 'PROJECT_DEEP_DIVE',
  interviewerStyle: 'BUSINESS_LEAD',
  questionCount: 3,
  voice: false,
  positionCategory: 'tech',
};

/**
 * The text goes in under the main question's name, so it never counts as told when asked, and this
 * style adds no further expectations.
 */
const lacksOf = (question: QuestionName, text: string): Gap[] =>
  weigh(question, [{ name: question, text }], 'BUSINESS_LEAD').lacks;

const FLUENT = {
  durationMs: 9000,
  charCount: 30,
  charsPerMinute: 200,
  longPauses: 0,
  fillerCount: 0,
};

/** Who is asked more than they have answers for leaves the practice there. */
function hold(answers: readonly string[], setup: Partial<PracticeSetup> = {}) {
  const interviewer = new Interviewer({ ...SETUP, ...setup });
  // Each text goes to whatever question is open at that moment, which may be a follow-up. Texts
  // left over after the last question are ignored.
  for (const text of answers) {
    // The text doubles as the request key; the interviewer stores keys without comparing them, so
    // repeated texts do no harm.
    const given = { requestKey: text, text, durationMs: 9000, speechStats: FLUENT };
    const answer = { ...given, inputMode: 'VOICE' } as const;
    if (interviewer.open) interviewer.close(interviewer.open, text, answer);
  }
  const followUps = interviewer.asked.filter(({ parentTurnId }) => parentTurnId);
  return { ...review(interviewer, false), followUps: followUps.map(({ name }) => name) };
}

test('a figure is a size, in digits or in words', () => {
  // project-result expects DATA, which has no needless rule, and every sample has a Chinese
  // character. So DATA is missing exactly when no size is found.
  const hasFigure = (text: string): boolean => !lacksOf('project-result', text).includes('DATA');
  // Collects the offenders instead of a boolean, so that a failure shows which samples were
  // misread.
  expect(FIGURES.split(/\s+/).filter((text) => !hasFigure(text))).toEqual([]);
  expect(NO_FIGURES.split(/\s+/).filter(hasFigure)).toEqual([]);
});

// Some rows pass without the sign itself. '月结原来要9天，现在5天。' needs no VALIDATION because it has
// sizes, and the stock story needs no METHOD because it has over 25 characters. '比较稳定' is no
// TRADEOFF, since 比较 counts only before 了 or 过. The English row is held to clarify alone.
test.each<[QuestionName, string, Gap[]]>([
  ['hr-leaving', '夜班太多了，想找一个白班多一点的。', []],
  ['hr-plan', '当店长。', ['clarify']],
  ['project-again', '应该早点让家属参与吧，我们一开始只培训了护士。', []],
  ['behavior-lead', '试衣间放了一盒头绳，是我自己买的，客人觉得很贴心。', []],
  ['project-key-step', VAGUE, ['METHOD', 'DATA', 'OWNERSHIP', 'TRADEOFF']],
  ['project-key-step', '我先换了两家供应商，新的比较稳定。', ['TRADEOFF']],
  ['project-trouble', '库存对不上。我把差异按仓库列出来，才知道是退料没有开单子。', []],
  ['project-result', '月结原来要9天，现在5天。', []],
  ['project-result', '大家都觉得轻松多了。', ['DATA', 'VALIDATION']],
  ['project-result', '月底的账现在都核对得上。', ['DATA']],
  ['project-result', 'Sales went up, and buyers come back.', []],
])('to %s, "%s" lacks %j', (question, text, lacks) => {
  expect(lacksOf(question, text)).toEqual(lacks);
});

// Clauses are judged one by one. In '不会，没学过，后来师傅手把手教我的' two of three give up, but the last has 10
// of the 15 characters, so it is an answer. '测试测试测试' is all filler, and 'asdf asdf asdf' fails as
// a repetition.
test.each([
  ['不知道', false],
  ['嗯……这个我不太会', false],
  ['算法这块没接触过。', false],
  ["Sorry, I don't know.", false],
  ['我刚毕业，没有项目经验', false],
  ['说不上来', false],
  ['我不知道，没想过，反正先混着', false],
  ['不清楚，你说呢？', false],
  ['这题跳过，换一题吧', false],
  ['哎呀，啊啊啊啊', false],
  ['测试测试测试', false],
  ['asdf asdf asdf', false],
  ['数据库这块没接触过', false],
  ['没做过管理', false],
  ['不是很清楚', false],
  ['下一题，谢谢', false],
  ['最难的是需求不清楚。', true],
  ['有一次交表忘了。', true],
  ['货损现在基本没有了。', true],
  ['不会放弃！', true],
  ['当时不知道原因，后来量了电压', true],
  ['没有，领导安排什么就做什么。', true],
  ['没想过换供应商，太贵了', true],
  ['我想换个环境', true],
  ['不懂就问', true],
  ['项目没做好', true],
  ['没考好', true],
  ['没什么难的', true],
  ['谁先来先做', true],
  ['一直没出过问题', true],
  ['不是我做的', true],
  ['不会，没学过，后来师傅手把手教我的', true],
  ['对，对，对，是我做的', true],
])('whether "%s" is an answer: %s', (text, expected) => {
  expect(isAnswer(text)).toBe(expected);
});

test('what most answers have is praised, unless it is the first thing to change', () => {
  const most = [COMPLETE, COMPLETE, COMPLETE, COMPLETE];
  const setup = { practiceType: 'COMPREHENSIVE', questionCount: 5 } as const;
  // The last answer meets project-trouble and shows no METHOD. The follow-up it causes stays open,
  // as no text is left for it.
  const { strengths, secondary, topImprovement, dimensions } = hold(
    [...most, '我重启了一下。'],
    setup,
  );
  expect(topImprovement?.title).toBe('把做法拆成两三步来讲');
  // Two of the three questions that expect METHOD show it, yet '做法有先后' is left out, being the
  // first thing to change.
  expect(strengths).toEqual(['有数字', '说清了自己做的部分', '讲了为什么这么选', '说得明白']);
  expect(secondary).toEqual(['把自我介绍讲满一分钟']);
  expect(dimensions.structure?.note).toBe('自我介绍离一分钟还差不少；有的回答没讲具体是怎么做的');
});

test.each([
  ['考虑过，太贵了。', '做法有先后，有数字，说清了自己做的部分，讲了为什么这么选。'],
  ['没想过，只有这个办法。', '做法有先后，有数字，说清了自己做的部分。'],
  ['我喜欢唱歌。', '做法有先后，有数字，说清了自己做的部分。'],
  [
    '还谈过一家外地的，价格低一些，可是送一趟货要五天，夏天还容易坏在路上。',
    '做法有先后，有数字，说清了自己做的部分，讲了为什么这么选。',
  ],
])('"%s", said when asked for a reason, isn’t missing one', (told, comment) => {
  // The second text lacks just TRADEOFF, so the third answers that follow-up. '考虑过' is a sign of a
  // reason; '没想过' isn't, but having been asked it is no longer lacking. The long one has no such
  // sign either and counts because '五天' brings its vagueness to 0.
  const { followUps, turns } = hold([COMPLETE, '我先换了两家供应商。', told]);
  expect(followUps).toEqual(['TRADEOFF']);
  expect(turns[1]?.comment).toBe(comment);
});

test('who presses asks more of what happened, and nothing of what never did', () => {
  const setup = { practiceType: 'INTRO_BEHAVIORAL', questionCount: 3 } as const;
  const story = '他想先换货架，我想先清库存，最后按我说的做。';
  const ask = (interviewerStyle: InterviewerStyle, answer: string) =>
    hold([COMPLETE, answer], { ...setup, interviewerStyle }).followUps;
  expect(ask('BUSINESS_LEAD', story)).toEqual([]);
  // Pressing adds TRADEOFF to behavior-conflict, where otherwise ten characters are enough.
  expect(ask('PRESSURE', story)).toEqual(['TRADEOFF']);
  expect(ask('PRESSURE', '没有吵过架，我一般听别人的。')).toEqual([]);
  // '没什么' near the start makes METHOD needless, and without 我们 so is OWNERSHIP.
  const smooth = [COMPLETE, COMPLETE, '没什么难的，都很顺利。'];
  expect(hold(smooth, { practiceType: 'PROJECT_DEEP_DIVE' }).followUps).toEqual([]);
});

test('of a question without an answer the report says only that, and nobody asks further', () => {
  // '不知道' is no answer, so the third text meets the next main question and not a follow-up.
  const { followUps, turns, secondary, dimensions } = hold([COMPLETE, '不知道', COMPLETE]);
  expect(followUps).toEqual([]);
  expect(turns[1]).toMatchObject({ score: null, comment: '这题没有答上来。', betterAnswer: '' });
  expect(secondary).toEqual(['答不上来的题，也说说想法']);
  expect(dimensions.contentAccuracy?.note).toBe('有的题没有答上来；说得明白');
});

test('who knows no answer gets a report that says so, and only who gives none gets no report', () => {
  const { overallScore, dimensions, turns, ...rest } = hold(['不知道', '没想过', '不清楚']);
  const scores = Object.values(dimensions).map(({ score }) => score);
  expect([overallScore, ...scores]).toEqual([25, null, null, null, null, null]);
  expect(turns.map(({ comment }) => comment)).toEqual(Array(3).fill('这题没有答上来。'));
  expect(rest).toMatchObject({ strengths: [], secondary: ['答不上来的题，也说说想法'] });
  // With no text at all the introduction stays open, so no turn is closed, unlike above, where
  // three were closed without a real answer.
  expect(hold([]).fallbackNotes).toEqual(['NO_ANSWERS']);
});

test.each([VAGUE, '今天天气不错。', 'We worked late.'])(
  '"%s" counts as much as no answer or more, and a skipped question doesn’t count',
  (weak) => {
    // The overall score comes first, then the dimensions in their own order, with null as 0 so
    // that they can be compared.
    function marks(...third: string[]): number[] {
      const { overallScore, dimensions } = hold([COMPLETE, COMPLETE, ...third]);
      return [overallScore, ...Object.values(dimensions).map(({ score }) => score ?? 0)];
    }
    // COMPLETE causes no follow-up, so the third text meets project-trouble. Without one that
    // question stays open.
    const [none, answered, skipped] = [marks('不知道'), marks(weak), marks()];
    expect(none.filter((mark, at) => mark > (answered[at] ?? 0))).toEqual([]);
    // Strictly lower is required of the overall score and the first three dimensions only.
    expect(none.slice(0, 4).filter((mark, at) => mark >= (skipped[at] ?? 0))).toEqual([]);
  },
);

test('what may be about the weather is neither praised nor asked for figures', () => {
  // With 11 to 13 characters they pass the ten of clarify, so nothing is asked further, but
  // without any sign they stay vague: 13 characters give 1 - 13/30, about 0.57. Above 0, weigh
  // empties what they have.
  const small = [
    '今天天气不错，我吃了包子。',
    '我喜欢打篮球，周末经常去。',
    '我觉得猫比狗可爱多了。',
  ];
  const { followUps, strengths, turns, overallScore, dimensions } = hold(small, {
    practiceType: 'HR',
  });
  expect([followUps, strengths]).toEqual([[], []]);
  expect(turns.slice(1).map(({ comment }) => comment)).toEqual([SHORT, SHORT]);
  expect(overallScore).toBeLessThan(45);
  expect(dimensions.contentAccuracy?.score).toBeLessThan(40);
});

test('a better answer repeats what was said, in whole sentences', () => {
  const { turns } = hold([COMPLETE, '补做记录', '按原则来，不会放弃！']);
  // The second text answers the follow-up for METHOD but has no sign of it, so the bridge for
  // METHOD still comes after both. A full stop is added where one is missing, and '！' is kept.
  expect(turns[1]?.betterAnswer).toMatch(/^补做记录。按原则来，不会放弃！具体做法是，/);
});

test.each([3, 5])(
  'the spoken trial of %i questions gets no follow-up, and a full report',
  (questionCount) => {
    // PRESSURE allows the most follow-ups and expects the most, so an answer that passes here
    // leaves the least to ask.
    const setup = {
      practiceType: 'COMPREHENSIVE',
      interviewerStyle: 'PRESSURE',
      questionCount,
    } as const;
    expect(outlineFor({ ...SETUP, ...setup })).toHaveLength(questionCount);
    const said = PRACTICE_ANSWERS.flatMap(({ script }) => script.map(({ text }) => text));
    const { followUps, topImprovement, turns, strengths } = hold(said, setup);
    expect(followUps).toEqual([]);
    expect(topImprovement?.title).toBe('把自我介绍讲满一分钟');
    // A turn without a score counts as 0 here, so this also rules out a second one that went
    // unanswered.
    expect(turns.filter(({ score }) => (score ?? 0) < 75)).toHaveLength(1);
    expect(strengths).toContain('有数字');
  },
);
