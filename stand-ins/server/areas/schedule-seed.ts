/*
 * Fills the calendar with sample rounds from nine days before today to sixteen days after it. Each
 * seed names a company and a day relative to the moment of seeding; from these come the job it
 * belongs to and its start, and the defaults for new rounds supply what is left. The helpers for
 * meetings and checklists run while the list is built, when this module loads, and can stand below
 * it because function declarations are hoisted.
 */
import type { ChecklistItem, Meeting, MeetingPlatform } from '#shared/schedule/round';
import { addDays, dayKey } from '#shared/time/local-time';
import { localTimeZone } from '#shared/time/zones';
import { wireTime } from '../clock';
import { SEED_ACCOUNT } from '../seed';
import { SEED_JOB_TARGETS } from './jobs-seed';
import { bookedRound, type StoredSchedule } from './schedule-records';

/**
 * Fields left out get the defaults of a new round. The one of four days ago names no status and
 * thus stays SCHEDULED with its result PENDING, although its time is over.
 */
interface Seed extends Partial<StoredSchedule> {
  id: string;
  company: string;
  /** So many days from today, at this time; without a time it takes the whole day. */
  on: [days: number, time?: string];
}

/**
 * No reminder of these falls due on the day of the seed, so that no card comes between a test and
 * its windows: tomorrow's round has none a day ahead.
 */
const SEED_ROUNDS: Seed[] = [
  {
    id: '9e41b7c2-06da-4f38-b5a1-2c7d80e3f964',
    company: '远山数据',
    on: [-9, '10:00'],
    roundLabel: '一面',
    ...online('DINGTALK', { code: '830271946' }),
    status: 'DONE',
    result: 'FAILED',
    resultNote: '缓存和发布流程没讲清楚',
    interviewIds: ['d06b37ea-41c8-4f59-a3e2-98f17c5d2b40'],
  },
  {
    id: '52d8a0f6-7b3e-4c91-8e27-f1a64b09c5d3',
    company: '半夏科技',
    on: [-4, '16:00'],
    roundLabel: 'HR 初面',
    durationMin: 45,
    mode: 'PHONE',
    interviewer: '周女士',
    interviewIds: ['17f5e8b3-c920-4da4-86b7-2e9d41fa605c'],
  },
  {
    id: 'b07f3e95-c4a8-4d16-92e0-68d5a1c7f2b4',
    company: '云杉智造',
    on: [-1, '10:30'],
    roundLabel: '一面 · 技术面',
    ...online('TENCENT_MEETING', { code: '407915238' }),
    status: 'DONE',
    result: 'PASSED',
    resultNote: '性能优化问得细，首屏那题答得好',
    nextStep: '二面是技术负责人',
    interviewIds: ['a4d19c52-7e38-4b06-9f21-c85e30d7b6f4'],
  },
  {
    id: '3c6f08d9-e1b5-47a2-9d80-5f7e2a4bc613',
    company: '云杉智造',
    on: [1, '14:00'],
    roundNo: 2,
    roundLabel: '二面 · 技术面',
    ...online('TENCENT_MEETING', {
      url: 'https://meeting.example/dm/q7XrLm20aKd9',
      code: '662084173',
      passcode: '7482',
    }),
    interviewer: '王老师',
    prepNote: '准备 3 分钟自我介绍；可能现场写代码',
    checklist: checklist(2, [
      '3 分钟自我介绍，练两遍',
      '看一遍岗位描述里的性能优化要求',
      '准备一个线上故障的例子',
      '想好两个反问',
    ]),
    reminderOffsets: [120, 15],
  },
  {
    id: 'e8a25c71-3d90-4b6f-a413-07c9f5d2b8e6',
    company: '半夏科技',
    on: [2, '10:00'],
    roundNo: 2,
    roundLabel: '二面 · 主管面',
    ...online('FEISHU', { url: 'https://vc.example/j/291746053' }),
    checklist: checklist(0, ['补一遍微前端的取舍']),
  },
  {
    id: '1f9c6b34-85e7-42ad-bc58-d3a07e61942f',
    company: '砚池地理',
    on: [2, '10:30'],
    roundLabel: '一面',
    durationMin: 45,
    mode: 'PHONE',
  },
  {
    id: '74b3d9e0-2a6c-4e85-9f17-c5e8b0a3d621',
    company: '云杉智造',
    on: [5, '15:00'],
    roundNo: 3,
    roundLabel: '三面 · 综合面',
    durationMin: 90,
    mode: 'ONSITE',
    address: '杭州市滨江区星澜路88号 云杉大厦 12 层',
  },
  {
    id: 'c61e0a48-f7b2-4903-8d6a-4b95e2f7c130',
    company: '半夏科技',
    on: [7, '11:00'],
    roundNo: 3,
    roundLabel: '交叉面',
    ...online('FEISHU', {}),
    status: 'CANCELLED',
    sequence: 1,
  },
  {
    id: '0ad75f12-9c3b-4786-b2e4-81f6c4d9a057',
    company: '砚池地理',
    on: [16],
    roundNo: 2,
    roundLabel: '笔试',
    prepNote: '当天任意时间开始，限时两小时',
  },
];

export function seedRounds(nowMs: number): StoredSchedule[] {
  // Cloned, because meetings and checklists are nested objects that the spreads below would share
  // between all the rounds made from one seed.
  return structuredClone(SEED_ROUNDS).map(({ company, on: [days, time], ...known }) => {
    // Goes by the exact name and takes the first match, so a company with several seeded jobs gets
    // its rounds on the first. A misspelt name stops the seeding.
    const job = SEED_JOB_TARGETS.find((one) => one.company === company);
    if (!job) throw new Error(`No job at ${company} is seeded`);
    // The day is combined with the time into a text without an offset, which Date.parse reads in
    // the machine's own zone; hence localTimeZone below. Seeded on 9 March 2026, [1, '14:00']
    // starts at 2026-03-10T14:00 there. Without a time the round starts at midnight and lasts 1440
    // minutes, a full day.
    const startDate = dayKey(addDays(nowMs, days));
    const round = {
      ...known,
      ownerId: SEED_ACCOUNT.profile.id,
      jobTargetId: job.id,
      startAt: wireTime(Date.parse(`${startDate}T${time ?? '00:00'}`)),
      timeZone: localTimeZone(),
      ...(!time && { allDay: true, startDate, durationMin: 1440 }),
    };
    return bookedRound(round, nowMs);
  });
}

/**
 * Every field of the meeting is present, null where nothing is known, even for an empty object.
 * The platform is put both on the round and in its meeting, so that the two agree.
 */
function online(platform: MeetingPlatform, known: Partial<Meeting>): Partial<StoredSchedule> {
  const meeting = { url: null, code: null, passcode: null, dialIn: null, platform, ...known };
  return { mode: 'VIDEO', platform, meeting };
}

/**
 * Ticks the first doneCount items: 2 of four texts gives done, done, open, open. The ids end in
 * the position and begin at 0 for each list, so they are unique only within one round, and more
 * than ten items would make them too long for a UUID.
 */
function checklist(doneCount: number, texts: string[]): ChecklistItem[] {
  return texts.map((text, at) => ({
    id: `6d2f81c0-4b7a-4e39-a5c8-00000000000${at}`,
    text,
    done: at < doneCount,
  }));
}
