import { type Piece, pause } from '../replies';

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
  [/介绍一下自己|自我介绍/, INTRODUCTION],
  [/十倍|高并发|流量/, TRAFFIC],
  [/重复扣款|幂等/, IDEMPOTENCE],
  [/换工作|离职/, MOTIVE],
  [/两数之和/, ALGORITHM],
  [/^[ -~]+$/, IN_ENGLISH],
];

export function answerTo(question: string): string {
  const known = ANSWERS.find(([topic]) => topic.test(question))?.[1];
  return (
    known ??
    `关于「${question.slice(0, 40)}」，我的思路是**先弄清目标和约束，再谈方案**：

1. 确认要解决的问题，以及衡量它的指标
2. 列出两三种可行的做法，比较成本和风险
3. 先在小范围验证，有了数据再推广

在商家结算台的几次改造中，我都是这样推进的。`
  );
}

export function expansionOf(concept: string): string {
  return `我对**${concept}**的理解分三层：

- **它解决什么**：在流量或故障超出预期时，让系统的行为仍然可控
- **代价是什么**：多一层机制，就多一处需要监控和演练的地方
- **我怎么用**：在商家结算台先压测找到水位，灰度一周，再全量上线

最常见的坑是只测了正常路径，没有测它自己失效时会怎样。`;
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
