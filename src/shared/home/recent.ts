import * as v from 'valibot';
import { ifValid } from '#shared/base/schemas';
import { historyRecordRoute } from '#shared/history/record';
import { readScore } from '#shared/interview/score';

const text = v.fallback(v.pipe(v.string(), v.trim()), '');
const figure = ifValid(v.number());

/** Whatever has an id makes a row: a field that is missing is only left blank. */
const session = v.pipe(
  v.object({
    id: v.string(),
    mode: v.fallback(v.picklist(['LIVE', 'PRACTICE']), 'LIVE'),
    status: v.fallback(v.picklist(['IN_PROGRESS', 'COMPLETED', 'CANCELLED']), 'COMPLETED'),
    company: text,
    position: text,
    round: text,
    startedAt: text,
    isFirstPractice: v.fallback(v.boolean(), false),
    report: v.fallback(v.object({ overallScore: v.unknown() }), { overallScore: null }),
    _count: v.fallback(v.object({ qaRecords: figure }), {}),
  }),
  v.transform(({ mode, status, report, _count, ...record }) => ({
    ...record,
    route: historyRecordRoute({ id: record.id, mode, status }),
    score: readScore(report.overallScore) ?? undefined,
    questionCount: _count.qaRecords,
  })),
);

const page = v.object({ data: v.nullish(v.array(session), []), total: figure });

export type RecentSession = v.InferOutput<typeof session>;

export interface RecentSessions {
  sessions: RecentSession[];
  /** How many there are on all pages together. */
  total: number;
}

/** Fails for a reply that is no page of interviews. */
export function readRecentSessions(reply: unknown): RecentSessions {
  if (Array.isArray(reply)) throw new Error('INTERVIEW_PAGE_INVALID');
  const { data, total = data.length } = v.parse(page, reply);
  return { sessions: data, total };
}
