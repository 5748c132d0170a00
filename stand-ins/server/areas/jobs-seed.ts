import type { JobStatus, JobTarget, JobTargetDetail } from '#shared/jobs/job-target';
import { wireTime } from '../clock';
import type { Owned } from '../owned';
import { SEED_ACCOUNT } from '../seed';
import { SEED_RESUMES } from './resumes-seed';

const DAY_MS = 86_400_000;

type Seed = Pick<JobTarget, 'id' | 'company' | 'position' | 'city' | 'jdContent'> & {
  /** The statuses that the job has had, each with how many days ago it got it. */
  history: [JobStatus, number][];
};

export const SEED_JOB_TARGETS: Seed[] = [
  {
    id: '81d7c4e0-2b9a-4f65-8e13-6a0f5c9b7d42',
    company: '云杉智造',
    position: '高级前端工程师',
    city: '杭州',
    jdContent:
      '负责工业互联网平台的前端架构，带 3 到 5 人小组；熟悉 React 与性能优化，有大型中后台和组件库经验。\n要求 5 年以上经验，能独立推动跨团队的技术方案；有可视化或低代码平台经验优先。',
    history: [
      ['WISHLIST', 16],
      ['APPLIED', 14],
      ['INTERVIEWING', 2],
    ],
  },
  {
    id: 'e2a95b16-7c08-4d3f-a1e4-93b6d07f8c5a',
    company: '半夏科技',
    position: '前端架构师',
    city: '上海',
    jdContent:
      '规划公司级前端基础设施：构建、发布、监控与微前端。\n要求 8 年以上经验，精通 TypeScript 和 Node.js，主导过千万级用户产品的架构演进。',
    history: [
      ['WISHLIST', 12],
      ['APPLIED', 11],
      ['INTERVIEWING', 5],
    ],
  },
];

export function seedJobTargets(nowMs: number): Owned<JobTargetDetail>[] {
  return SEED_JOB_TARGETS.map(({ history, ...job }) => {
    const events = history.map(([toStatus, daysAgo], index) => ({
      fromStatus: history[index - 1]?.[0] ?? null,
      toStatus,
      at: wireTime(nowMs - daysAgo * DAY_MS),
    }));
    const { toStatus: status = 'WISHLIST', at = wireTime(nowMs) } = events.at(-1) ?? {};
    return {
      ...job,
      ownerId: SEED_ACCOUNT.profile.id,
      jobType: 'SOCIAL',
      positionCategory: 'tech',
      sourceType: 'PASTE',
      applyUrl: null,
      deadline: null,
      status,
      statusChangedAt: at,
      nextEventAt: null,
      nextEventNote: null,
      note: null,
      defaultResumeId: SEED_RESUMES[0]?.id ?? null,
      tailoredCount: 0,
      interviewCount: 0,
      updatedAt: at,
      analyses: [],
      tailored: [],
      interviews: [],
      events,
    };
  });
}
