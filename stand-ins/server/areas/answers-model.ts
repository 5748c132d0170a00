import { type Piece, pause } from '../replies';
import { ASKS_FOR_INTRODUCTION, introductionFrom } from './answers-introduction';
import { CHINESE_RESUME, isSample } from './resumes-seed';

/** The language model: what it says, and the pace at which it says it. */

const FIRST_TOKEN_MS = 280;

/** A model sends a few characters at a time, and not evenly. Both lists go round. */
const TOKEN_CHARS = [2, 5, 3, 7, 4, 6, 3];
const TOKEN_GAPS_MS = [18, 25, 12, 40, 20];

const INTRODUCTION = `您好，我做了**五年前端开发**，最近两年负责商家结算台。

- 把首屏加载从 4 秒降到 2 秒，下单转化率提升了 6%
- 让十万行账单能在线核对，对账从两天缩短到 3 小时
- 带过两位新人

我希望把性能优化和交易页面的经验，用在规模更大的系统上。`;

const TRAFFIC = `我会按**先保命、再削峰、后扩容**的顺序处理：

1. **限流**：在 Node.js 中间层用令牌桶，把流量压到数据库能承受的水位
2. **削峰**：支付请求先写入消息队列，页面显示排队进度
3. **扩容**：静态资源全部走 CDN，无状态的中间层直接加实例

需要多少实例，可以用排队论估算：

$$
N = \\left\\lceil \\frac{\\lambda \\cdot W}{c} \\right\\rceil
$$

其中 \\(\\lambda\\) 是每秒请求数，\\(W\\) 是平均耗时，\\(c\\) 是单个实例的并发上限。`;

const IDEMPOTENCE = `关键是让扣款**幂等**：请求都带唯一编号，重复的直接返回上次的结果。

\`\`\`ts
// 打开结算页时生成一次，重试时沿用
const requestId = crypto.randomUUID();
await pay({ requestId, orderId });
\`\`\`

- 页面在等结果时禁用支付按钮，超时后先查结果再重试
- 中间层按编号去重，数据库再用唯一索引兜底
- 每天与支付渠道对账，发现差异自动退款`;

const MOTIVE = `现在的团队给了我很多锻炼，但商家结算台已经进入**稳定维护期**，我想再往前走一步：

- 做规模更大、挑战更多的系统
- 从带新人走到带一个小团队，对结果负责

贵公司的业务正在快速增长，这两点都和这个岗位很契合。`;

const ALGORITHM = `用**哈希表**记下见过的数，遍历一遍即可：

\`\`\`python
def two_sum(nums, target):
    seen = {}
    for i, n in enumerate(nums):
        if target - n in seen:
            return [seen[target - n], i]
        seen[n] = i
\`\`\`

时间复杂度和空间复杂度都是 \\(O(n)\\)。`;

const IN_ENGLISH = `My latest project is the **checkout and billing site** for our merchants.

- I render only the rows in view, so a bill of 100,000 rows can be checked online
- I recalculate only what has changed, which cut reconciliation from two days to 3 hours

What I took from it is to measure first and to change one thing at a time.`;

const ANSWERS: readonly [topic: RegExp, answer: string][] = [
  [/^[ -~]+$/, IN_ENGLISH],
  [ASKS_FOR_INTRODUCTION, INTRODUCTION],
  [/十倍|高并发|流量/, TRAFFIC],
  [/重复扣款|幂等/, IDEMPOTENCE],
  [/换工作|离职/, MOTIVE],
  [/两数之和/, ALGORITHM],
];

/** `resume` is null where nothing is known of the person. Tests ask as the sample person. */
export function answerTo(question: string, resume: unknown = CHINESE_RESUME): string {
  const known = ANSWERS.find(([topic]) => topic.test(question))?.[1];
  const holdsForAll = known === ALGORITHM || known === IDEMPOTENCE;
  if (known && (holdsForAll || isSample(resume))) return known;
  const introduction = ASKS_FOR_INTRODUCTION.test(question) && introductionFrom(resume, question);
  return introduction || adviceOn(question);
}

/** Whether a text only tells how to answer. */
export const isAdvice = (text: string): boolean => text.startsWith('关于「');

/** How an answer can be built, whatever is asked and in whichever trade. */
export function adviceOn(question: string): string {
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
