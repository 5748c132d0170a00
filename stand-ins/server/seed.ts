import type { InterviewRecord } from '#shared/api/interview';
import { wireTime } from './clock';
import { type Account, accountId } from './people/accounts';

/** Who is there from the start; `npm start` prints this login. */
export const LOGIN = { phone: '19900001234', password: 'xianyu-2026' };

/** The code of every text message, since none is really sent. */
export const SMS_CODE = '246810';

export const SEED_ACCOUNT: Account = {
  profile: {
    id: accountId(LOGIN.phone),
    phone: LOGIN.phone,
    nickname: '林知夏',
    avatarUrl: null,
    wechatBound: false,
    alipayBound: false,
    douyinBound: false,
    createdAt: '2026-02-27T12:06:41.318Z',
  },
  password: LOGIN.password,
};

const ownerId = SEED_ACCOUNT.profile.id;

/** What an interview can be started with. */
export const SEED_RESUMES = [
  { id: '5b0e6d8a-3f42-4c1e-9a57-d2c8f6b1e073', ownerId, fileName: '林知夏-前端开发-2026.pdf' },
  { id: 'c9f1a2b7-60d4-4e8b-b3c5-184e7ad95f26', ownerId, fileName: '林知夏-英文简历.pdf' },
];

export const SEED_JOB_TARGETS = [
  {
    id: '81d7c4e0-2b9a-4f65-8e13-6a0f5c9b7d42',
    ownerId,
    company: '云杉智造',
    position: '高级前端工程师',
  },
  {
    id: 'e2a95b16-7c08-4d3f-a1e4-93b6d07f8c5a',
    ownerId,
    company: '半夏科技',
    position: '前端架构师',
  },
];

export const SEED_ROUNDS = [
  {
    id: '3c6f08d9-e1b5-47a2-9d80-5f7e2a4bc613',
    ownerId,
    jobTargetId: '81d7c4e0-2b9a-4f65-8e13-6a0f5c9b7d42',
    roundLabel: '二面 · 技术面',
  },
];

const HOUR_MS = 3_600_000;

/** The interviews that the person has behind them, the first of them nine days ago. */
export function seedInterviews(nowMs: number): InterviewRecord[] {
  const past = (
    id: string,
    hoursAgo: number,
    minutes: number,
    about: Pick<InterviewRecord, 'company' | 'position' | 'round' | 'report'>,
  ): InterviewRecord => {
    const startedMs = nowMs - hoursAgo * HOUR_MS;
    return {
      id,
      userId: ownerId,
      mode: 'LIVE',
      status: 'COMPLETED',
      startedAt: wireTime(startedMs),
      endedAt: wireTime(startedMs + minutes * 60_000),
      durationSeconds: minutes * 60,
      ...about,
    };
  };
  return [
    past('a4d19c52-7e38-4b06-9f21-c85e30d7b6f4', 26, 48, {
      company: '云杉智造',
      position: '高级前端工程师',
      round: '一面 · 技术面',
      report: { overallScore: 86 },
    }),
    past('17f5e8b3-c920-4da4-86b7-2e9d41fa605c', 99, 35, {
      company: '半夏科技',
      position: '前端架构师',
      round: 'HR 初面',
      report: null,
    }),
    past('d06b37ea-41c8-4f59-a3e2-98f17c5d2b40', 218, 52, {
      company: '远山数据',
      position: '前端开发工程师',
      round: '一面',
      report: { overallScore: 64 },
    }),
  ];
}
