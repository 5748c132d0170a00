/*
 * Checks how interview rounds turn into reminders: when they fire, which rounds get one, what an
 * entry and its card say, and how a snapshot that comes in is mended. Rounds come from `fakeRound`
 * and are judged against the fixed `NOW`, so the real clock plays no part. Starts and expected
 * times are both read on the local clock, so the plan cases aren't tied to one time zone.
 */
import { expect, test } from 'vitest';
import { toLocalInput } from '#shared/time/local-time';
import { buildCard } from './reminder-card';
import { buildReminderPlan } from './reminder-plan';
import { DEFAULT_REMINDER_PREFS, type ReminderItem } from './reminder-prefs';
import { buildSnapshot, remindableRounds, sanitizeSnapshot } from './reminder-snapshot';
import type { JobSchedule, JobScheduleDetail } from './round';
import { fakeDetail, fakeRound, october } from './testing/fake-round';

const NOW = october('20 12:00');
const HOUR_BEFORE: ReminderItem = { kind: 'before', minutes: 60 };
const at = (day: 'prev' | 'same', time: string): ReminderItem => ({ kind: 'at', day, time });
const custom = (...items: ReminderItem[]) => ({ reminder: { mode: 'custom', items } });
const ALL_DAY = { allDay: true, startDate: '2026-10-21' };

/**
 * Without a `detail` the map is empty, so the entry has only the list's row to go by.
 */
function entriesOf(round: JobSchedule, detail?: JobScheduleDetail) {
  const details = new Map(detail && [[round.id, detail]]);
  return buildSnapshot('u1', [round], details, DEFAULT_REMINDER_PREFS, NOW).entries;
}

// Each row alters a round at 21 08:30, seen at 20 12:00. The default 1440 minutes falls at 20
// 08:30 and is dropped; 1234 falls at 11:56 and stays, 1235 at 11:55 doesn't. A custom list that
// yields nothing isn't filled up from the defaults. A whole day hangs on a readable `startDate`:
// "21.10." gives nothing, though `startAt` is valid.
test.each<[string, Partial<JobSchedule>, string[]]>([
  ['the defaults, less those long past', {}, ['21T07:30', '21T08:15']],
  ['its own offsets', { reminderOffsets: [30, 60, 60, -5] }, ['21T07:30', '21T08:00']],
  ['one missed by four minutes, not by five', { reminderOffsets: [1234, 1235] }, ['20T11:56']],
  ['items before offsets', { ...custom(at('prev', '21:00')), reminderOffsets: [5] }, ['20T21:00']],
  ['no time after the start', custom(at('same', '09:00')), []],
  ['one for two that meet', custom(HOUR_BEFORE, at('same', '07:30')), ['21T07:30']],
  [
    'the defaults for any other mode',
    { reminder: { mode: 'default', items: [] }, reminderOffsets: [5] },
    ['21T07:30', '21T08:15'],
  ],
  ['none when they are off', { reminder: { mode: 'off', items: [] } }, []],
  ['none when it is cancelled', { status: 'CANCELLED' }, []],
  ['none without a start', { startAt: 'soon' }, []],
  ['the evening before a whole day', ALL_DAY, ['20T20:00']],
  ['only a time of day for a whole day', { ...ALL_DAY, ...custom(HOUR_BEFORE) }, []],
  ['none for a whole day without a date', { ...ALL_DAY, startDate: '21.10.' }, []],
])('a round at 08:30 gets %s', (_, differs, instants) => {
  const plan = buildReminderPlan([fakeRound('21 08:30', differs)], [1440, 60, 15], NOW);
  expect(plan.map(({ fireAt }) => toLocalInput(fireAt).slice(8))).toEqual(instants);
});

test('default items work as a round’s own do', () => {
  const plan = buildReminderPlan([fakeRound('21 08:30')], [HOUR_BEFORE, at('prev', '20:00')], NOW);
  // Ordered by when they fire, not as the items were given: 20:00 on the 20th is 750 minutes
  // before 08:30, so it precedes the 60.
  expect(plan.map(({ offsetMin }) => offsetMin)).toEqual([750, 60]);
});

test('only what is booked, not over and at most thirty days away is sent', () => {
  // The hour from 11:00 ends exactly at `NOW` and is over, while the one from 11:01 has a minute
  // left. The last keeps the id "21 11:00" but starts a month later, past the thirty days.
  const rounds = [
    fakeRound('20 11:00'),
    fakeRound('20 11:01'),
    fakeRound('21 10:00', { status: 'DONE' }),
    fakeRound('21 11:00', { startAt: '2026-11-21T00:00:00.000Z' }),
  ];
  expect(remindableRounds(rounds, NOW).map(({ id }) => id)).toEqual(['20 11:01']);
});

test('an entry says how to get there, as far as that is known and safe', () => {
  const checklist = ['自我介绍', '反问'].map((text, n) => ({ id: text, text, done: n === 0 }));
  const video = fakeRound('21 14:00', { checklist });
  const onsite = fakeRound('21 14:00', { mode: 'ONSITE' });
  const link = 'https://meeting.example/1';
  // In turn: a link that is trimmed, a link that isn't for the web, no detail at all, and an
  // onsite round, which gets no link even though its detail has one.
  expect([
    ...entriesOf(video, fakeDetail(video, ` ${link} `)),
    ...entriesOf(video, fakeDetail(video, 'file:///etc/passwd')),
    ...entriesOf(video),
    ...entriesOf(onsite, { ...fakeDetail(onsite, link), address: '星河大厦 12 层' }),
  ]).toMatchObject([
    {
      modeLine: '视频 · 腾讯会议 518306274',
      prepLine: '准备事项还差 1 项：反问',
      meetingUrl: link,
    },
    { meetingUrl: null },
    { modeLine: '视频 · 腾讯会议', prepLine: '准备事项还差 1 项：反问' },
    { modeLine: '现场 · 星河大厦', prepLine: null, meetingUrl: null },
  ]);
});

test('the core mends what it is sent, and takes nothing without an owner', () => {
  const startAt = '2026-10-21T06:00:00Z';
  const row = { scheduleId: 'a', fireAt: startAt, startAt, offsetMin: 0 };
  // These are 252 entries, and 199 are kept. That fits a cut to 200 made before "b" is dropped for
  // its unreadable start.
  const entries = [
    { id: 'a', startAt, durationMin: 45.5, title: '长'.repeat(130), meetingUrl: 'ftp://x' },
    { id: 'b', startAt: 'soon' },
    ...Array.from({ length: 250 }, (_, n) => ({ id: `${n}`, startAt })),
  ];
  // Only the first row survives, without its extra key. The second is sound by itself, but its
  // entry "b" is gone.
  const plan = [{ ...row, more: 1 }, { ...row, scheduleId: 'b' }, { ...row, offsetMin: 0.5 }, null];
  const kept = sanitizeSnapshot({ ownerId: 'u1', entries, plan }, NOW);
  expect([kept?.entries.length, kept?.plan, kept?.prefs]).toEqual([
    199,
    [row],
    DEFAULT_REMINDER_PREFS,
  ]);
  expect(kept?.entries[0]).toEqual({
    id: 'a',
    jobTargetId: '',
    startAt,
    durationMin: 60,
    status: 'SCHEDULED',
    title: '长'.repeat(120),
    modeLine: '',
    prepLine: null,
    meetingUrl: null,
  });
  expect(sanitizeSnapshot({ ownerId: '', entries }, NOW)).toBeUndefined();
});

// `near` holds up to sixty minutes before the start; thirty seconds more and it is false. Hours
// are rounded, so 150 minutes say 3, but once the start is on another date the day's word replaces
// them. Minutes still win over the date: 23:50 to 00:30 says 40.
test.each([
  ['21 14:00', '21 14:00', '进行中', true],
  ['21 14:00', '21 13:01', '59 分钟后', true],
  ['21 14:00', '21 13:00', '1 小时后', true],
  ['21 14:00', '21 12:59:30', '1 小时后', false],
  ['21 14:00', '21 11:30', '3 小时后', false],
  ['22 00:30', '21 23:50', '40 分钟后', true],
  ['22 00:30', '21 22:00', '明天', false],
  ['23 09:00', '21 22:00', '后天', false],
  ['24 09:00', '21 22:00', '3 天后', false],
])('the card of a round on the %s, seen on the %s, says %s', (start, seen, badge, near) => {
  const cards = entriesOf(fakeRound(start)).map((entry) => buildCard(entry, october(seen)));
  expect(cards).toMatchObject([{ badge, near }]);
});
