import { type Account, accountId } from './accounts';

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
