/*
 * Builds the three completed interviews that the seeded account starts with, dated relative to
 * nowMs. The start comes from the schedule round that lists the interview's id, and the length
 * from the minutes given here. Reviews and ids come from the history seed.
 */
import type { InterviewRecord } from '#shared/api/interview';
import { wireTime } from '../clock';
import { SEED_ACCOUNT } from '../seed';
import { GOOD_REVIEW, MIXED_REVIEW, PAST } from './history-seed';
import { seedRounds } from './schedule-seed';

const ownerId = SEED_ACCOUNT.profile.id;

/** The interviews that the person has behind them, each held when its round was to begin. */
export function seedInterviews(nowMs: number): InterviewRecord[] {
  const rounds = seedRounds(nowMs);
  const past = (
    id: string,
    minutes: number,
    about: Pick<InterviewRecord, 'company' | 'position' | 'round' | 'report'>,
  ): InterviewRecord => {
    // Each id needs a round in the schedule: without one, the empty string parses to NaN and there
    // is no start time.
    const round = rounds.find(({ interviewIds }) => interviewIds.includes(id));
    const startedMs = Date.parse(round?.startAt ?? '');
    // End and duration both follow from minutes: 48 gives 2880 seconds. All three outlast their
    // last scripted question.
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
    past(PAST.good, 48, {
      company: '云杉智造',
      position: '高级前端工程师',
      round: '一面 · 技术面',
      report: GOOD_REVIEW,
    }),
    past(PAST.unreviewed, 35, {
      company: '半夏科技',
      position: '前端架构师',
      round: 'HR 初面',
      report: null,
    }),
    past(PAST.mixed, 52, {
      company: '远山数据',
      position: '前端开发工程师',
      round: '一面',
      report: MIXED_REVIEW,
    }),
  ];
}
