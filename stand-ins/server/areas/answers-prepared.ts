export interface PreparedAnswer {
  /** What a question has to name. */
  readonly about: RegExp;
  /** What else it may name. With anything more, it asks for something else. */
  readonly beside?: RegExp;
  /** Ends with a sentence: the numbers of sources may follow, and would keep a block of code open. */
  readonly text: string;
}

export const INTRODUCTION = `您好，我做了**五年前端开发**，最近两年负责商家结算台。

- 把首屏加载从 4 秒降到 2 秒，下单转化率提升了 6%
- 让十万行账单能在线核对，对账从两天缩短到 3 小时
- 带过两位新人

我希望把性能优化和交易页面的经验，用在规模更大的系统上。`;

export const INTRODUCTION_IN_ENGLISH = `Hello, I'm Zhixia. I've been a **front-end developer for five years**, and I now lead the front end of our checkout and billing site.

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
    beside: /原因|从?上一?家?|公司|团队|现在|考虑/g,
    text: `现在的团队给了我很多锻炼，但商家结算台已经进入**稳定维护期**，我想再往前走一步：

- 做规模更大、挑战更多的系统
- 从带新人走到带一个小团队，对结果负责

贵公司的业务正在快速增长，这两点都和这个岗位很契合。`,
  },
  {
    about: /(?:[你您]|自己).*优缺点|^优缺点$|优[点势].{0,3}(?:缺点|不足)|缺点.{0,3}优点/,
    text: `优点是**先量清楚再动手**。首屏要等 4 秒的时候，我先查出六成时间花在等接口上，再去拆接口，最后降到了 2 秒。

缺点是**估工期偏乐观**。有一次我低估了老接口的改造量，灰度晚了两周。现在我会先试改最难的一处，再报时间。`,
  },
  {
    about: /优[点势]|为(?:什么|啥).{0,2}(?:录用|选择?|要)你/,
    beside: /个人|核心|概括|一句话/g,
    text: `我最大的优点是**先量清楚再动手**。

结算页的首屏原来要等 4 秒。我没有马上改代码，而是先用真实用户的数据找原因，发现六成时间花在等接口上。

所以我先拆接口，首屏降到了 2 秒，下单转化率也提升了 6%。`,
  },
  {
    about: /缺点|不足|短板|弱点/,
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
    about: /规划|目标|年[以之]?后|在做什么/,
    beside: /未来|以后|职业|发展|[一三五\d]年?|年|希望|成为.*/g,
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
    text: `我最近负责的是**商家结算台**，商家在上面结算和对账。我是前端负责人，用的是 React、TypeScript 和 Node.js。

- **打开快**：首屏从 4 秒降到 2 秒，下单转化率提升了 6%
- **对账快**：十万行账单可以在线核对，从两天缩短到 3 小时
- **扛得住**：大促订单涨到十倍以上，靠限流和排队平稳度过`,
  },
  {
    about: /意见.{0,2}(?:不[一合同统]|分歧|冲突)|(?:同事|领导|经理).{0,3}(?:分歧|冲突)/,
    beside: /产品|经理|同事|领导|上级|后端|开发|团队|致|推进/g,
    text: `我会**先对齐要解决的问题，再用一个小实验让数据说话**。

有一次同事想换掉整个框架，我担心赶不上大促，就提议先改最慢的一页。

两周后我们对比了数据，大家都同意了。`,
  },
  {
    about: /性能优化|首屏|白屏|(?:页面|网页)(?:打开|加载)?.{0,2}慢/,
    beside: /前端|页面|优化|加载|时间|提到|降到|[\d秒从长慢]/g,
    text: `我会**先找瓶颈，再动手改**。结算页的首屏原来要等 4 秒，六成时间花在等接口上，所以我做了三件事：

1. **接口拆成两段**：首屏只取汇总，其余的滚动到了再取
2. **按路由拆包**：首屏脚本从 1.9 MB 降到 520 KB
3. **骨架屏直出**：静态部分在构建时渲染好

首屏降到了 2 秒，下单转化率提升了 6%。`,
  },
  {
    about: /加班|996/,
    beside: /能不能/g,
    text: `**可以接受**。大促和上线前需要集中投入，我在做商家结算台时也是这样过来的。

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
    about: /strengths?/i,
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

/** Each text on a technique tells where it belongs, what it is for and what it costs. */
const ASKED_OF_TECHNIQUES =
  /react|vue|javascript|js|前端|浏览器|优缺点|[优缺]点|好处|应?用?场景|原理|机制|请求/gi;

/** What holds for everybody, whoever is asked. */
export const COMMON_KNOWLEDGE: readonly PreparedAnswer[] = [
  {
    about: /重复扣款|幂等/,
    beside: /保证|避免|防止|支付|接口|同一个|订单|不会/g,
    text: `关键是让扣款**幂等**：请求都带唯一编号，重复的直接返回上次的结果。

\`\`\`ts
// 打开结算页时生成一次，重试时沿用
const requestId = crypto.randomUUID();
await pay({ requestId, orderId });
\`\`\`

- 页面在等结果时禁用支付按钮，超时后先查结果再重试
- 中间层按编号去重，数据库再用唯一索引兜底
- 每天与支付渠道对账，发现差异自动退款`,
  },
  {
    about: /两数之和/,
    text: `用**哈希表**记下见过的数，遍历一遍即可：

\`\`\`python
def two_sum(nums, target):
    seen = {}
    for i, n in enumerate(nums):
        if target - n in seen:
            return [seen[target - n], i]
        seen[n] = i
\`\`\`

时间复杂度和空间复杂度都是 \\(O(n)\\)。`,
  },
  {
    about: /有(?:什么|没有).{0,3}(?:问|了解)|反问/,
    beside: /题|环节|问/g,
    text: `有的，我想了解三点：

1. 入职头三个月，您最希望我先解决什么问题？
2. 团队现在有多少人，怎么分工？
3. 在这个岗位上做得好的人，通常好在哪里？`,
  },
  {
    about: /闭包/,
    beside: ASKED_OF_TECHNIQUES,
    text: `闭包是**函数连同它定义时能访问的变量**。函数到别处执行时，仍然能读写这些变量。

\`\`\`js
function counter() {
  let count = 0;
  return () => ++count;
}
const next = counter();
next(); // 1
next(); // 2
\`\`\`

- **用处**：保存私有的状态，防抖和节流都靠它
- **注意**：被闭包引用的变量不会被回收，用完的定时器和监听要及时解除`,
  },
  {
    about: /事件循环|event ?loop|宏任务|微任务/gi,
    beside: ASKED_OF_TECHNIQUES,
    text: `事件循环决定**主线程接下来执行哪段代码**：

1. 先执行完当前的同步代码
2. 再清空微任务，比如 \`Promise.then\`
3. 需要时渲染页面，然后取下一个宏任务，比如 \`setTimeout\` 或点击事件

\`\`\`js
setTimeout(() => console.log(3));
Promise.resolve().then(() => console.log(2));
console.log(1);
\`\`\`

这段代码依次输出 1、2、3。`,
  },
  {
    about: /输入 ?(?:url|网址)/i,
    beside: /浏览器|地址栏|回车|页面|展示|显示|渲染|过程|中间|发生|[从后到之]/g,
    text: `分四步：**查地址、建连接、取内容、画页面**。

1. **查地址**：先看缓存，没有就由 DNS 查出 IP
2. **建连接**：TCP 三次握手，HTTPS 还要做 TLS 握手
3. **取内容**：浏览器发出 HTTP 请求，服务器返回 HTML
4. **画页面**：解析出 DOM 和 CSSOM，生成渲染树，再布局、绘制、合成

遇到普通的 \`<script>\`，解析会停下来等它执行，所以脚本一般加 \`defer\`。`,
  },
  {
    about: /跨域/,
    beside: ASKED_OF_TECHNIQUES,
    text: `跨域来自浏览器的**同源策略**：协议、域名、端口有一个不同，页面默认就读不到对方的响应。

- **CORS**：最常用，服务器返回 \`Access-Control-Allow-Origin\`，写明允许哪个源
- **反向代理**：用 Nginx 让页面和接口同源，开发时用构建工具自带的代理
- **要带 Cookie 时**：前端设 \`credentials: 'include'\`，服务器允许携带凭证，而且源不能写 \`*\``,
  },
  {
    about: /(?:v-for|列表|不[能要]用 ?(?:index|下标)).*key|\bkey\b/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `\`key\` 让框架**认出哪一项还是原来那一项**，更新时就能保留它的 DOM 和状态。

- 用数据自己的 id，在同一个列表里不重复，也不会变
- 列表会增删或排序时，不要用下标，否则输入框里的内容可能跑到别的行
- 主动换一个 \`key\`，组件会重新创建，可以用来重置状态`,
  },
  {
    about: /hooks?(?:.{1,3}(?:class|类)组件|.{0,2}不能.*if)?/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `Hooks 让**函数组件也能有状态和副作用**，还能把逻辑抽成自定义 Hook 来复用。和类组件相比，不用处理 \`this\`，同一件事的代码也能放在一起。

- **只在顶层调用**：React 按调用顺序找到各自的状态，写在 \`if\` 里会错位
- **依赖写全**：\`useEffect\` 漏了依赖，读到的可能是旧值
- **记得清理**：定时器和订阅，在返回的函数里解除`,
  },
  {
    about: /虚拟 ?dom/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `虚拟 DOM 是**用 JS 对象描述界面**。状态变了就生成一份新的，和旧的对比，只把有差异的地方更新到页面上。

- **好处**：只要写清楚界面该是什么样，不用自己去改 DOM，也能在服务端渲染
- **代价**：对比本身要花时间，所以它不一定比手写的 DOM 操作快`,
  },
  {
    about: /防抖(?:函数)?|节流(?:函数)?/g,
    beside: ASKED_OF_TECHNIQUES,
    text: `**防抖是停下来才执行，节流是隔一段时间执行一次**。搜索框用防抖，滚动和拖动用节流。

\`\`\`js
function debounce(fn, wait) {
  let timer;
  return function (...args) {
    clearTimeout(timer);
    timer = setTimeout(() => fn.apply(this, args), wait);
  };
}

function throttle(fn, wait) {
  let last = -Infinity;
  return function (...args) {
    const now = Date.now();
    if (now - last < wait) return;
    last = now;
    fn.apply(this, args);
  };
}
\`\`\`

这样写的节流会丢掉最后一次，需要的话再补一个定时器。`,
  },
  {
    about: /微前端/,
    beside: ASKED_OF_TECHNIQUES,
    text: `微前端是把一个大应用**拆成几个能独立开发和发布的小应用**，再由主应用组合起来。

- **好处**：各团队自己发布，老系统也可以一块一块地迁移
- **代价**：公共依赖可能重复加载，样式和全局变量要隔离，联调也更麻烦
- **取舍**：几个团队的发布互相卡住时才值得，团队小的话，组件库加拆包就够了`,
  },
  {
    about: /\b(?:typescript|ts)\b/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `TypeScript 是加了类型的 JavaScript，最大的好处是**写代码时就能发现错误**。

- **改得放心**：改了一个字段，漏改的地方会直接报错
- **写得快**：补全、跳转和重命名都更准
- **看得懂**：看类型就知道一个函数要什么、返回什么

要注意类型只在编译时检查，接口返回的数据还是要在运行时校验。`,
  },
  {
    about: /强缓存|协商缓存|(?:浏览器|http) ?缓存/gi,
    beside: ASKED_OF_TECHNIQUES,
    text: `**强缓存不发请求，协商缓存要问一次服务器**。

- **强缓存**：\`Cache-Control: max-age=31536000\`，到期之前直接用本地的
- **协商缓存**：带着 \`ETag\` 去问，没有变化就返回 304，不再传内容

文件名带哈希的资源用强缓存，入口 HTML 用 \`no-cache\`，每次都问一下，这样发布之后马上生效。`,
  },
  {
    about: /react[ 和跟与]+vue|vue[ 和跟与]+react/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `两者都是用组件写界面，最大的区别是**怎么知道哪里要更新**。

- **React**：状态变了，就重新执行组件函数，再对比前后的结果
- **Vue**：记下每个组件用到了哪些数据，数据变了，只更新用到它的组件
- **写法**：React 用 JSX，更灵活；Vue 多用模板，上手更快`,
  },
];
