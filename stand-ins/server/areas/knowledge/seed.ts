/*
 * Builds the knowledge that the sample account starts with: two bases, and three documents that go
 * into the notes base. They are queued days in the past, so the single processVersions call at the
 * end finds them due.
 */
import { SEED_ACCOUNT } from '../../seed';
import {
  addDocument,
  type Content,
  contentOfPair,
  type Knowledge,
  newRecord,
  processVersions,
} from './records';

const DAY_MS = 86_400_000;

export const NOTES_BASE = '6e1c9a74-58d2-4b3f-a0c6-2f7d81e4b935';
export const EMPTY_BASE = 'b83f05d1-9e6a-4c27-8d54-c1a72e90f6b8';

const CHECKOUT = `商家结算台复盘

背景
大促前夕，结算页的首屏要等 4 秒，六成时间花在等接口上；月底对账要两天。

首屏
我负责的项目是商家结算台，把接口拆成两段之后，首屏从 4 秒降到 2 秒。

大促
大促时订单量涨到平日的十倍以上，靠中间层限流和消息队列削峰平稳度过。

支付
支付请求以唯一编号去重，上线两年没有出现过重复扣款。

对账
对账改成只算变动的部分，从两天缩短到 3 小时。

没做好的地方
一开始低估了老接口的改造量，灰度晚了两周。`;

const CHARTS = `图表组件维护笔记

六十多个图表共用一套坐标轴和图例，新增一种图表只需要写绘制函数。
超过一万个点时改用画布绘制，并在缩放时抽稀。`;

const LEAVING = {
  question: '为什么想换工作？',
  answer: '现在的系统已经稳定，我想做规模更大的系统，也想带一个小团队。',
};

function note(fileName: string, text: string): Content {
  // Counts bytes, not characters: a Chinese character here takes three bytes in UTF-8.
  const byteSize = Buffer.byteLength(text);
  return { question: null, answer: null, fileName, mimeType: 'text/markdown', byteSize, text };
}

export function seedKnowledge(nowMs: number): Knowledge {
  const made = newRecord(SEED_ACCOUNT.profile.id, nowMs - 30 * DAY_MS);
  const notes = { ...made, id: NOTES_BASE, name: '项目复盘笔记' };
  const knowledge: Knowledge = {
    bases: [notes, { ...made, id: EMPTY_BASE, name: '英文自我介绍' }],
    documents: [],
    versions: [],
    facts: [],
    operations: new Map(),
    selections: new Map(),
  };
  // Call it for the oldest first, since addDocument puts new ones in front: 28, 12 and 5 days ago
  // end up as 5, 12, 28.
  const add = (content: Content, daysAgo: number) =>
    addDocument(knowledge, notes, content, nowMs - daysAgo * DAY_MS).document;
  // Disabling doesn't keep it from being processed, but versionsInUse leaves it out.
  add(note('图表组件维护笔记.md', CHARTS), 28).enabled = false;
  add(contentOfPair(LEAVING), 12);
  add(note('商家结算台复盘.md', CHECKOUT), 5);
  processVersions(knowledge, nowMs);
  return knowledge;
}

/** The sample's files tell the same story as the answers that are prepared for it. */
export const isSampleNote = ({ text }: Content): boolean => [CHECKOUT, CHARTS].includes(text);
