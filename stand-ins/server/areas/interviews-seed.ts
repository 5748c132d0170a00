import type { InterviewRecord } from '#shared/api/interview';
import { wireTime } from '../clock';
import { SEED_ACCOUNT } from '../seed';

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
