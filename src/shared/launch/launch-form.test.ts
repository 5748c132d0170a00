import { describe, expect, test } from 'vitest';
import type { JobPrefill } from '#shared/jobs/prefill';
import type { Resume } from '#shared/resumes/resume';
import { AT_OPENING, applyResumeList, goOnFor, setByHand } from './job-form';
import {
  answerProfileOf,
  applyJobPrefill,
  applyRecentConfig,
  createRequestOf,
  initialLaunchForm,
  type LaunchForm,
  lastConfigOf,
  matchingSuggestions,
  reopenLaunchForm,
} from './launch-form';

const DEFAULTS = { defaultAnswerDepth: 'senior', defaultAnswerTone: 'professional' };
const EMPTY = initialLaunchForm(null, DEFAULTS);
const depthOf = (form: LaunchForm) => answerProfileOf(form).answerDepth;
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
  expect([form.modeOverride, depthOf(form)]).toEqual(['campus', 'student-intern']);
});

test.each<[string, Partial<LaunchForm>, Partial<LaunchForm>[], string]>([
  ['is the usual one of the first job that is named', {}, [{ position: '产品经理' }], 'biz-mid'],
  [
    'is the user’s own default, however the position is typed',
    { defaults: { ...DEFAULTS, defaultAnswerDepth: 'architect' } },
    [{ position: '前' }, { position: '前端' }],
    'architect',
  ],
  ['leaves a list that lacks it', { chosenDepth: 'architect' }, [{ position: '销售' }], 'biz-mid'],
  [
    'is there again with its list',
    {},
    [{ position: '前端', chosenDepth: 'mid' }, { position: '后' }, { position: '后端' }],
    'mid',
  ],
  ['becomes a graduate', {}, [{ position: '2026届 前端' }], 'student-fresh'],
  [
    'stays a student in another trade',
    { chosenDepth: 'student-intern' },
    [{ modeOverride: 'campus' }, { position: '2026届 销售' }],
    'student-intern',
  ],
  [
    'grows up',
    { position: '销售实习', chosenDepth: 'student-intern' },
    [{ modeOverride: 'experienced' }],
    'biz-mid',
  ],
])('the depth %s', (_how, start, changes, depth) => {
  expect(depthOf(changes.reduce<LaunchForm>(setByHand, { ...EMPTY, ...start }))).toBe(depth);
});

test('a recent configuration fills what it has, and leaves the rest', () => {
  const before = { ...EMPTY, resumeId: 'mine', company: '旧', answerTone: 'academic' };
  const recent = { position: '前端', round: '二面', resumeId: 'parsing', jdContent: '面向应届生' };
  const parsing = [resume('parsing', { parseStatus: 'PARSING' })];
  const form = applyRecentConfig(before, { ...recent, answerDepth: 'mid' }, parsing);
  expect(form).toMatchObject({
    position: '前端',
    company: '',
    round: '二面',
    jd: '面向应届生',
    resumeId: 'mine',
    modeOverride: 'experienced',
    chosenDepth: 'mid',
    answerTone: 'academic',
  });
  expect(answerProfileOf(form).category).toBe('tech');
});

test.each([
  ['for the same job', true, { position: '前端', company: '青禾' }],
  ['at another company', false, { position: '前端', company: '远山' }],
  ['for another position there', false, { position: '后端', company: '青禾' }],
  ['before anything was named', true, { position: '', company: '' }],
])('a description %s stays under a recent configuration without one: %s', (_when, stays, job) => {
  const form = setByHand(EMPTY, { ...job, jd: '负责渲染引擎' });
  const recent = { position: '前端', company: '青禾', round: '二面' };
  expect(applyRecentConfig(form, recent, []).jd).toBe(stays ? '负责渲染引擎' : '');
});

describe('a default of the settings', () => {
  const CHANGED = { defaultAnswerDepth: 'architect', defaultAnswerTone: 'academic' };
  const answers = (form: LaunchForm) => [depthOf(form), form.answerTone];
  const started = setByHand(EMPTY, { position: '前端', chosenDepth: 'mid', answerTone: 'casual' });

  test('that was changed after the last start wins over what that one had', () => {
    const last = lastConfigOf(started);
    expect(answers(initialLaunchForm(last, DEFAULTS))).toEqual(['mid', 'casual']);
    const next = initialLaunchForm(last, CHANGED);
    expect(answers(next)).toEqual(['architect', 'academic']);

    const chosen = lastConfigOf(setByHand(next, { chosenDepth: 'mid' }));
    expect(answers(initialLaunchForm(chosen, CHANGED))).toEqual(['mid', 'academic']);
  });

  test.each([
    ['biz-director', '前端', 'senior', 'senior'],
    ['architect', '销售经理', 'biz-senior', 'biz-senior'],
    ['biz-director', '销售经理', 'biz-senior', 'biz-director'],
  ])(
    'of %s makes the form for a %s with %s one with %s',
    (now, position, chosenDepth, expected) => {
      const left = { ...setByHand(EMPTY, { position, chosenDepth }), setByHand: [] };
      const form = reopenLaunchForm(left, { ...DEFAULTS, defaultAnswerDepth: now });
      expect(depthOf(form)).toBe(expected);
    },
  );

  test('that was changed while a form was left counts for what wasn’t set there', () => {
    const left = setByHand(EMPTY, { position: '前端', answerTone: 'casual' });
    expect(answers(reopenLaunchForm(left, CHANGED))).toEqual(['architect', 'casual']);
    const student = reopenLaunchForm(EMPTY, { ...CHANGED, defaultAnswerDepth: 'student-fresh' });
    expect([depthOf(student), student.modeOverride]).toEqual(['student-fresh', 'campus']);
  });

  test('that was changed for another kind of job waits until one is named, also over a start', () => {
    const last = lastConfigOf(setByHand(EMPTY, { position: '销售', chosenDepth: 'biz-senior' }));
    const first = initialLaunchForm(last, CHANGED);
    const second = initialLaunchForm(lastConfigOf(first), CHANGED);
    for (const form of [first, second]) {
      expect([form, setByHand(form, { position: '前端' })].map(depthOf)).toEqual([
        'biz-senior',
        'architect',
      ]);
    }
  });
});

describe('a picked job', () => {
  const picked = applyJobPrefill({ ...EMPTY, wantedResumeId: 'last' }, PREFILL);
  const old = [resume('last')];

  test('waits for its résumé until the server has been asked, and then wins over the last one', () => {
    const early = applyResumeList(picked, { resumes: old, fresh: false });
    const resumes = [...old, resume('made for it', { origin: 'TAILORED' })];
    const late = applyResumeList(early, { resumes, fresh: true });
    expect([early.resumeId, late.resumeId]).toEqual(['last', 'made for it']);
    expect(late.job?.summary).toBe('已带入：岗位、公司、定制版简历；下面都可以再改');
  });

  test.each<[string, string, string, LaunchForm]>([
    ['', 'that was typed', '我贴的', setByHand(EMPTY, { jd: '我贴的' })],
    ['', 'from last time', '', { ...EMPTY, jd: '上次的', broughtJd: '上次的' }],
    ['', 'of the job before', '', applyJobPrefill(EMPTY, { ...PREFILL, jd: '别的岗位' })],
    ['岗位自带', 'that was typed', '岗位自带', setByHand(EMPTY, { jd: '我贴的' })],
  ])('with the description "%s" makes one %s "%s"', (jd, _whose, then, form) => {
    expect(applyJobPrefill(form, { ...PREFILL, jd }).jd).toBe(then);
  });

  test('that arrives late leaves alone what was set since it was asked for', () => {
    const asked = setByHand(EMPTY, { company: '写在前面' });
    const now = setByHand(asked, { position: '后端', jd: '刚贴的', resumeId: 'mine' });
    const form = applyJobPrefill(now, { ...PREFILL, jd: '岗位自带' }, asked);
    expect(form).toMatchObject({ position: '后端', company: '星河', jd: '刚贴的', round: '二面' });
    expect(form.job?.summary).toBe('已带入：公司；下面都可以再改');
    const list = { resumes: [resume('made for it'), resume('mine')], fresh: true };
    expect(applyResumeList(form, list).resumeId).toBe('mine');
  });

  test('does not replace a résumé that was chosen while the list was on its way', () => {
    const chosen = setByHand(picked, { resumeId: 'mine' });
    const list = { resumes: [resume('made for it'), resume('mine')], fresh: true };
    expect(applyResumeList(chosen, list).resumeId).toBe('mine');
  });

  test('does not change the résumé once it has been found missing', () => {
    const missed = applyResumeList(picked, { resumes: old, fresh: true });
    const list = { resumes: [...old, resume('made for it')], fresh: true };
    expect(applyResumeList(missed, list)).toBe(missed);
  });

  test.each<[string, LaunchForm, string | undefined]>([
    ['the same round', setByHand(picked, { round: '加面' }), '加面'],
    [
      'an earlier round',
      setByHand({ ...picked, schedule: { id: 'first', jobTargetId: 'job' } }, { round: '加面' }),
      '二面',
    ],
    ['its round without the job', setByHand(picked, { round: '加面', job: null }), '加面'],
    ['another job', applyJobPrefill(picked, { ...PREFILL, jobTargetId: 'other' }), undefined],
  ])('that leads back to a form about %s', (_about, left, round) => {
    const draft = goOnFor({ form: left, waitingPrefill: undefined }, PREFILL);
    expect(draft && applyJobPrefill(draft.form, PREFILL, AT_OPENING).round).toBe(round);
  });

  test.each([
    ['there', '星河科技', 'job'],
    ['elsewhere', '青禾', undefined],
  ])('is %s what an earlier interview at %s fills the form for', (_where, company, job) => {
    const recent = { position: '前端', company, round: '一面' };
    const form = applyRecentConfig(picked, recent, []);
    const draft = goOnFor({ form, waitingPrefill: undefined }, PREFILL);
    expect([form.job, form.schedule, draft].map(Boolean)).toEqual([!!job, !!job, !!job]);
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

describe('a résumé that was tailored for one job', () => {
  const tailored = { origin: 'TAILORED', baseResumeId: 'plain', jobTargetId: 'star' };
  const resumes = [resume('plain'), resume('for star', tailored)];
  const last = lastConfigOf({ ...EMPTY, resumeId: 'for star', position: '前端', company: '星河' });
  const form = initialLaunchForm(last, DEFAULTS);
  const jobOf = (jobTargetId: string, resumeId: string | null = null) =>
    applyJobPrefill(form, { ...PREFILL, jobTargetId, resumeId });

  test.each<[string, string, LaunchForm]>([
    ['serves the same company again', 'for star', form],
    ['serves it under its full name', 'for star', setByHand(form, { company: '星河科技' })],
    ['gives way at another', 'plain', setByHand(form, { company: '青禾' })],
    ['gives way to another job', 'plain', jobOf('other')],
    ['serves its own job', 'for star', jobOf('star')],
    ['serves the round that it was chosen for', 'for star', jobOf('other', 'for star')],
    ['serves whoever chooses it', 'for star', setByHand(jobOf('other'), { resumeId: 'for star' })],
  ])('%s', (_how, expected, now) => {
    const shown = applyResumeList(now, { resumes, fresh: true });
    expect(shown.resumeId).toBe(expected);
    expect(applyResumeList(shown, { resumes, fresh: true })).toBe(shown);
  });

  test('leaves the choice to people when the one that it was made from is gone', () => {
    const list = { resumes: resumes.slice(1), fresh: true };
    expect(applyResumeList(jobOf('other'), list).resumeId).toBe('');
  });
});

test('suggestions hold what is typed, and never repeat it', () => {
  expect(matchingSuggestions(['Go 后端', 'go', '前端'], 'go')).toEqual(['Go 后端']);
  expect(matchingSuggestions([...'abcdefghij'], '')).toHaveLength(8);
});
