import { expect, test } from 'vitest';
import { gapsIn } from './gaps';
import { Interviewer } from './interviewer';
import { review } from './review';

const FIGURES = `我用了二十分钟就恢复了 两周 百分之三十 三分之一 一半 三倍 好几倍 十几个 三十多人 六成 四秒
  半小时 一个小时 上线只有一周 省了一个月 十万行 日活三百万 降到20% 第二天就少了两成`;
const NO_FIGURES = `第二天 第2天 第十二周 一个 一下 一起 第一 一直 一些 一次 万一周末 统一周期 十分满意 千万别
  每一步 有一天 每一周 上半年 前端这一半 两边 一点 用Vue3重写`;

const COMPLETE = '我先量了时间，因为六成在等接口，上线后对比了一周。';

test('a figure is a size, in digits or in words', () => {
  const hasFigure = (text: string): boolean => !gapsIn(text).includes('DATA');
  expect(FIGURES.split(/\s+/).filter((text) => !hasFigure(text))).toEqual([]);
  expect(NO_FIGURES.split(/\s+/).filter(hasFigure)).toEqual([]);
});

/** The first answer is the introduction. */
function reviewOf(answers: readonly string[]) {
  const interviewer = new Interviewer({
    practiceType: 'HR',
    interviewerStyle: 'HR',
    questionCount: 3,
    voice: false,
    positionCategory: 'tech',
  });
  for (const text of answers) {
    const answer = { requestKey: text, text, inputMode: 'TEXT', durationMs: 9000 } as const;
    if (interviewer.open) interviewer.close(interviewer.open, text, answer);
  }
  return review(interviewer, false);
}

test('what half of the answers have isn’t praised as usual, nor said to be missing in all', () => {
  const { strengths, secondary, topImprovement, dimensions } = reviewOf([
    COMPLETE,
    '我因为六成在等接口，改了接口，上线后对比了一周。',
  ]);
  expect(strengths).not.toContain('多数回答做法有先后');
  expect([topImprovement?.title, ...(secondary ?? [])]).toContain('把做法拆成两三步来讲');
  expect(dimensions.structure?.note).toBe('有的回答没讲具体是怎么做的；说清了自己做的部分');
});

test('nothing is to be improved where only the introduction lacks a method', () => {
  const { secondary, topImprovement } = reviewOf(['我做了五年前端。', COMPLETE]);
  expect([topImprovement, secondary]).toEqual([undefined, []]);
});

test.each([
  [['不知道', '补做记录'], '补做记录。'],
  [['按原则来', '不会放弃！'], '按原则来。不会放弃！'],
  [['We checked every chart', "Sorry, I don't know."], 'We checked every chart. '],
  [['嗯……这个我不太会', '没想过'], ''],
])('after %j, a better answer begins with "%s"', (answers, beginning) => {
  const { turns, topImprovement } = reviewOf([COMPLETE, ...answers]);
  const ending = '具体做法是，先……，再……。结果从……变成了……。';
  expect(turns[1]?.betterAnswer).toBe(beginning && beginning + ending);
  expect(topImprovement?.detail).toContain(`你说「${answers[0]}」`);
});
