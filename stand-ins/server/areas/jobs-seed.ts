/*
 * Turns a short table of jobs into full stored records, with all times counted back from one given
 * moment. For each entry, events and status are derived from its history, and `wantedJob` fills in
 * whatever is still open. Entries marked as analysed are then matched against the first seed
 * résumé.
 */
import type { JobStatus } from '#shared/jobs/job-target';
import { addDays, DAY_MS, dayKey } from '#shared/time/local-time';
import { wireTime } from '../clock';
import { SEED_ACCOUNT } from '../seed';
import { basisOf, matchResume } from './jobs-matching';
import type { StoredJob } from './jobs-records';
import { SEED_RESUMES } from './resumes-seed';

type Known<Names extends keyof StoredJob> = Pick<StoredJob, Names> & Partial<StoredJob>;

/**
 * The history runs from oldest to newest: each entry takes its `fromStatus` from the one before,
 * and the last one gives the job its present status.
 */
type Seed = Known<'id' | 'position'> & {
  /** The statuses that the job has had, each with how many days ago it got it. */
  history: [JobStatus, number][];
  deadlineInDays?: number;
  /** Against the first résumé. */
  isAnalysed?: true;
};

/**
 * An entry's own fields win over the defaults below, as `LINK_ONLY` does over `PASTE`. An id in
 * `interviewIds` shows up in a job's detail only if `world.interviews` holds that session.
 */
export const SEED_JOB_TARGETS: Seed[] = [
  {
    id: '81d7c4e0-2b9a-4f65-8e13-6a0f5c9b7d42',
    company: '云杉智造',
    position: '高级前端工程师',
    city: '杭州',
    jdContent:
      '负责工业互联网平台的前端架构，带 2 到 3 位新人；熟悉 React 与性能优化，有大型中后台和组件库经验。\n要求 5 年以上经验；能独立推动跨团队的技术方案；有可视化或低代码平台经验优先。',
    history: [
      ['WISHLIST', 16],
      ['APPLIED', 14],
      ['INTERVIEWING', 2],
    ],
    applyUrl: 'https://careers.yunshan.example/jobs/1024',
    interviewIds: ['a4d19c52-7e38-4b06-9f21-c85e30d7b6f4'],
    isAnalysed: true,
  },
  {
    id: 'e2a95b16-7c08-4d3f-a1e4-93b6d07f8c5a',
    company: '半夏科技',
    position: '前端架构师',
    city: '上海',
    jdContent:
      '规划公司级前端基础设施：构建、发布、监控与微前端。\n要求 8 年以上经验，精通 TypeScript 和 Node.js；主导过千万级用户产品的架构演进。',
    history: [
      ['WISHLIST', 12],
      ['APPLIED', 11],
      ['INTERVIEWING', 5],
    ],
    interviewIds: ['17f5e8b3-c920-4da4-86b7-2e9d41fa605c'],
    isAnalysed: true,
  },
  {
    id: '4f0b7a93-58c1-4e26-b7d4-0c3e9a61f2d8',
    company: '拾灯教育',
    position: '资深前端开发（互动课堂）',
    city: '北京',
    jdContent:
      '负责互动课堂的白板和课件渲染，熟悉 Canvas 或 WebGL。\n要求 4 年以上经验，熟练使用 React；了解 WebRTC 优先。',
    history: [['WISHLIST', 6]],
    applyUrl: 'https://jobs.shideng.example/fe',
    deadlineInDays: 4,
  },
  {
    id: 'b83e2c57-9d14-4a70-8f6b-71d5c0e4a9f3',
    company: '鹿溪文化',
    position: 'Web 全栈工程师',
    sourceType: 'LINK_ONLY',
    history: [['WISHLIST', 8]],
    applyUrl: 'https://luxi.example/join',
  },
  {
    id: '29c6d1f8-a075-4b3e-92c8-e84f6b07d315',
    company: '砚池地理',
    position: '数据可视化工程师',
    city: '南京',
    jdContent:
      '负责地图和图表类产品的可视化组件。\n要求 3 年以上经验，熟悉 TypeScript；有 GIS 背景优先。',
    history: [
      ['WISHLIST', 10],
      ['APPLIED', 7],
    ],
    isAnalysed: true,
  },
  {
    id: '7a15e9c4-3f68-40db-a527-5b92d8c1e06f',
    company: '远山数据',
    position: '前端开发工程师',
    city: '杭州',
    jdContent: '负责数据中台的前端开发。\n要求 3 年以上经验，熟悉 Vue 和前端工程化。',
    history: [
      ['WISHLIST', 24],
      ['APPLIED', 21],
      ['INTERVIEWING', 12],
      ['CLOSED', 8],
    ],
    interviewIds: ['d06b37ea-41c8-4f59-a3e2-98f17c5d2b40'],
  },
];

/** A job as it comes onto the board, with whatever is known of it. */
export function wantedJob(
  known: Known<'id' | 'ownerId' | 'position' | 'sourceType'>,
  nowMs: number,
): StoredJob {
  const at = wireTime(nowMs);
  // `known` is spread last, so that it replaces the defaults, the first event included. The arrays
  // are new on each call, because `moveJob` and `noteSessionOfJob` change them in place.
  return {
    jobType: 'UNKNOWN',
    positionCategory: 'other',
    jdContent: null,
    applyUrl: null,
    deadline: null,
    status: 'WISHLIST',
    statusChangedAt: at,
    nextEventAt: null,
    nextEventNote: null,
    note: null,
    defaultResumeId: null,
    updatedAt: at,
    events: [{ fromStatus: null, toStatus: 'WISHLIST', at }],
    analyses: [],
    interviewIds: [],
    finalResumeIds: [],
    ...known,
  };
}

export function seedJobTargets(nowMs: number): StoredJob[] {
  const [resume] = SEED_RESUMES;
  // Without the copy, jobs would share their `interviewIds` with the table, and a session noted on
  // one would turn up in the next seeding.
  return structuredClone(SEED_JOB_TARGETS).map(
    ({ history, deadlineInDays, isAnalysed, ...known }) => {
      // `WISHLIST` 16, `APPLIED` 14 and `INTERVIEWING` 2 days ago become null to `WISHLIST`,
      // `WISHLIST` to `APPLIED` and `APPLIED` to `INTERVIEWING`.
      const events = history.map(([toStatus, daysAgo], index) => ({
        fromStatus: history[index - 1]?.[0] ?? null,
        toStatus,
        at: wireTime(nowMs - daysAgo * DAY_MS),
      }));
      const [status, daysAgo] = history.at(-1) ?? ['WISHLIST', 0];
      // The second argument is the time of the last status change, so `statusChangedAt` agrees
      // with the last event. The deadline counts from `nowMs` itself.
      const job = wantedJob(
        {
          ownerId: SEED_ACCOUNT.profile.id,
          jobType: 'SOCIAL',
          positionCategory: 'tech',
          sourceType: 'PASTE',
          defaultResumeId: resume?.id ?? null,
          deadline: deadlineInDays ? dayKey(addDays(nowMs, deadlineInDays)) : null,
          status,
          events,
          ...known,
        },
        nowMs - daysAgo * DAY_MS,
      );
      if (isAnalysed && resume?.parsedData && job.jdContent) {
        // The basis is made from the same description and résumé data as the result, so
        // `jobDetail` reports the analysis as stale only once one of them has changed.
        job.analyses.push({
          resumeId: resume.id,
          createdAt: job.updatedAt,
          result: matchResume(job.jdContent, resume.parsedData),
          basis: basisOf(job.jdContent, resume.parsedData),
        });
      }
      return job;
    },
  );
}
