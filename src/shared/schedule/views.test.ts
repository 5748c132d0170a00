/*
 * Checks what the schedule's views make of a list of rounds: company names and matches, countdowns
 * and states, agenda, overlaps, calendar and the groups by company. Most cases build their rounds
 * with `fakeRound`, an hour long unless told otherwise, and look at them from noon on Wednesday
 * the 21st. Many inputs are out of order or hold a cancelled round, so sorting and filtering are
 * tested along with the result.
 */
import { describe, expect, test } from 'vitest';
import { dayKey } from '#shared/time/local-time';
import { agenda, next7DaysUpcomingCount, weekUpcomingCount } from './agenda';
import { monthChip, monthGrid, monthStats, weekDays, weekLayout, weekTitle } from './calendar';
import { companySubtitle, groupByCompany, seasonProgress } from './companies';
import { companyKey, jobsAt } from './company-key';
import { conflictSummary, conflictsOf, conflictText, findScheduleConflicts } from './conflicts';
import type { JobSchedule } from './round';
import { joinRoundLabel } from './round-names';
import { roundStateText, statusBadge } from './round-state';
import { fakeRound, october } from './testing/fake-round';
import { countdownDial, countdownText, offsetsText, timeRange } from './time-texts';

const NOW = october('21 12:00');
/**
 * Monday the 19th to Sunday the 25th, so `days[0]` is the 19th and `days[3]` the 22nd.
 */
const WEEK = weekDays(october('19 00:00'));
const ids = (rounds: readonly { id: string }[]) => rounds.map(({ id }) => id);

// Legal forms, brackets and words such as "科技" go, but the city stays. A name that is nothing but
// such a word is kept, or its key would be empty.
test.each([
  ['北京星河科技有限公司', '北京星河'],
  ['星河科技（深圳）有限公司', '星河'],
  ['星河集团控股有限公司', '星河'],
  ['星河 · 科技', '星河'],
  ['Ｘinghe Co., Ltd.', 'xinghe'],
  ['Xinghe Holdings Ltd.', 'xingheholdings'],
  ['科技', '科技'],
  [null, ''],
])('the company %s is known as "%s"', (name, key) => {
  expect(companyKey(name)).toBe(key);
});

// `found` holds positions in `companies`, and their order counts. "云杉科技" finds nothing between one
// company in Hangzhou and one in Beijing, yet once "云杉网络" without a city is there too, it comes
// first and the others follow. A branch may fall back on the company as a whole, but not on the
// branch of another city.
test.each([
  ['云杉科技', ['杭州云杉网络科技有限公司', '杭州云杉智能'], [0]],
  ['云杉集团', ['云杉网络', '云杉（集团）有限公司'], [1, 0]],
  ['杭州市云杉网络', ['南京云杉网络', '杭州云杉科技发展有限公司'], [1]],
  ['京东科技', ['京东物流', '京东方'], []],
  ['京东物流', ['京东', '北京京东物流有限公司'], [1]],
  ['工商银行深圳分行', ['中国工商银行', '中国银行'], [0]],
  ['上海银行', ['北京银行', '上海农商银行'], []],
  ['远山数据', ['上海远山数据服务有限公司', '远山数据物流'], []],
  ['远山数据', ['上海远山数据服务', '远山数据工程'], []],
  ['上海科技', ['上海云杉网络科技有限公司', '北京科技'], []],
  ['上海科技', ['上海网络科技有限公司', '北京科技'], [0]],
  ['云杉科技', ['杭州云杉网络', '云杉网络', '北京云杉信息技术'], [1, 0, 2]],
  ['云杉科技', ['杭州云杉网络', '北京云杉信息技术'], []],
  ['远山物流', ['苏州工业园区远山物流有限公司', '上海云杉物流'], [0]],
  ['招商银行股份有限公司杭州市分行', ['招商银行', '招商银行（杭州分行）'], [1]],
  ['招商银行南京分行', ['招商银行杭州分行', '招商银行'], [1]],
  ['招商银行', ['招商银行南京分行', '招商银行杭州分行'], []],
  ['中国电信股份有限公司昆山分公司', ['中国电信', '中国移动', '中国电信苏州分公司'], [0]],
  ['云杉科技有限公司南京分公司', ['云杉湾物业', '云杉'], [1]],
  ['云杉集团南京分公司', ['云杉有限公司', '云杉智能'], [0]],
  ['云杉信息技术有限公司南京鼓楼分公司', ['云杉信息技术有限公司'], [0]],
  ['杭州远山超市有限公司昆山分公司', ['远山超市'], [0]],
  ['童心幼儿园（昆山）', ['童心幼儿园（太仓）'], []],
  ['龙华区人民医院', ['深圳市人民医院', '深圳市龙华区人民医院（江汀医学院附属医院）'], [1]],
  ['深圳市人民医院', ['深圳市龙华区人民医院', '深圳人民医院'], [1]],
  ['福寿养老院', ['上海浦东新区福寿养老院有限公司', '上海浦东新区福寿养老院'], [0, 1]],
  ['吉林市图书馆', ['吉林省图书馆', '吉林图书馆'], [1]],
  ['广西人民医院', ['广西壮族自治区人民医院'], [0]],
])('a letter from %s is about a job at one of %j', (sender, companies, found) => {
  const jobs = companies.map((company) => ({ company }));
  expect(jobsAt(sender, jobs)).toEqual(found.map((at) => jobs[at]));
});

// The text and the dial part ways from an hour on: 359 minutes are "5 小时 59 分后" in the text, but
// the dial cuts them to 5 hours. A round that ended at noon exactly is over for the text, while
// the dial still calls it ongoing.
test.each([
  ['21 11:00', '已结束', '进行中'],
  ['21 11:50', '进行中', '进行中'],
  ['21 12:59', '59 分钟后', '59分钟后'],
  ['21 12:59:01', '1 小时后', '1小时后'],
  ['21 17:59', '5 小时 59 分后', '5小时后'],
  ['21 18:00', '今天 18:00', '6小时后'],
  ['22 09:30', '明天 09:30', '21小时后'],
  ['23 11:30', '2 天后', '47小时后'],
  ['24 08:00', '3 天后', '3天后'],
])('at noon on the 21st, a round on the %s is "%s"', (at, text, dial) => {
  const { value, unit } = countdownDial(fakeRound(at), NOW);
  expect([countdownText(fakeRound(at), NOW), value + unit]).toEqual([text, dial]);
});

// The hour from 10:00 is over by noon and waits for its result; with 180 minutes it runs until
// 13:00 and is still booked. The chip swaps the time for a mark once a result is there or due.
test.each<[Partial<JobSchedule>, string]>([
  [{}, '等结果 | 待填结果 | ? 星河科技 第 2 轮 · 待定'],
  [{ durationMin: 180 }, '已约 | 已约 | 10:00 星河科技 第 2 轮'],
  [{ status: 'DONE', result: 'PASSED' }, '通过 | 已面完 | ✓ 星河科技 第 2 轮'],
  [{ status: 'DONE', result: 'WITHDRAWN' }, '我放弃了 | 已面完 | ✗ 星河科技 第 2 轮'],
  [{ status: 'NO_SHOW' }, '未参加 | 未参加 | 10:00 星河科技 第 2 轮'],
  [{ status: 'RESCHEDULED' }, '已改期 | 已改期 | 10:00 星河科技 第 2 轮'],
])('a round of this morning with %j', (differs, words) => {
  const round = fakeRound('21 10:00', differs);
  const said = [roundStateText(round, NOW), statusBadge(round, NOW).text, monthChip(round, NOW)];
  expect(said.join(' | ')).toBe(words);
});

test('labels, reminders and whole days in words', () => {
  // The pieces are trimmed before they are compared, so a type that equals the round isn't said
  // twice. Blank ones give null, and 25 characters are cut to 20.
  expect([
    joinRoundLabel('二面', '技术面'),
    joinRoundLabel('HR 面', ' HR 面'),
    joinRoundLabel(' ', ''),
    joinRoundLabel('面'.repeat(25), '')?.length,
    offsetsText([2880, 240, 90, 45, 0]),
    timeRange(fakeRound('21 00:00', { allDay: true, durationMin: 1440 })),
  ]).toEqual([
    '二面 · 技术面',
    'HR 面',
    null,
    20,
    '提前 2 天 / 4 小时 / 1 小时 30 分钟 / 45 分钟 / 开始时',
    '全天',
  ]);
});

test('the agenda parts what is ahead into the next, today and seven more days', () => {
  const rounds = [
    '29 00:00',
    '28 23:59',
    '26 00:00',
    '22 00:00',
    '21 23:00',
    '21 11:30',
    '21 09:00',
  ]
    .map((at) => fakeRound(at))
    .concat(fakeRound('21 15:00', { status: 'CANCELLED' }));
  // The round from 11:30 is still going on, so it is both the next one and part of today. The
  // seven days after today end with the 28th, which leaves out midnight of the 29th.
  const { next, today, upcoming } = agenda(rounds, NOW);
  expect([next?.id, ids(today), ids(upcoming)]).toEqual([
    '21 11:30',
    ['21 11:30', '21 23:00'],
    ['22 00:00', '26 00:00', '28 23:59'],
  ]);
  // The week ends on Sunday the 25th and has three. The count of seven days also takes in the
  // 26th, but not 23:59 on the 28th.
  expect([weekUpcomingCount(rounds, NOW), next7DaysUpcomingCount(rounds, NOW)]).toEqual([3, 4]);
});

describe('overlaps', () => {
  test('a quarter of an hour between two booked rounds is enough', () => {
    const tested = fakeRound('21 14:00');
    // The tested round lasts from 14:00 to 15:00. One from 12:45 ends 15 minutes before it, which
    // is enough; from 12:46 only 14 are left. The same holds for 15:15 and 15:14 after it.
    const others = ['21 12:45', '21 12:46', '21 15:14', '21 15:15'].map((at) => fakeRound(at));
    const cancelled = fakeRound('21 14:10', { status: 'CANCELLED' });
    const found = findScheduleConflicts(tested, [tested, cancelled, ...others]);
    expect(ids(found)).toEqual(['21 12:46', '21 15:14']);
  });

  test('the server’s pairs are named from either side, and counted while both are ahead', () => {
    const schedules = ['21 10:30', '21 11:30', '23 10:00', '23 10:30'].map((at) => fakeRound(at));
    // The first pair isn't counted, because its earlier round ended at 11:30. The last names a
    // round that isn't in the list, so it is passed over.
    const conflicts = [
      { aId: '21 10:30', bId: '21 11:30' },
      { aId: '23 10:00', bId: '23 10:30' },
      { aId: '23 10:30', bId: 'not loaded' },
    ];
    const others = conflictsOf('23 10:30', { schedules, conflicts });
    expect([ids(others), conflictText(others)]).toEqual([
      ['23 10:00'],
      '和 星河科技 · 第 2 轮 时间重叠',
    ]);
    expect(conflictSummary(schedules, conflicts, NOW)).toEqual({ count: 1, firstDay: '后天' });
  });

  test.each([
    ['20 12:00', 1, '明天'],
    ['22 09:00', 2, '今天'],
    ['22 11:55', 1, '后天'],
    ['24 12:00', 0, null],
  ])('seen on the %s, %i are of the first day that has any: %s', (now, count, firstDay) => {
    // A pair belongs to the day of its earlier round, so the one across midnight counts for the
    // 21st. At 09:00 on the 22nd that one is over and two pairs are left for the day; by 11:55
    // those have ended too, and the 24th is first.
    const pairs = [
      ['24 10:00', '24 10:30'],
      ['22 10:30', '22 10:45'],
      ['22 10:00', '22 10:45'],
      ['21 23:30', '22 00:00'],
    ] as const;
    const schedules = [...new Set(pairs.flat())].map((at) => fakeRound(at));
    const conflicts = pairs.map(([aId, bId]) => ({ aId, bId }));
    expect(conflictSummary(schedules, conflicts, october(now))).toEqual({ count, firstDay });
  });
});

describe('the calendar', () => {
  test('overlapping rounds take lanes, which are used again as soon as they are free', () => {
    const rounds = ['22 12:00', '22 11:00', '22 10:30', '22 10:00'].map((at) => fakeRound(at));
    const calledOff = fakeRound('22 10:15', { status: 'CANCELLED' });
    // `top` counts minutes from 09:00. The round at 11:00 gets lane 0 back, as the one from 10:00
    // has just ended. At 12:00 nothing overlaps any more, so that round has the full width.
    const blocks = weekLayout([...rounds, calledOff], WEEK).days[3]?.blocks;
    expect(blocks?.map(({ top, lane, lanes }) => `${top} min: ${lane} of ${lanes}`)).toEqual([
      '60 min: 0 of 2',
      '90 min: 1 of 2',
      '120 min: 0 of 2',
      '180 min: 0 of 1',
    ]);
  });

  // The shape is first hour, last hour and height in minutes. A round outside the week leaves the
  // usual 9 to 20 alone. One of 15 minutes is drawn 20 high, and one that runs past midnight is
  // cut at 24, which leaves 30 of its 60.
  test.each([
    ['26 07:00', 60, [9, 20, undefined]],
    ['19 07:30', 15, [7, 20, 20]],
    ['19 19:10', 60, [9, 21, 60]],
    ['19 23:30', 60, [9, 24, 30]],
  ])('a round on the %s of %i minutes shapes the hours', (at, durationMin, shape) => {
    const { startHour, endHour, days } = weekLayout([fakeRound(at, { durationMin })], WEEK);
    expect([startHour, endHour, days[0]?.blocks[0]?.height]).toEqual(shape);
  });

  test('a month has only the weeks that touch it, and counts what takes place', () => {
    // A bare date is parsed as midnight UTC. Days in the middle of a month stay in that month in
    // whatever zone the test runs.
    const mondays = (day: string) => monthGrid(Date.parse(day)).map(([first = 0]) => dayKey(first));
    expect(mondays('2027-02-10')).toEqual(['2027-02-01', '2027-02-08', '2027-02-15', '2027-02-22']);
    // November 2026 starts on a Sunday and ends on a Monday, so it touches six weeks. February
    // 2027 fits into four exactly.
    expect(mondays('2026-11-10')).toHaveLength(6);
    expect(weekTitle(october('26 00:00'))).toBe('10 月 26 日 – 11 月 1 日');
    const rounds = [
      fakeRound('01 10:00', { status: 'DONE', result: 'PASSED' }),
      fakeRound('02 10:00', { status: 'DONE' }),
      fakeRound('03 10:00', { status: 'RESCHEDULED' }),
      fakeRound('04 10:00', { startAt: '2025-10-04T10:00:00.000Z' }),
    ];
    // The rescheduled round and the one from October 2025 are left out.
    expect(monthStats(rounds, NOW)).toEqual({ total: 2, passed: 1, failed: 0, pending: 1 });
  });
});

test('companies come by their next round, under their shortest name', () => {
  const at = (when: string, id: string, company: string | null, roundNo = 1) =>
    fakeRound(when, { jobTargetId: id, job: { id, company, position: id }, roundNo });
  const rounds = [
    at('10 10:00', 'a', null),
    at('12 10:00', 'b', null),
    at('15 10:00', 'c', '星河科技（深圳）有限公司'),
    at('27 10:00', 'd', '星河科技', 2),
    at('22 10:00', 'e', '远山'),
  ];
  const groups = groupByCompany(rounds, NOW).map((group) => [
    group.name,
    group.jobs.map(({ job }) => job.id).join(),
    companySubtitle(group, NOW),
  ]);
  // Both spellings of "星河科技" make one group, placed by its round on the 27th. Jobs without a
  // company aren't thrown together, and with nothing ahead the one with the later past round comes
  // first.
  expect(groups).toEqual([
    ['远山', 'e', '1 个岗位 · 下一场 明天 10:00 第 1 轮'],
    ['星河科技', 'd,c', '2 个岗位 · 下一场 10-27 周二 10:00 第 2 轮'],
    ['未填公司', 'b', '1 个岗位 · 暂无待面试'],
    ['未填公司', 'a', '1 个岗位 · 暂无待面试'],
  ]);
  const jobs = [
    { id: 'd', status: 'OFFER' },
    { id: 'x', status: 'INTERVIEWING' },
    { id: 'y', status: 'APPLIED' },
    { id: 'z', status: 'WISHLIST' },
  ] as const;
  // An offer counts as applied and as interviewing too; a job on the wishlist counts as neither.
  // The later round is that of "d", the only one with a number above 1.
  expect(seasonProgress(jobs, rounds)).toEqual({
    applied: 3,
    interviewing: 2,
    laterRounds: 1,
    offers: 1,
  });
});
