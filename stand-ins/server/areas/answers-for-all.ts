import type { PreparedAnswer } from './answers-prepared';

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
    text: `闭包是**函数连同它定义时能访问的变量**。

函数到别处执行时，仍然能读写这些变量。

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
    text: `跨域来自浏览器的**同源策略**。

协议、域名、端口有一个不同，页面默认就读不到对方的响应。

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
    text: `Hooks 让**函数组件也能有状态和副作用**，还能把逻辑抽成自定义 Hook 来复用。

和类组件相比，不用处理 \`this\`，同一件事的代码也能放在一起。

- **只在顶层调用**：React 按调用顺序找到各自的状态，写在 \`if\` 里会错位
- **依赖写全**：\`useEffect\` 漏了依赖，读到的可能是旧值
- **记得清理**：定时器和订阅，在返回的函数里解除`,
  },
  {
    about: /虚拟 ?dom/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `虚拟 DOM 是**用 JS 对象描述界面**。

状态变了就生成一份新的，和旧的对比，只把有差异的地方更新到页面上。

- **好处**：只要写清楚界面该是什么样，不用自己去改 DOM，也能在服务端渲染
- **代价**：对比本身要花时间，所以它不一定比手写的 DOM 操作快`,
  },
  {
    about: /防抖(?:函数)?|节流(?:函数)?/g,
    beside: ASKED_OF_TECHNIQUES,
    text: `**防抖是停下来才执行，节流是隔一段时间执行一次**。

搜索框用防抖，滚动和拖动用节流。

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
  {
    about: /webpack[ 和跟与]+vite|vite[ 和跟与]+webpack/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `最大的区别是**开发时要不要先打包**。

- **webpack**：先打包整个应用，再启动，所以项目越大，启动越慢
- **Vite**：浏览器用到哪个模块，才转换哪个，所以启动和热更新都快
- **取舍**：新项目一般用 Vite，依赖很多 webpack 插件的老项目不急着换`,
  },
  {
    about: /http[ 和跟与]+https|https[ 和跟与]+http\b/i,
    beside: ASKED_OF_TECHNIQUES,
    text: `HTTPS 是**用 TLS 加密的 HTTP**。

- **防偷看**：HTTP 传的是明文，HTTPS 传的是密文
- **防篡改**：内容在路上被改过，收到时就能发现
- **防冒充**：服务器要出示证书，由浏览器验证

另外，默认端口也不同：HTTP 是 80，HTTPS 是 443。`,
  },
  {
    about: /(?:原型[ 和跟与]+)?原型链(?!接)/,
    beside: ASKED_OF_TECHNIQUES,
    text: `原型链是**对象查找属性的路线**。

先找对象自己，没有就找它的原型，再找原型的原型，直到 \`null\`。

\`\`\`js
const animal = { legs: 4 };
const cat = Object.create(animal);
cat.legs; // 4，来自原型
cat.wings; // undefined，整条链上都没有
\`\`\`

- **用处**：方法放在原型上，所有实例共用一份，\`class\` 的继承也靠它
- **注意**：\`for...in\` 会列出继承来的属性，只要自己的，就用 \`Object.keys\``,
  },
  {
    about: /(?:水平)?垂直居中/,
    beside: /css|flex|div|元素|实现|让|方[法式]/gi,
    text: `最常用的是 **flex**，写在父元素上：

\`\`\`css
.parent {
  display: flex;
  justify-content: center; /* 水平 */
  align-items: center; /* 垂直 */
}
\`\`\`

- **更短的写法**：\`display: grid\` 加 \`place-items: center\`
- **注意**：父元素要比内容高，垂直居中才看得出来`,
  },
];
