import type { JobSchedule, JobScheduleDetail } from '../round';

/** A moment of this computer's clock in October 2026, whose 21st is a Wednesday: "21 14:00". */
export function october(dayAndTime: string): number {
  return Date.parse(`2026-10-${dayAndTime.replace(' ', 'T')}`);
}

/** For tests: a booked hour at such a moment, which is also its id. */
export function fakeRound(at: string, differs: Partial<JobSchedule> = {}): JobSchedule {
  return {
    id: at,
    jobTargetId: 'job',
    job: { id: 'job', company: '星河科技', position: '后端开发工程师' },
    roundNo: 2,
    roundLabel: null,
    startAt: differs.startAt ?? new Date(october(at)).toISOString(),
    durationMin: 60,
    timeZone: 'Asia/Shanghai',
    status: 'SCHEDULED',
    result: 'PENDING',
    mode: 'VIDEO',
    platform: 'TENCENT_MEETING',
    meeting: { hasUrl: false },
    reminderOffsets: [],
    resumeId: null,
    resultNote: null,
    checklist: [],
    sequence: 0,
    updatedAt: '2026-10-01T00:00:00.000Z',
    ...differs,
  };
}

export function fakeDetail(round: JobSchedule, url: string | null = null): JobScheduleDetail {
  return {
    ...round,
    meeting: { url, code: '518306274', passcode: '7482', dialIn: null, platform: round.platform },
    address: null,
    meetingPurgedAt: null,
    interviewer: null,
    prepNote: null,
    nextStep: null,
    interviews: [],
  };
}
