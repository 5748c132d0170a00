/*
 * Holds the scripted questions, answers and finished reviews of three past interviews, and turns
 * the scripts into stored rounds. Questions are constants so that a review can cite the very text
 * of the round it judges. ROUNDS ties the scripts to interview ids, and seedQas walks the
 * interviews it is given, looks up their scripts and adds ids, numbers and times. The reviews are
 * written by hand and don't come from the scoring model.
 */
import { randomUUID } from 'node:crypto';
import type { InterviewRecord, InterviewReport } from '#shared/api/interview';
import { wireTime } from '../clock';
import type { StoredRound } from './answers-rounds';

/** What was asked and answered in the interviews that the person has behind them. */

const MINUTES_PER_QUESTION = 7;

/**
 * Shared keys: the seeded interviews, their rounds and their scripts are matched by these ids.
 * They must stay in lower case, because interviewOf lowers an id before looking it up.
 */
export const PAST = {
  good: 'a4d19c52-7e38-4b06-9f21-c85e30d7b6f4',
  unreviewed: '17f5e8b3-c920-4da4-86b7-2e9d41fa605c',
  mixed: 'd06b37ea-41c8-4f59-a3e2-98f17c5d2b40',
};

/**
 * The question and the answer are required; any other field given here replaces what seedQas would
 * fill in.
 */
type Told = Pick<StoredRound, 'questionText' | 'aiAnswer'> & Partial<StoredRound>;

/**
 * Inside the SVG text, < has to be escaped for the picture to parse, whereas the > of an arrow may
 * stand as it is.
 */
const LOOPS_PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="400" font-family="monospace" font-size="26" fill="#d6deeb">
<rect width="640" height="400" fill="#1e2030"/>
<text x="32" y="70">for (var i = 0; i &lt; 3; i++) {</text>
<text x="64" y="112">setTimeout(() => console.log(i));</text>
<text x="32" y="154">}</text>
<text x="32" y="250">for (let j = 0; j &lt; 3; j++) {</text>
<text x="64" y="292">setTimeout(() => console.log(j));</text>
<text x="32" y="334">}</text>
</svg>`;

const FIRST_PAINT: Told = {
  questionText: '你提到首屏从 4 秒降到了 2 秒，具体是怎么做的？',
  aiAnswer: `我先用真实用户的数据找到瓶颈，**六成时间花在等接口上**。

- **接口拆成两段**：首屏只取汇总，其余的滚动到了再取
- **按路由拆包**：首屏脚本从 1.9 MB 降到 520 KB
- **骨架屏直出**：静态部分在构建时渲染好

上线后下单转化率提升了 6%。`,
  isMarked: true,
};

/**
 * The screenshot carries its own bytes, which the thumbnail endpoint serves, and its question type
 * ends up in the QA record.
 */
const LOOPS: Told = {
  questionText: '下面两段循环分别输出什么？为什么不一样？',
  aiAnswer: `第一段输出 \`3 3 3\`，第二段输出 \`0 1 2\`。

\`var\` 只有一个 \`i\`，三个回调执行时循环已经结束，读到的都是 3。\`let\` 每一轮都有自己的 \`j\`，回调记住的是当时那一个。`,
  sourceType: 'screenshot',
  screenshot: {
    questionType: 'code_reading',
    thumbnail: { type: 'image/svg+xml', bytes: Buffer.from(LOOPS_PICTURE) },
  },
};

export const LONG_TABLE: Told = {
  questionText: '十万行的账单要在线核对，怎么保证滚动不卡？',
  aiAnswer: `只渲染看得见的行，**合计用增量计算**：改一行就只重算它所在的分组。

商家结算台这样做之后，对账从两天缩短到 3 小时。`,
};

const DISAGREEMENT: Told = {
  questionText: '和产品经理意见不一致时，你会怎么处理？',
  aiAnswer: '先对齐要解决的问题，再用一个小实验让数据说话。',
  sourceType: 'manual',
};

export const CHARTS: Told = {
  questionText: '几十个图表组件，你们是怎么保证风格和行为一致的？',
  aiAnswer: `把坐标轴、图例和提示框抽成**公共图层**，60 多个图表只描述自己的图形。

每次合并前跑一遍截图对比，样式回归基本在评审前就能发现。`,
};

const CACHING: Told = {
  questionText: '强缓存和协商缓存有什么区别？你们线上是怎么配的？',
  aiAnswer: '强缓存不发请求，协商缓存要问一次服务器。静态资源我们用的是强缓存。',
  isMarked: true,
};

const INCIDENT: Told = {
  questionText: '你们的发布流程是怎样的？出过事故吗？',
  aiAnswer: '先上预发，再按比例灰度。出过一次白屏，回滚之后就恢复了。',
};

/**
 * The order within a list is the order of asking: it sets both the round number and the time.
 */
const ROUNDS: Record<string, Told[]> = {
  [PAST.good]: [FIRST_PAINT, LOOPS, LONG_TABLE, DISAGREEMENT],
  [PAST.mixed]: [CHARTS, CACHING, INCIDENT],
  [PAST.unreviewed]: [
    {
      questionText: '请先简单介绍一下自己。',
      aiAnswer: `您好，我做了**五年前端**，现在在青禾网络负责商家平台的前端架构。

- 把首屏加载从 4 秒降到 2 秒，也带过两位新人
- 之前做数据可视化编辑器，维护 60 多个图表组件`,
    },
    {
      questionText: '为什么考虑离开现在的公司？',
      aiAnswer:
        '商家平台的架构已经稳定下来，我想去一个**还在快速变化的业务**，把做过的事在更大的规模上再做一遍。',
      isMarked: true,
    },
    { questionText: '你对薪资有什么期望？', aiAnswer: '希望先了解岗位的职级，再谈具体的数字。' },
  ],
};

/**
 * Takes the question from the script, so rewording it there changes the review along with it.
 */
const about = ({ questionText }: Told, score: number, comment: string) => ({
  question: questionText,
  score,
  comment: `参考回答${comment}`,
});

/**
 * The overall score is the mean of the four dimensions: 90 + 84 + 91 + 79 is 344, and a quarter of
 * that is 86. Nothing computes it, so change them together.
 */
export const GOOD_REVIEW: InterviewReport = {
  overallScore: 86,
  dimensionScores: {
    technicalDepth: 90,
    expressionClarity: 84,
    projectExperience: 91,
    logicalThinking: 79,
  },
  summary:
    '性能和渲染相关的参考回答很扎实，也给出了数字。涉及协作的偏短，结论有了，过程少。下一面大概率会追问带团队的经历，建议先准备两个例子。',
  strengths: [
    about(FIRST_PAINT, 94, '先说怎么定位，再说做法，最后用转化率收尾，听的人很容易记住。'),
    about(LOOPS, 88, '结论正确，解释只用了两句话。'),
  ],
  weaknesses: [
    {
      ...about(DISAGREEMENT, 68, '只有一个原则，没有发生过的事。'),
      suggestion: '换成你真的经历过的一次分歧，讲清楚谁反对、你做了什么、结果怎样。',
    },
  ],
  suggestions: [
    '准备两个和非技术同事配合的例子，每个控制在一分钟',
    '讲方案时补一句放弃了什么、为什么',
  ],
};

/**
 * Here too the overall score is the mean: 58 + 70 + 72 + 56 is 256, which gives 64.
 */
export const MIXED_REVIEW: InterviewReport = {
  overallScore: 64,
  dimensionScores: {
    technicalDepth: 58,
    expressionClarity: 70,
    projectExperience: 72,
    logicalThinking: 56,
  },
  summary:
    '参考回答讲清了做过的项目，基础题和流程题都停在了第一层，面试官问了两问的，第二问都一带而过。',
  strengths: [about(CHARTS, 82, '有抽象的思路，也有守住它的手段。')],
  weaknesses: [
    {
      ...about(CACHING, 54, '说对了区别，但没有提到任何响应头。'),
      suggestion: '说出入口页面和带哈希的资源各用什么头，以及为什么要分开。',
    },
    {
      ...about(INCIDENT, 56, '说全了流程，事故一带而过。'),
      suggestion: '讲怎么发现、多久恢复、之后加了什么检查。',
    },
  ],
  suggestions: ['把网络和缓存的基础再过一遍', '一道题里有两问时，先复述，再逐个回答'],
};

/**
 * An interview without a script adds no rounds. The n-th question is dated 7n minutes after the
 * start, so the fourth comes at 28 minutes. The script is spread last, which lets a screenshot or
 * manual question replace the default voice. Each round is a new object, so marking one later
 * leaves the constants alone.
 */
export function seedQas(interviews: readonly InterviewRecord[]): StoredRound[] {
  return interviews.flatMap(({ id: interviewId, startedAt }) =>
    (ROUNDS[interviewId] ?? []).map(
      (told, at): StoredRound => ({
        id: randomUUID(),
        interviewId,
        roundNumber: at + 1,
        sourceType: 'voice',
        createdAt: wireTime(Date.parse(startedAt) + (at + 1) * MINUTES_PER_QUESTION * 60_000),
        ...told,
      }),
    ),
  );
}
