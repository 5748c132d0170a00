/*
 * Checks which passage of somebody's notes is quoted for an interviewer's question, and that
 * nothing is quoted when the notes don't speak of it. The texts imitate the ways people lay out
 * notes, and a table pairs each question with a text and the expected passage. Like the server,
 * `quotedFor` asks `ownAnswerTo` first and `excerptsFor` only if that gives nothing.
 */
import { expect, test } from 'vitest';
import { seedKnowledge } from '../knowledge/seed';
import { excerptsFor } from './excerpts';
import { ownAnswerTo } from './own-answers';

/**
 * Mixes marked headings, a bold question with its answer below, a numbered question answered on
 * the same line, and headings that are bare lines.
 */
const SECTIONS = `# 面试笔记
## 入园哭闹
孩子哭的时候先抱一下。
再请孩子帮我喂鱼。

**Q：孩子之间打架怎么办？**
A：先看伤口，
再分别问两个孩子。
3. 家长想让孩子学拼音呢？请家长来看半日活动。

离职原因
原来的园缩小了
从九个班减到四个班，我教的班没了

期望
税前八千

反问
- 一个班几位老师？
- 有没有寒暑假？`;

/**
 * Some lines are traps: "email" contains "ai", and "忙的时候" shares "时候" with a question about
 * something else.
 */
const LIST = `店长面试要点
- 盘点差异：改成每天盘一个货架，差异率 0.3%
- 团队：白班 14 人，夜班 9 人
- 缓存：Redis 只放商品页
- 忙的时候：收银加开一台
- 促销 email：每周五发

反问
1. 提成怎么算？
2. 店里几个人？排班提前多久？`;

/** A Word file has no empty lines. */
const WORD = `采购面试准备
降本案例
把 11 家供应商并成 4 家，一年省了 327 万。
收礼
购物卡当场退了，并且告诉了老板。
付款
- 月结三十天
验收流程
1. 先看外箱
2. 再按送货单点数，差一件也当场拍照并请司机签字
3. 入库`;

/**
 * The line with "#" inside the fence is a comment in the code and must not be taken for a heading.
 */
const CODE = `## 两数之和
\`\`\`python
# 记下见过的数
seen = {}
\`\`\`
## 快速排序
选一个基准，两边分别排。`;

/**
 * Names with times separate the messages. Only the reply is expected, without the question before
 * it.
 */
const CHAT = `林老师 20:14
公开课上的什么呢
我 20:15
《背影》，先让学生写一件父亲做过的小事
林老师 20:16
家长群怎么管
我 20:18
我只发通知，成绩一律私聊`;

/**
 * The headings are worded differently from the questions. The pay here is what is wanted, so a
 * question about the present pay must find nothing.
 */
const WISHES = `## 职业规划
两年内考证。
## 工资想要多少
一万五。
## 自我介绍
我叫王敏，带过三个班。`;

/**
 * The repeated sentence adds 132 characters, so that a single sentence has to be cut out of a long
 * paragraph.
 */
const PARAGRAPH = `我开货车十一年了，主要跑成都到广州。${'路上的事都记在本子里。'.repeat(12)}油耗这块，我跑 31 个。`;

/**
 * With `question` null the text is treated as a file and split into sections, not as a typed
 * answer.
 */
function notesWith(text: string) {
  const [version] = seedKnowledge(0).versions;
  if (!version) throw new Error('there are no notes');
  return [{ ...version, content: { ...version.content, question: null, answer: null, text } }];
}

function quotedFor(text: string, question: string): string | undefined {
  const versions = notesWith(text);
  const [closest] = ownAnswerTo(versions, question)?.excerpts ?? excerptsFor(versions, question);
  // The offsets must cut exactly the quoted text out of the notes. Without a passage both sides
  // are undefined.
  expect(closest?.excerpt).toBe(closest && text.slice(closest.start, closest.end));
  return closest?.excerpt;
}

test.each([
  ['刚入园的小朋友哭闹，你怎么处理？', SECTIONS, '孩子哭的时候先抱一下。\n再请孩子帮我喂鱼。'],
  ['两个小朋友打架了呢？', SECTIONS, '先看伤口，\n再分别问两个孩子。'],
  ['家长要求教拼音，你怎么沟通？', SECTIONS, '请家长来看半日活动。'],
  [
    '我看过你的简历了，为什么想换工作？',
    SECTIONS,
    '原来的园缩小了\n从九个班减到四个班，我教的班没了',
  ],
  ['你期望的薪资是多少？', SECTIONS, '税前八千'],
  ['我这边差不多了，你还有什么想问的？', SECTIONS, '- 一个班几位老师？\n- 有没有寒暑假？'],
  ['我有几个问题想问你，你喜欢孩子吗？', SECTIONS, undefined],
  // Most of the notes speak of children, and none of what is asked.
  ['孩子不肯吃饭怎么办？', SECTIONS, undefined],
  ['好的，那你有什么爱好？', SECTIONS, undefined],
  ['员工离职的原因一般有哪些？', SECTIONS, undefined],
  ['你们的盘点差异率是多少？', LIST, '- 盘点差异：改成每天盘一个货架，差异率 0.3%'],
  ['你有什么想问我的吗？', LIST, '1. 提成怎么算？\n2. 店里几个人？排班提前多久？'],
  ['你有什么想问我的吗？', '问：你有什么想问的？\n答：店里几个人？', '店里几个人？'],
  ['Redis', LIST, '- 缓存：Redis 只放商品页'],
  ['AI', LIST, undefined],
  ['合并报表的时候，你怎么核对？', LIST, undefined],
  ['讲一个你处理盘点差异的经历', LIST, '- 盘点差异：改成每天盘一个货架，差异率 0.3%'],
  ['Kafka 的缓存怎么配？', LIST, undefined],
  ['团队里有人不干活，你会怎么处理？', LIST, undefined],
  ['讲一个你的降本案例。', WORD, '把 11 家供应商并成 4 家，一年省了 327 万。'],
  [
    '说说你们的验收流程。',
    WORD,
    '1. 先看外箱\n2. 再按送货单点数，差一件也当场拍照并请司机签字\n3. 入库',
  ],
  ['你做过进口采购吗？', WORD, undefined],
  ['两数之和怎么写？', CODE, '```python\n# 记下见过的数\nseen = {}\n```'],
  ['说说你的公开课。', CHAT, '《背影》，先让学生写一件父亲做过的小事'],
  ['你怎么管理家长群？', CHAT, '我只发通知，成绩一律私聊'],
  ['你对薪资有什么要求？', WISHES, '一万五。'],
  ['您目前的薪资是多少？', WISHES, undefined],
  ['员工要求涨工资，你怎么办？', WISHES, undefined],
  ['薪资方面有什么要求吗？', WISHES, '一万五。'],
  ['你未来三年有什么打算？', WISHES, '两年内考证。'],
  ['你未来五年的目标是什么？', WISHES, '两年内考证。'],
  ['你怎么做市场规划？', WISHES, undefined],
  ['薪资这块你怎么考虑？', WISHES, '一万五。'],
  ['工资这块怎么考虑并发写入？', WISHES, undefined],
  ['先用两三分钟介绍一下自己', WISHES, '我叫王敏，带过三个班。'],
  ['请用一分钟介绍自己', '## 自我介绍\n我叫王敏。\n## 1分钟自我介绍\n王敏，幼师。', '王敏，幼师。'],
  ['用三分钟讲讲缓存穿透', '## 三分钟自我介绍\n我叫王敏。\n## 排班\n每周一次。', undefined],
  ['为什么考虑看新的机会', SECTIONS, '原来的园缩小了\n从九个班减到四个班，我教的班没了'],
  ['你的油耗怎么样？', PARAGRAPH, '油耗这块，我跑 31 个。'],
])('"%s" is answered by the passage that speaks of it, or by none', (question, text, passage) => {
  expect(quotedFor(text, question)).toBe(passage);
});

test('notes are shown as such, since they may say what nobody should read out', () => {
  const notes = notesWith(
    '## 月结怎么缩到 5 天\n每周暂估入库。\n\n## 弱点\n只做过费用预算，别先说。',
  );
  expect(ownAnswerTo(notes, '你最大的缺点是什么？')?.text).toBe(
    '你的资料里相近的一段：\n\n只做过费用预算，别先说。',
  );
  // Found by its heading alone: "月结" doesn't occur in the line that is quoted.
  expect(excerptsFor(notes, '你们公司月结要几天？')[0]?.excerpt).toBe('每周暂估入库。');
});
