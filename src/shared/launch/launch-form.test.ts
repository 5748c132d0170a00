import { describe, expect, test } from 'vitest';
import type { JobPrefill } from '#shared/jobs/prefill';
import type { Resume } from '#shared/resumes/resume';
import {
  answerProfileOf,
  applyJobPrefill,
  applyRecentConfig,
  applyResumeList,
  changeForm,
  createRequestOf,
  initialLaunchForm,
  type LaunchForm,
  matchingSuggestions,
} from './launch-form';

const DEFAULTS = { defaultAnswerDepth: 'senior', defaultAnswerTone: 'professional' };
const EMPTY = initialLaunchForm(null, DEFAULTS);
const resume = (id: string, more: Partial<Resume> = {}): Resume => ({
  id,
  fileName: id,
  parseStatus: 'COMPLETED',
  createdAt: '',
  ...more,
});
const PREFILL: JobPrefill = {
  jobTargetId: 'job',
  position: '前端工程师',
  company: '星河',
  jd: '',
  positionCategory: 'tech',
  resumeId: 'made for it',
  jobScheduleId: 'round',
  round: '二面',
};

test('a campus depth in the settings opens the form in campus mode, as if set by hand', () => {
  const form = initialLaunchForm(null, { ...DEFAULTS, defaultAnswerDepth: 'student-intern' });
  expect([form.modeOverride, form.answerDepth]).toEqual(['campus', 'student-intern']);
});

test.each<[string, Partial<LaunchForm>, Partial<LaunchForm>[], string]>([
  [
    'stays outside its list while that list stays',
    {},
    [{ position: '产品经理' }, { position: '销售' }],
    'senior',
  ],
  [
    'follows from tech to business',
    { position: '前端', answerDepth: 'architect' },
    [{ position: '销售' }],
    'biz-mid',
  ],
  ['and back', { answerDepth: 'biz-senior' }, [{ categoryOverride: 'tech' }], 'senior'],
  ['becomes a graduate', {}, [{ position: '2026届 前端' }], 'student-fresh'],
  [
    'stays a student in another trade',
    {},
    [{ modeOverride: 'campus' }, { position: '2026届 销售' }],
    'student-intern',
  ],
  [
    'grows up',
    { position: '销售实习', answerDepth: 'student-intern' },
    [{ modeOverride: 'experienced' }],
    'biz-mid',
  ],
])('the depth %s', (_how, start, changes, depth) => {
  expect(changes.reduce<LaunchForm>(changeForm, { ...EMPTY, ...start }).answerDepth).toBe(depth);
});

test('a recent configuration fills what it has, and leaves the rest', () => {
  const before = {
    ...EMPTY,
    resumeId: 'mine',
    company: '旧',
    jd: '面向应届生',
    answerTone: 'academic',
  };
  const recent = { position: '前端', round: '二面', resumeId: 'parsing', answerDepth: 'mid' };
  const form = applyRecentConfig(before, recent, [resume('parsing', { parseStatus: 'PARSING' })]);
  expect(form).toMatchObject({
    ...before,
    ...recent,
    resumeId: 'mine',
    company: '',
    modeOverride: 'experienced',
  });
  expect(answerProfileOf(form).category).toBe('tech');
});

describe('a picked job', () => {
  const picked = applyJobPrefill(EMPTY, PREFILL);
  const old = [resume('last')];

  test('waits for its résumé until the server has been asked, and then wins over the last one', () => {
    const early = applyResumeList(picked, { resumes: old, fresh: false }, 'last');
    const resumes = [...old, resume('made for it', { origin: 'TAILORED' })];
    const late = applyResumeList(early, { resumes, fresh: true }, 'last');
    expect([early.resumeId, late.resumeId]).toEqual(['last', 'made for it']);
    expect(late.job?.summary).toBe('已带入：岗位、公司、定制版简历；下面都可以再改');
  });

  test('does not change the résumé once it has been found missing', () => {
    const missed = applyResumeList(picked, { resumes: old, fresh: true }, 'last');
    const list = { resumes: [...old, resume('made for it')], fresh: true };
    expect(applyResumeList(missed, list, 'last')).toBe(missed);
  });

  test('is named to the server with its round, as far as the server offers those', () => {
    const links = (form: LaunchForm, jobsVisible: boolean, scheduleVisible: boolean) => {
      const request = createRequestOf(form, { jobsVisible, scheduleVisible });
      return [request.jobTargetId, request.jobScheduleId];
    };
    const { jobScheduleId: _, ...unscheduled } = PREFILL;
    const another = applyJobPrefill(picked, { ...unscheduled, jobTargetId: 'other' });
    expect(links(picked, true, false)).toEqual(['job', undefined]);
    expect(links(picked, false, true)).toEqual([undefined, 'round']);
    expect(links(another, true, true)).toEqual(['other', undefined]);
    expect(links(applyJobPrefill(another, unscheduled), true, true)).toEqual(['job', 'round']);
  });
});

test('suggestions hold what is typed, and never repeat it', () => {
  expect(matchingSuggestions(['Go 后端', 'go', '前端'], 'go')).toEqual(['Go 后端']);
  expect(matchingSuggestions([...'abcdefghij'], '')).toHaveLength(8);
});
