import { expect, test } from 'vitest';
import {
  checkDraft,
  draftFromInvite,
  draftFromSchedule,
  emptyScheduleDraft,
  NEW_JOB_TARGET_ID as NEW,
  type ScheduleDraft,
  withRoundName,
} from './draft';
import type { InviteFields } from './invite/fields';
import { fakeDetail, fakeRound, october } from './testing/fake-round';

const DEFAULTS = [60, 15];
const JOBS = [
  { id: 'closed', company: '远山', position: '运营', status: 'CLOSED' },
  { id: 'first', company: '星河科技有限公司', position: '前端开发工程师', status: 'APPLIED' },
  { id: 'second', company: '星河', position: '数据分析师（杭州）', status: 'APPLIED' },
  { id: 'third', company: '星河', position: '高级数据分析师', status: 'APPLIED' },
  { id: 'fourth', company: '星河', position: '测试', status: 'APPLIED' },
  { id: 'fifth', company: '杭州星河网络', position: '产品经理', status: 'APPLIED' },
] as const;

test.each<[InviteFields, Partial<ScheduleDraft>]>([
  [{}, {}],
  [{ company: '星河科技' }, { jobTargetId: 'first', newCompany: '星河科技' }],
  [{ company: '远山' }, { jobTargetId: NEW, newCompany: '远山' }],
  [{ platform: 'ZOOM' }, { platform: 'ZOOM', mode: 'VIDEO' }],
  [{ roundLabel: '终面' }, { round: '终面', roundNo: 5 }],
  [{ roundLabel: '主管面' }, { round: '主管面', roundNo: 1 }],
  [{ roundNo: 7 }, { round: '七面', roundNo: 7 }],
  [
    { startAt: '2026-10-21T01:00:00.000Z', timeZone: 'Asia/Tokyo' },
    { start: '2026-10-21T10:00', timeZone: 'Asia/Tokyo' },
  ],
])('%j fills in %j', (found, fields) => {
  expect(draftFromInvite(found, JOBS, '')).toStrictEqual(fields);
});

test.each([
  ['您投递的「数据 分析师」岗位', 'second'],
  ['您应聘的高级数据分析师岗位', 'third'],
  ['面试官想和您聊聊高级数据分析师岗位', 'third'],
  ['您应聘的【测试】岗位', 'fourth'],
  ['您申请的测试一职', 'fourth'],
  ['您应聘的产品经理岗位', 'fifth'],
  ['您应聘的岗位已通过初筛，请提前测试设备', 'second'],
  ['前端岗位面试，面试官：高级数据分析师王芳', 'second'],
])('of the jobs at one company, "%s" means the %s', (letter, jobTargetId) => {
  expect(draftFromInvite({ company: '星河' }, JOBS, letter)).toMatchObject({ jobTargetId });
});

test.each<[Partial<ScheduleDraft>, object]>([
  [{ jobTargetId: null, start: '' }, { fault: 'schedule.form.jobRequired' }],
  [{ jobTargetId: NEW, newPosition: ' ' }, { fault: 'schedule.form.positionRequired' }],
  [{ jobTargetId: NEW, newPosition: '后端' }, { fault: 'schedule.form.companyRequired' }],
  [{ round: '' }, { fault: 'schedule.form.roundRequired' }],
  [{ start: '' }, { fault: 'schedule.form.timeRequired' }],
  [{ start: '2026-02-30 14:00' }, { fault: 'schedule.form.timeRequired' }],
  [{ mode: 'PHONE', meetingUrl: 'meeting.example' }, { fault: 'schedule.form.urlInvalid' }],
  [{ address: '大厦' }, { body: { meeting: null, address: null, reminderOffsets: [] } }],
  [{ offsetsTouched: true }, { body: { reminderOffsets: DEFAULTS } }],
  [
    { mode: 'ONSITE', platform: 'ZOOM', meetingCode: '1', address: ' 大厦 ' },
    { body: { platform: null, meeting: null, address: '大厦' } },
  ],
  [{}, { body: { startAt: fakeRound('21 14:00').startAt } }],
  [{ timeZone: 'America/New_York' }, { body: { startAt: '2026-10-21T18:00:00.000Z' } }],
])('a draft with %j', (differs, checked) => {
  const typed = { jobTargetId: 'job', round: '一面', start: '2026-10-21T14:00' };
  const draft = { ...emptyScheduleDraft(DEFAULTS), ...typed, ...differs };
  expect(checkDraft(draft, DEFAULTS)).toMatchObject(checked);
});

test('a letter’s round follows those that have begun, and one that is typed in all of its job', () => {
  const draft = { ...emptyScheduleDraft(DEFAULTS), jobTargetId: 'job' };
  const rounds = ['21 10:00', '28 10:00'].map((at, no) => fakeRound(at, { roundNo: no + 1 }));
  const named = (invitedMs?: number) => withRoundName(draft, undefined, rounds, invitedMs).round;
  const letters = [named(october('20 10:00')), named(october('21 10:40'))];
  expect([...letters, named()]).toEqual(['一面', '二面', '三面']);
});

test.each(['Asia/Tokyo', 'Europe/London'])(
  'a round in %s that is opened and saved stays what it was',
  (timeZone) => {
    const own = { timeZone, roundLabel: '二面 · 技术面', reminderOffsets: DEFAULTS };
    const round = fakeRound('21 14:00', own);
    const detail = fakeDetail(round, 'https://meeting.example/1');
    const checked = checkDraft(draftFromSchedule(detail, DEFAULTS), DEFAULTS);
    expect(detail).toMatchObject('body' in checked ? checked.body : checked);
  },
);
