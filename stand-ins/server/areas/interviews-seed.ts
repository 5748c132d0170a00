import type { InterviewRecord } from '#shared/api/interview';
import { wireTime } from '../clock';
import { SEED_ACCOUNT } from '../seed';
import { GOOD_REVIEW, MIXED_REVIEW, PAST } from './history-seed';

const ownerId = SEED_ACCOUNT.profile.id;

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
    past(PAST.good, 26, 48, {
      company: '云杉智造',
      position: '高级前端工程师',
      round: '一面 · 技术面',
      report: GOOD_REVIEW,
    }),
    past(PAST.unreviewed, 99, 35, {
      company: '半夏科技',
      position: '前端架构师',
      round: 'HR 初面',
      report: null,
    }),
    past(PAST.mixed, 218, 52, {
      company: '远山数据',
      position: '前端开发工程师',
      round: '一面',
      report: MIXED_REVIEW,
    }),
  ];
}
