import ICAL from 'ical.js';
import { expect, test } from 'vitest';
import {
  buildIcsCalendar,
  type IcsOptions,
  upcomingExportHint,
  upcomingIcsRows,
} from './ics-export';
import type { JobSchedule } from './round';
import { fakeDetail, fakeRound, october } from './testing/fake-round';

const NOW = october('20 12:00');

const WHOLE_DAY: Partial<JobSchedule> = {
  allDay: true,
  startDate: '2026-10-31',
  startAt: '2026-10-30T16:00:00.000Z',
  durationMin: 1440,
  timeZone: 'Asia/Tokyo',
  reminderOffsets: [30],
};

const OPTIONS: IcsOptions = {
  includeMeeting: false,
  includeAlarms: true,
  defaultOffsets: [15, 1440, 60],
  localTimeZone: 'Asia/Shanghai',
  nowMs: NOW,
};

/** The file of one round, and its event as a calendar reads it. */
function exported(differs: Partial<JobSchedule>, options: Partial<IcsOptions> = {}, url?: string) {
  const round = fakeRound('21 14:00', {
    id: 'r1',
    startAt: '2026-10-21T06:00:00.000Z',
    ...differs,
  });
  const file = buildIcsCalendar([{ round, detail: fakeDetail(round, url) }], {
    ...OPTIONS,
    ...options,
  });
  const event = ICAL.Component.fromString(file).getFirstSubcomponent('vevent');
  const read = event?.getAllProperties().map((one) => [one.name, String(one.getFirstValue())]);
  const alarms = event
    ?.getAllSubcomponents('valarm')
    .map((alarm) => String(alarm.getFirstPropertyValue('trigger')));
  return { file, event: { ...Object.fromEntries(read ?? []), alarms } };
}

test('a calendar reads a round, and finds nothing of its meeting unless that is wanted', () => {
  expect(exported({ durationMin: 90 }, {}, 'https://meeting.example/1').event).toEqual({
    uid: 'r1@quorvel.example',
    sequence: '0',
    dtstamp: new Date(NOW).toISOString().replace('.000', ''),
    dtstart: '2026-10-21T06:00:00Z',
    duration: 'PT1H30M',
    summary: '星河科技 · 后端开发工程师 · 第 2 轮',
    location: '腾讯会议',
    description: '方式：视频面试（腾讯会议）',
    status: 'CONFIRMED',
    alarms: ['-PT24H', '-PT1H', '-PT15M'],
  });
});

test.each<[string, Partial<JobSchedule>, Partial<IcsOptions>, object]>([
  [
    'a moved round is the same event, revised',
    { startAt: '2026-10-23T02:00:00.000Z', sequence: 3 },
    {},
    { uid: 'r1@quorvel.example', sequence: '3', dtstart: '2026-10-23T02:00:00Z' },
  ],
  [
    'a rescheduled one is withdrawn',
    { status: 'RESCHEDULED' },
    {},
    { status: 'CANCELLED', alarms: [] },
  ],
  ['its own reminders win', { reminderOffsets: [30] }, {}, { alarms: ['-PT30M'] }],
  ['alarms can be left out', { reminderOffsets: [30] }, { includeAlarms: false }, { alarms: [] }],
  [
    'a round without a time is a whole day, also where the clocks are others',
    WHOLE_DAY,
    {},
    {
      dtstart: '2026-10-31',
      dtend: '2026-11-01',
      description: '方式：视频面试（腾讯会议）',
      alarms: ['-PT4H'],
    },
  ],
  [
    'a whole day is announced at an hour of its own',
    {
      ...WHOLE_DAY,
      reminder: { mode: 'custom', items: [{ kind: 'at', day: 'same', time: '08:30' }] },
    },
    {},
    { alarms: ['PT8H30M'] },
  ],
  [
    'a whole day without a reminder stays silent',
    { ...WHOLE_DAY, reminder: { mode: 'off', items: [] } },
    {},
    { alarms: [] },
  ],
  [
    'the other side’s time is named',
    { timeZone: 'America/New_York' },
    {},
    { description: '方式：视频面试（腾讯会议）\n对方时间 2026-10-21 02:00 纽约' },
  ],
  [
    'a zone that is known by its distance alone is named as people write it',
    { timeZone: 'Etc/GMT-9' },
    {},
    { description: '方式：视频面试（腾讯会议）\n对方时间 2026-10-21 15:00 GMT+9' },
  ],
])('%s', (_, differs, options, event) => {
  expect(exported(differs, options).event).toMatchObject(event);
});

test('any name comes back as it was, from lines of at most 75 bytes', () => {
  const company = `A\\B, C; ${'星🌌'.repeat(30)}`;
  const { file, event } = exported({ job: { id: 'job', company, position: '后端' } });
  const longest = Math.max(...file.split('\r\n').map((line) => Buffer.byteLength(line)));
  expect(event.summary).toBe(`${company} · 后端 · 第 2 轮`);
  expect(file).toContain(String.raw`SUMMARY:A\\B\, C\; `);
  expect(longest).toBeLessThanOrEqual(75);
  expect(Buffer.from(file).toString()).toBe(file);
});

test.each([
  ['https://meeting.example/1?a=b,c', true],
  ['meeting.example/1', false],
  ['https://meeting.example/1\nATTENDEE:mailto:x@example.com', false],
])('the link %j stands in the description; in a line of its own: %s', (link, hasLine) => {
  const { event } = exported({}, { includeMeeting: true }, link);
  expect(event.description).toContain(`入会链接：${link}\n会议号：518306274\n会议密码：7482`);
  expect([event.url, event.attendee]).toEqual([hasLine ? link : undefined, undefined]);
});

test.each([
  [['21 14:00'], null],
  [['21 14:00', '22 10:00'], 'Quorvel 面试日程'],
])('the file of the rounds %j has the name %s', (starts, name) => {
  const items = starts.map((start) => {
    const round = fakeRound(start);
    return { round, detail: fakeDetail(round) };
  });
  const calendar = ICAL.Component.fromString(buildIcsCalendar(items, OPTIONS));
  expect(calendar.getFirstPropertyValue('x-wr-calname')).toBe(name);
  expect(calendar.getAllSubcomponents('vevent')).toHaveLength(starts.length);
});

test('what is ahead goes into the file, the cancelled rounds too', () => {
  const rows = upcomingIcsRows(
    [
      fakeRound('23 10:00'),
      fakeRound('22 10:00', { status: 'CANCELLED' }),
      fakeRound('21 10:00', { status: 'DONE' }),
      fakeRound('20 10:59'),
    ],
    NOW,
  );
  expect(rows.map(({ id }) => id)).toEqual(['22 10:00', '23 10:00']);
  expect(upcomingExportHint(rows)).toMatch(/^1 场 · 另有 1 场已取消/);
});
