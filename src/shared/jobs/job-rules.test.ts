/*
 * Checks the rules for jobs against one fixed evening: the board and its cards, error texts, the
 * handover of a job to a form, and reminders. The tests build their jobs with job(), which fills
 * in a plain wished-for job, and place times around NOW with inHours(). The expected texts are the
 * Chinese ones that the lookups return, so a changed translation fails here too.
 */
import { describe, expect, test } from 'vitest';
import { cardDateLine, cardTags, dropTarget, groupByStatus, interviewExtras } from './board';
import { jobTargetErrorText } from './errors';
import type { JobInterviewSummary, JobTarget } from './job-target';
import { pickableJobs, prefillSummary } from './pick-job';
import { jobPrefill, readJobPrefill } from './prefill';
import { dueReminders, jobReminderKey, reminderText } from './reminder';

const HOUR_MS = 3_600_000;
/** A Monday evening. */
const NOW = new Date(2025, 2, 24, 20, 0).getTime();
/**
 * Gives the instant in UTC, while the expected texts show local days and hours; that is why NOW is
 * built from local parts.
 */
const inHours = (hours: number): string => new Date(NOW + hours * HOUR_MS).toISOString();

/**
 * The overrides are spread last and win. By default a job has no company, description, event or
 * deadline, so a test names just the facts it depends on.
 */
function job(more: Partial<JobTarget> = {}): JobTarget {
  return {
    id: 'j',
    position: '前端工程师',
    jobType: 'SOCIAL',
    positionCategory: 'tech',
    sourceType: 'PASTE',
    applyUrl: null,
    deadline: null,
    status: 'WISHLIST',
    statusChangedAt: inHours(-24),
    nextEventAt: null,
    nextEventNote: null,
    note: null,
    defaultResumeId: null,
    tailoredCount: 0,
    interviewCount: 0,
    updatedAt: inHours(-1),
    ...more,
  };
}
const ids = (jobs: JobTarget[]): string[] => jobs.map(({ id }) => id);

describe('the board', () => {
  test('has every column, with the matching jobs newest first', () => {
    const jobs = [
      job({ id: 'old', company: 'Acme', updatedAt: inHours(-9) }),
      job({ id: 'other', company: '星河科技' }),
      job({ id: 'new', company: 'acme' }),
      job({ id: 'applied', company: 'ACME', status: 'APPLIED' }),
    ];
    // The query is trimmed and lower-cased, then matched across company and position, which leaves
    // out the job at 星河科技. "old" was changed 9 hours ago and "new" 1 hour ago, so "new" leads
    // although it is listed later.
    const columns = groupByStatus(jobs, ' ACME 前端 ').map((group) => ids(group.jobs));
    expect(columns).toEqual([['new', 'old'], ['applied'], [], [], [], []]);
    expect(groupByStatus(jobs, '  ').flatMap((group) => group.jobs)).toHaveLength(4);
  });

  // The first row has both an event and a deadline, and the event wins; it began half an hour ago
  // and still counts as soon. Exactly seven days ahead is still soon. A deadline of 03-24 ends
  // four hours after NOW, but that of 03-31 ends at 23:59:59, past the seven days. Once the job is
  // applied for, its deadline gives way to the day of applying.
  test.each<[Partial<JobTarget>, string | undefined, boolean | undefined]>([
    [
      { nextEventAt: inHours(-0.5), nextEventNote: ' ', deadline: '2025-03-31' },
      '03-24 面试',
      true,
    ],
    [{ nextEventAt: inHours(-2), nextEventNote: ' 二面 ' }, '03-24 二面', false],
    [{ nextEventAt: inHours(7 * 24) }, '03-31 面试', true],
    [{ deadline: '2025-03-24' }, '03-24 截止', true],
    [{ deadline: '2025-03-31' }, '03-31 截止', false],
    [{ status: 'APPLIED', deadline: '2025-03-24' }, '03-23 已投', false],
    [{}, undefined, undefined],
  ])('dates a card of %j', (facts, text, soon) => {
    const line = cardDateLine(job(facts), NOW);
    // A card without a line reads as two undefined values here, which lets the last row share the
    // table.
    expect([line?.text, line?.soon]).toEqual([text, soon]);
  });

  // A description of blanks counts as missing. The last row has a description and nothing else to
  // tell, so it gets the fallback tag.
  test.each<[Partial<JobTarget>, string[]]>([
    [{ matchLevel: 'HIGH', jdContent: ' ' }, ['匹配 高', '待补岗位描述']],
    [{ jdContent: '职责', tailoredCount: 2 }, ['定制版 ✓']],
    [{ jdContent: '职责' }, ['未分析']],
  ])('tags a card of %j', (facts, texts) => {
    expect(cardTags(job(facts)).map(({ text }) => text)).toEqual(texts);
  });

  test('moves a card to any other column', () => {
    // CLOSED is where the card already is and ARCHIVE is no column, so neither is a move.
    const targets = ['WISHLIST', 'CLOSED', 'ARCHIVE'].map((to) => dropTarget('CLOSED', to));
    expect(targets).toEqual(['WISHLIST', undefined, undefined]);
  });

  test.each<[JobInterviewSummary['mode'], number, string | null, string[]]>([
    ['LIVE', 29, null, []],
    ['LIVE', 90, 'r', ['2 分钟', '已生成复盘']],
    ['PRACTICE', 600, 'r', ['已生成复盘']],
  ])('says of a %s session of %i s', (mode, seconds, reportId, extras) => {
    const times = { startedAt: inHours(0), endedAt: inHours(seconds / 3600) };
    expect(interviewExtras({ id: 'i', round: '', mode, reportId, ...times })).toEqual(extras);
  });
});

// The server's own words win over the code, unless they are marked as a fallback. The code
// "toString" must find no text, which holds because the messages are in a Map; a plain object
// would find its inherited method.
test.each([
  [{ message: '名额满了', errorCode: 'JOB_TARGET_NO_JD' }, '名额满了'],
  [
    { message: '服务繁忙', messageIsFallback: true, errorCode: 'JOB_TARGET_NO_JD' },
    '这个岗位还没有岗位描述，请先补上',
  ],
  [
    { message: 'Request failed with status code 500', errorCode: 'toString' },
    '操作失败，请稍后重试',
  ],
  [{ message: 'Network Error' }, '操作失败，请稍后重试'],
  [undefined, '操作失败，请稍后重试'],
])('the failure %j reads %s', (failure, text) => {
  expect(jobTargetErrorText(failure)).toBe(text);
});

describe('a job handed to a form', () => {
  test('arrives as it was sent, cut to what the form takes', () => {
    const sent = jobPrefill(job({ jdContent: '责'.repeat(2500), defaultResumeId: 'r' }), null, 's');
    // The round is added after jobPrefill has run, so it is the reader that trims it and cuts its
    // 40 characters to 30.
    expect(readJobPrefill({ jobPrefill: { ...sent, round: ` ${'面'.repeat(40)}` } })).toEqual({
      jobTargetId: 'j',
      position: '前端工程师',
      company: '',
      jd: '责'.repeat(2000),
      positionCategory: 'tech',
      resumeId: 'r',
      jobScheduleId: 's',
      round: '面'.repeat(30),
    });
  });

  // The title 前端开发 names a technical job, yet neither row expects "tech": the saved category is
  // kept, or dropped for a job saved from a link alone.
  test.each([
    ['LINK_ONLY', null],
    ['PASTE', 'other'],
  ] as const)('that was saved by %s has the category %s', (sourceType, category) => {
    const saved = job({ position: '前端开发', positionCategory: 'other', sourceType });
    expect(jobPrefill(saved).positionCategory).toBe(category);
  });

  test('loses what is blank or of the wrong kind', () => {
    const odd = {
      jobTargetId: 'j',
      position: '',
      jd: 5,
      resumeId: 7,
      round: ' ',
      jobScheduleId: '',
    };
    // toStrictEqual also tells a missing key from an undefined one: a blank round and schedule id
    // must leave no key at all.
    expect(readJobPrefill({ jobPrefill: odd })).toStrictEqual({
      jobTargetId: 'j',
      position: '',
      company: '',
      jd: '',
      positionCategory: null,
      resumeId: null,
    });
    // Without a text as job id nothing of the rest is kept.
    expect(readJobPrefill({ jobPrefill: { ...odd, jobTargetId: 1 } })).toBeUndefined();
    expect(readJobPrefill(null)).toBeUndefined();
  });

  test('is picked among the open ones, and says what it filled in', () => {
    const jobs = [
      job({ id: 'undated', updatedAt: '?' }),
      job({ id: 'closed', status: 'CLOSED' }),
      job({ id: 'offer', status: 'OFFER' }),
    ];
    // The closed job is gone, while one with an offer can still be picked. The unreadable time
    // puts "undated" last, although it was listed first.
    expect(ids(pickableJobs(jobs))).toEqual(['offer', 'undated']);
    expect(prefillSummary({ position: '前端', company: ' ', jd: '职责', resume: 'tailored' })).toBe(
      '已带入：岗位、岗位描述、定制版简历；下面都可以再改',
    );
    expect(prefillSummary({ position: '', company: ' ', jd: '', resume: null })).toBeNull();
  });
});

describe('reminders', () => {
  test('are due once, within 36 hours, for jobs still being fought for', () => {
    const seen = job({ id: 'seen', nextEventAt: inHours(5) });
    const jobs = [
      job({ id: 'edge', nextEventAt: inHours(36) }),
      job({ id: 'far', nextEventAt: inHours(36.001) }),
      job({ id: 'past', nextEventAt: inHours(0) }),
      job({ id: 'offer', nextEventAt: inHours(5), status: 'OFFER' }),
      job({ id: 'none' }),
      seen,
      { ...seen, nextEventAt: inHours(10) },
    ];
    // The key of "seen" at 5 hours is already used up. Its copy moved to 10 hours has another key,
    // so the job is due again, and it comes before "edge" because it starts sooner. Exactly 36
    // hours still counts, 3.6 seconds more doesn't, and neither does an event that starts right
    // now.
    const due = dueReminders(jobs, (key) => key === jobReminderKey(seen), NOW);
    expect(ids(due)).toEqual(['seen', 'edge']);
  });

  // The word follows the calendar, not the hours: 35 hours are less than two days, but from Monday
  // 20:00 they lead to Wednesday 07:00, the day after tomorrow.
  test.each([
    [1, '今天 21:00'],
    [14, '明天 10:00'],
    [35, '后天 07:00'],
  ])('%i hours ahead on a Monday evening is %s', (hours, when) => {
    const text = reminderText(job({ company: '星河', nextEventAt: inHours(hours) }), NOW);
    expect(text).toBe(`${when} 星河 前端工程师 面试`);
  });
});
