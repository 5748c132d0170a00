/*
 * Builds the starting data for feedback: the seeded account's own items, and a showcase of
 * suggestions credited to others. Both functions take the current time and count back from it in
 * days, so ages stay the same whenever the data is made. They share no mutable state, and each
 * call returns a new array.
 */
import type { FeedbackItem, ShowcaseItem } from '#shared/feedback/records';
import { DAY_MS } from '#shared/time/local-time';
import { SEED_ACCOUNT } from '../seed';

const ALIAS = '一位用户';

interface StoredFeedback {
  readonly ownerId: string;
  readonly item: Required<FeedbackItem>;
}

/**
 * Spread first into each seed item, so that keys written after it win: feedback-2 replaces four of
 * these values, feedback-1 two and feedback-3 none.
 */
export const UNANSWERED = {
  status: 'PENDING',
  reply: null,
  repliedAt: null,
  userConfirmed: null,
  replyUnread: false,
  adoption: null,
} as const;

/**
 * Fractions work too: 0.05 of a day is 72 minutes before nowMs.
 */
const daysAgo = (nowMs: number, days: number) => new Date(nowMs - days * DAY_MS).toISOString();

/** Newest first: one just received, one with a reply that is unread, one adopted. */
export function seedFeedback(nowMs: number): StoredFeedback[] {
  const items: StoredFeedback['item'][] = [
    {
      ...UNANSWERED,
      id: 'feedback-3',
      type: 'SUGGESTION',
      module: 'resume',
      content: '简历列表希望能按投递的公司分组',
      createdAt: daysAgo(nowMs, 1),
    },
    {
      ...UNANSWERED,
      id: 'feedback-2',
      type: 'BUG',
      module: 'review',
      content: '远山数据那场的复盘里，第 3 题只有前半句回答，重新生成也一样',
      createdAt: daysAgo(nowMs, 3),
      status: 'REPLIED',
      reply:
        '找到原因了：那一段两个人同时在说话，后半句被算到了面试官那边。现在已经修好，重新生成这场复盘就能看到完整回答。',
      repliedAt: daysAgo(nowMs, 0.05),
      replyUnread: true,
    },
    {
      ...UNANSWERED,
      id: 'feedback-1',
      type: 'FEATURE',
      module: null,
      content: '面试结束后，自动列出下一轮可能会追问的问题',
      createdAt: daysAgo(nowMs, 26),
      status: 'PROCESSING',
      adoption: {
        stage: 'IN_PROGRESS',
        shippedVersion: null,
        published: true,
        showNickname: false,
        alias: ALIAS,
      },
    },
  ];
  return items.map((item) => ({ ownerId: SEED_ACCOUNT.profile.id, item }));
}

/** What other people have suggested. */
export function seedShowcase(nowMs: number): ShowcaseItem[] {
  const rows = [
    ['日程里显示从现在到面试地点要多久', 'IN_PROGRESS', null, ALIAS, false],
    ['标记的问题可以直接变成下一次练习的题目', 'SHIPPED', '4.8.12', '周以宁', true],
    ['回答太长时，先给一句话版本', 'SHIPPED', '4.8.9', ALIAS, false],
    ['知识库支持上传 Markdown 笔记', 'SHIPPED', '4.8.7', '许知行', false],
    ['练习前可以选面试官说话的快慢', 'ADOPTED', null, ALIAS, false],
  ] as const;
  // Position decides both id and age: the first, second and fifth rows become suggestion-1,
  // suggestion-2 and suggestion-5, adopted 35, 56 and 119 days ago. Inserting a row shifts the ids
  // and dates of those below it.
  return rows.map(([summary, stage, shippedVersion, author, original], at) => ({
    id: `suggestion-${at + 1}`,
    summary,
    stage,
    original,
    shippedVersion,
    author,
    adoptedAt: daysAgo(nowMs, 35 + 21 * at),
    mine: false,
  }));
}
