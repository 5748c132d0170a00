/*
 * Holds what the sample person says: an introduction in two languages, and a list of answers with
 * the patterns of the questions they suit. `answerTo` uses them only when the résumé is the sample
 * one, and tries this list ahead of the common knowledge. It tests the whole question against all
 * entries first and its clauses after that, and the first entry that fits wins, so the order of
 * the list decides where two would fit. If none does, general advice is given. Two answers are
 * taken from the history seed, so they read the same there.
 */
import { CHARTS, LONG_TABLE } from './history-seed';

/**
 * `isFor` requires `about` to occur, then blanks out `about`, `beside` and some common filler
 * characters; a telling word in what remains rules the answer out. "微前端有什么缺点" names 缺点, but 微前端 is
 * left over, so the answer on shortcomings doesn't fit. Without a `g` flag a pattern blanks only
 * its first match, so a `beside` that lists several words needs the flag. Where `beside` is
 * missing, `about` is applied a second time. The flag does no harm in `about`, because `search`
 * and `replace` don't start from a remembered position, as `test` would.
 */
export interface PreparedAnswer {
  /** What a question has to name. */
  readonly about: RegExp;
  /** What else it may name. With anything more, it asks for something else. */
  readonly beside?: RegExp;
  /** It is read aloud. The first paragraph is drawn large, so it says no more than the conclusion. */
  readonly text: string;
}

/**
 * Given when the question asks for an introduction and contains a Chinese character; other
 * people's introductions are put together by `introductionFrom`. The figures come back in the
 * answers below: 4 seconds to 2, 6% more conversion, 100,000 rows, two days down to 3 hours.
 * Whoever changes one here has to change it there and in the English text, or the person
 * contradicts themselves within one interview. Line breaks and spaces inside the backticks are
 * part of the answer, so its lines start at the margin, and the blank lines separate paragraphs
 * and list.
 */
export const INTRODUCTION = `您好，我做了**五年前端开发**，最近两年负责商家结算台。

- 把首屏加载从 4 秒降到 2 秒，下单转化率提升了 6%
- 让十万行账单能在线核对，对账从两天缩短到 3 小时
- 带过两位新人

我希望把性能优化和交易页面的经验，用在规模更大的系统上。`;

/**
 * Given when a question like "Tell me about yourself" contains no Chinese character at all; "请
 * introduce yourself" still gets the Chinese one. It tells the same story as the text above, with
 * the same five years, figures and two new developers, and the English entries at the end of
 * `OWN_STORY` build on it. It stands outside that list because `answerTo` checks for an
 * introduction before it looks at any prepared answer, so no pattern is needed here.
 */
export const INTRODUCTION_IN_ENGLISH = `Hello, I'm Zhixia, and I've been a **front-end developer for five years**.

I now lead the front end of our checkout and billing site.

- I cut our loading time from 4 seconds to 2, which raised conversion by 6%
- Checking bills of 100,000 rows took two days, and now takes 3 hours
- I've mentored two new developers

I'd like to bring this experience to a larger system.`;

/** The sample person's own story. What it tells also stands in their résumé, notes and past interviews. */
export const OWN_STORY: readonly PreparedAnswer[] = [
  {
    about: /(?:订单|访问|用户|流量).{0,6}十倍|高并发|流量(?:突增|激增|暴涨)/,
    beside: /应对|大促|流量/g,
    text: `我会按**先保命、再削峰、后扩容**的顺序处理：

1. **限流**：在 Node.js 中间层用令牌桶，把流量压到数据库能承受的水位
2. **削峰**：支付请求先写入消息队列，页面显示排队进度
3. **扩容**：静态资源全部走 CDN，无状态的中间层直接加实例

需要多少实例，可以用排队论估算：

$$
N = \\left\\lceil \\frac{\\lambda \\cdot W}{c} \\right\\rceil
$$

其中 \\(\\lambda\\) 是每秒请求数，\\(W\\) 是平均耗时，\\(c\\) 是单个实例的并发上限。`,
  },
  {
    about: /换工作|跳槽|离职|离开|看.{0,4}机会/,
    beside: /原因|从|家|公司|团队|现在|考虑/g,
    text: `现在的团队给了我很多锻炼，但商家结算台已经进入**稳定维护期**，我想再往前走一步：

- 做规模更大、挑战更多的系统
- 从带新人走到带一个小团队，对结果负责

贵公司的业务正在快速增长，这两点都和这个岗位很契合。`,
  },
  {
    about: /(?:[你您]|自己).*优缺点|^优缺点$|优[点势].{0,3}(?:缺点|不足|劣势)|缺点.{0,3}优点/,
    text: `优点是**先量清楚再动手**，缺点是**估工期偏乐观**。

- 首屏要等 4 秒的时候，我先查出六成时间花在等接口上，再去拆接口，最后降到了 2 秒
- 有一次我低估了老接口的改造量，灰度晚了两周。现在我会先试改最难的一处，再报时间`,
  },
  {
    about: /优[点势]|为(?:什么|啥).{0,2}(?:录用|选择?|要)你/,
    beside: /个人|核心|概括|一句话/g,
    text: `我最大的优点是**先量清楚再动手**。

结算页的首屏原来要等 4 秒。我没有马上改代码，而是先用真实用户的数据找原因，发现六成时间花在等接口上。

所以我先拆接口，首屏降到了 2 秒，下单转化率也提升了 6%。`,
  },
  {
    about: /缺点|不足|短板|弱点|劣势/,
    beside: /之处|性格/g,
    text: `我的缺点是**估工期偏乐观**。

做商家结算台时，我低估了老接口的改造量，灰度晚了两周。

从那以后，我会先试改最难的一处，再报时间，有风险也提前说。`,
  },
  {
    about: /为(?:什么|啥|何)[你您想会要]*(?:来|选|加入|应聘|投|对)|吸引/,
    beside: /我们|公司|岗位|职位|面试|这[里儿个家种]|感兴趣|[来择递小]|哪里/g,
    text: `我想把做过的事，**在更大的规模上再做一遍**。

- 我擅长性能优化和交易页面，和这个岗位要做的很接近
- 贵公司的业务正在快速增长，我也有机会从带新人走到带一个小团队`,
  },
  {
    about:
      /(?:期望|希望|想要).{0,4}(?:薪[资水酬]|工资|钱)|薪[资水酬].{0,4}(?:期望|要求)|^薪资$|工资.{0,2}要|要多少钱/,
    beside: /范围/g,
    text: `我更看重岗位和团队，**薪资希望在现在的基础上有合理的涨幅**。

具体的数字，我想先了解这个岗位的职级和薪资结构再谈。方便说一下大致的范围吗？`,
  },
  {
    about: /规划|目标|未来|年[以之]?后/g,
    beside: /接下来|以后|职业|发展|[一三五十几到\d]|年|希望|打算|成为.*/g,
    text: `接下来几年，我想**从带新人走到带一个小团队**。

1. 先把业务做熟，独立负责一块核心页面
2. 再牵头跨团队的技术方案，继续往性能和大数据量的方向深入
3. 然后带一个小团队，对结果负责`,
  },
  {
    about: /难[点题]|最难|最(?:大|有).{0,2}(?:挑战|困难|问题)/,
    beside: /项目|技术|问题|部分|这个/g,
    text: `最难的是**让十万行账单能在线核对**，当时对账要两天。

1. 我先给每一步计时，发现每次都在从头算起
2. 所以改成只算变动的部分，页面也只渲染看得见的行
3. 测试通过后才上线

对账从两天缩短到了 3 小时。`,
  },
  {
    about: /项目(?![经管]理)|商家结算台/,
    beside: /满意|把握|成就感|简历|负责|担任|角色|挑/g,
    text: `我最近负责的是**商家结算台**，商家在上面结算和对账。

我是前端负责人，用的是 React、TypeScript 和 Node.js。

- **打开快**：首屏从 4 秒降到 2 秒，下单转化率提升了 6%
- **对账快**：十万行账单可以在线核对，从两天缩短到 3 小时
- **扛得住**：大促订单涨到十倍以上，靠限流和排队平稳度过`,
  },
  {
    about: /(?:意见|想法).{0,4}(?:不[一合同统]|分歧|冲突)|(?:同事|领导|经理).{0,3}(?:分歧|冲突)/,
    beside: /产品|经理|同事|领导|上级|后端|开发|团队|致|推进/g,
    text: `我会**先对齐要解决的问题，再用一个小实验让数据说话**。

有一次同事想换掉整个框架，我担心赶不上大促，就提议先改最慢的一页。

两周后我们对比了数据，大家都同意了。`,
  },
  {
    about: /性能优化|首屏|白屏|(?:页面|网页)(?:打开|加载)?.{0,2}慢/,
    beside: /商家结算台|前端|页面|优化|加载|时间|提到|降到|[\d秒把从长慢]/g,
    text: `我会**先找瓶颈，再动手改**。

结算页的首屏原来要等 4 秒，六成时间花在等接口上，所以我做了三件事：

1. **接口拆成两段**：首屏只取汇总，其余的滚动到了再取
2. **按路由拆包**：首屏脚本从 1.9 MB 降到 520 KB
3. **骨架屏直出**：静态部分在构建时渲染好

首屏降到了 2 秒，下单转化率提升了 6%。`,
  },
  {
    about: /对账(?=.*两天)(?=.*小时)|十万行/,
    beside: /账单|表格|列表|在线|核对|渲染|保证|滚动|两天|变成|缩短|降到|小时|不?卡|[\d三把从]/g,
    text: LONG_TABLE.aiAnswer,
  },
  {
    about: /图表组件(?=.*(?:维护|一致))/,
    beside: /维护|保证|风格|行为|一致|[\d几十]/g,
    text: CHARTS.aiAnswer,
  },
  {
    about: /(?:最大?的?|一次)失败|失败(?:过|的?(?:经历|项目|事))/,
    beside: /项目|经历|情/g,
    text: `有一次，**商家结算台的灰度晚了两周**。

原因在我：没有先试，就报了工期，低估了老接口的改造量。

从那以后，我会先试改最难的一处，再报时间，有风险也提前说。`,
  },
  {
    about: /到岗|入职(?![的后多时])/,
    beside: /马上|立[即刻]|随时|时间|[快久来]/g,
    text: `我还在职，**确定录用后一个月左右可以到岗**。

这段时间用来办离职手续，把商家结算台交接好。如果您这边比较急，我会尽量提前。`,
  },
  {
    about: /加班|996/,
    beside: /能不能/g,
    text: `**可以接受**。

大促和上线前需要集中投入，我在做商家结算台时也是这样过来的。

平时我会先排好优先级，有风险提前说，尽量不靠加班赶进度。`,
  },
  {
    about: /带.{0,5}(?:团队|新人|实习生|个人)|管理经验/,
    beside: /让/g,
    text: `我**带过两位新人**，还没有正式带过团队。

- 先把任务拆小，每一步都看得到结果
- 评审代码时讲清楚为什么这样改，而不是替他们改
- 熟悉之后，让他们独立负责一块功能

带团队我也会这样做：先定清楚目标，再放手，定期对齐进度。`,
  },
  {
    about: /project/i,
    beside: /latest|recent|current|last|walk|through|proud|you're/gi,
    text: `My latest project is the **checkout and billing site** for our merchants.

- I render only the rows in view, so a bill of 100,000 rows can be checked online
- I recalculate only what has changed, which cut reconciliation from two days to 3 hours

What I took from it is to measure first and to change one thing at a time.`,
  },
  {
    about: /strengths? and (?:your )?weakness(?:es)?|weakness(?:es)? and (?:your )?strengths?/i,
    text: `I **measure before I change anything**, but I tend to be **too optimistic about deadlines**.

- Our checkout page took 4 seconds to load. I found that 60% of the time went into waiting for the server, split that request in two, and the page now loads in 2 seconds
- I once underestimated how much work the old APIs needed, and we rolled out two weeks late. Now I try the hardest part first, and only then say how long it will take`,
  },
  {
    about: /strengths?|why should (?:we|i) hire you/i,
    text: `My main strength is that I **measure before I change anything**.

Our checkout page took 4 seconds to load. I looked at real users' data first, and found that 60% of the time went into waiting for the server.

So I split that request in two. The page now loads in 2 seconds, and conversion went up by 6%.`,
  },
  {
    about: /weakness(?:es)?/i,
    beside: /'s/g,
    text: `I tend to be **too optimistic about deadlines**.

In my last project I underestimated how much work the old APIs needed, and we rolled out two weeks late.

Now I try the hardest part first, and only then say how long it will take.`,
  },
  {
    about: /leav(?:e|ing) your/i,
    beside: /current|job|company|team|want/gi,
    text: `I've learned a lot in my team, but our checkout site is now **stable and needs little change**.

I'd like to work on a larger system, and to go from mentoring new developers to leading a small team.`,
  },
];
