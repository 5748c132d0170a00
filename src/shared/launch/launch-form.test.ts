/*
 * Checks how a launch form is put together from what was brought to it (last start, settings,
 * picked job, earlier interview) and what was set by hand. Forms are built by chaining steps that
 * each return a new layered value, so the order of the calls is the order of events. The
 * assertions then read a result derived from it: the shown fields, the answer profile or the
 * request. Starting an interview is played by turning the shown form into the last config and
 * opening a new form from that, which empties the hand layer.
 */
import { describe, expect, test } from 'vitest';
import type { JobType } from '#shared/jobs/job-target';
import type { JobPrefill } from '#shared/jobs/prefill';
import type { Resume } from '#shared/resumes/resume';
import { goOnFor, letGoOfJob, type Said, setByHand, shownForm } from './job-form';
import type { LastInterviewConfig } from './last-config';
import {
  answerProfileOf,
  applyJobPrefill,
  applyRecentConfig,
  createRequestOf,
  followDefaults,
  initialLaunchForm,
  type LaunchForm,
  lastConfigOf,
  matchingSuggestions,
} from './launch-form';

const DEFAULTS = { defaultAnswerDepth: 'senior', defaultAnswerTone: 'professional' };
/**
 * Shared by many tests, which holds only as long as each step returns a new value instead of
 * changing this one.
 */
const EMPTY = initialLaunchForm(null);
/**
 * Usable unless a test says otherwise: only a differing `parseStatus` makes one that is still
 * being read.
 */
const resume = (id: string, more: Partial<Resume> = {}): Resume => ({
  id,
  fileName: id,
  parseStatus: 'COMPLETED',
  createdAt: '',
  ...more,
});
const shown = (said: Said<LaunchForm>, resumes: Resume[] = []) => shownForm(said, { resumes });
/**
 * Reads the derived depth, not `chosenDepth`: a chosen depth that the current list lacks is passed
 * over here, although the form still holds it.
 */
const depthOf = (said: Said<LaunchForm>) => answerProfileOf(shown(said)).answerDepth;
/**
 * Goes through a whole start: the shown fields become the last config, and the next form has them
 * as brought with nothing set by hand. The job and its round don't come along, as
 * `initialLaunchForm` sets both to null.
 */
const afterStart = (said: Said<LaunchForm>, resumes: Resume[] = []) =>
  initialLaunchForm(lastConfigOf(shown(said, resumes)));
const letGo = (said: Said<LaunchForm>) => letGoOfJob(said, []);
/**
 * `asked` is what was set by hand when the job was asked for. With the current hand as default
 * nothing counts as set since, so the job may replace typed fields. `applyJobPrefill` itself
 * defaults to an empty object instead.
 */
const pick = (said: Said<LaunchForm>, prefill: JobPrefill, asked = said.hand) =>
  applyJobPrefill(said, prefill, [], asked);
/**
 * The description is empty on purpose for the tests on typed ones; those that need a description
 * from the job spread their own over this.
 */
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

/**
 * A null category says that it was detected from the position, not chosen, so the next form
 * detects it anew.
 */
const LAST: LastInterviewConfig = {
  resumeId: 'for star',
  position: '前端',
  positionCategory: null,
  company: '星河',
  jd: '星河的描述',
  round: '一面',
};

test('a campus depth in the settings opens the form in campus mode, whatever it was for last', () => {
  const said = followDefaults(EMPTY, { ...DEFAULTS, defaultAnswerDepth: 'student-intern' });
  // The title alone would be read as an internship. The mode must still be stored as campus,
  // because `modeImpliedBy` drops a detected mode only when the settings don't ask for it;
  // otherwise the plain title that follows would lose it.
  const afterIntern = afterStart(setByHand(said, { position: '产品实习' }));
  const next = setByHand(afterIntern, { position: '前端' });
  // The mode has to hold in three places: fresh from the settings, under a picked job that names
  // no type, and in the form after a start.
  for (const one of [said, pick(said, PREFILL), next]) {
    expect([shown(one).modeOverride, depthOf(one)]).toEqual(['campus', 'student-intern']);
  }
  // Who has graduated since is no student in the next form.
  expect(depthOf(setByHand(followDefaults(afterIntern, DEFAULTS), { position: '前端' }))).toBe(
    'senior',
  );
});

// Each row gives the fields brought, the changes by hand in order, and the depth at the end. The
// search goes from the chosen depth to the default of the settings to the usual one. So
// `architect` under 销售 is in no business list, the default isn't either, and `biz-mid` is left. A
// choice that doesn't fit stays stored: `mid` survives 后 and counts again at 后端.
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
  // The start is laid into `brought`, as if from an earlier form, so that only the listed changes
  // count as set by hand.
  const said = { ...EMPTY, brought: { ...EMPTY.brought, ...start } };
  expect(depthOf(changes.reduce<Said<LaunchForm>>(setByHand, said))).toBe(depth);
});

describe('an earlier interview', () => {
  test('fills in what it has, and leaves the rest', () => {
    const before = setByHand(EMPTY, { resumeId: 'mine', company: '旧', answerTone: 'academic' });
    // It has neither company nor tone, and the two differ: a missing company empties the field,
    // since the old one would be wrong for this position, while a missing tone leaves `academic`.
    // The description speaks of graduates, yet the depth `mid` is for the experienced, so that
    // mode is set outright.
    const recent = {
      position: '前端',
      round: '二面',
      resumeId: 'parsing',
      jdContent: '面向应届生',
    };
    // The résumé of the earlier interview is still being parsed, so the one chosen by hand has to
    // remain.
    const resumes = [resume('parsing', { parseStatus: 'PARSING' }), resume('mine')];
    const form = shown(
      applyRecentConfig(before, { ...recent, answerDepth: 'mid' }, resumes),
      resumes,
    );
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

  // The middle column says whether the typed description stays. Position and company must both
  // agree, the company without regard to blanks inside it; a form that names neither contradicts
  // nothing.
  test.each([
    ['for the same job', true, { position: '前端', company: '青禾' }],
    ['for the same job, its company written wider', true, { position: '前端', company: '青　禾' }],
    ['at another company', false, { position: '前端', company: '远山' }],
    ['for another position there', false, { position: '后端', company: '青禾' }],
    ['before anything was named', true, { position: '', company: '' }],
  ])('without a description leaves one that was typed %s: %s', (_when, stays, job) => {
    const said = setByHand(EMPTY, { ...job, jd: '负责渲染引擎' });
    const recent = { position: '前端', company: '青禾', round: '二面' };
    const filled = applyRecentConfig(said, recent, []);
    // A picked job without a description drops one that was merely brought and keeps one that was
    // typed. Picking one here shows that the description left in place still counts as typed.
    const next = pick(setByHand(filled, { jd: shown(filled).jd }), PREFILL);
    expect([filled, next].map((one) => shown(one).jd)).toEqual(
      stays ? ['负责渲染引擎', '负责渲染引擎'] : ['', ''],
    );
  });

  test('says nothing of the category of the next position, unless its own was chosen by hand', () => {
    // For 前端 the category `tech` equals the guess, so it is stored as null and 产品经理 is guessed as
    // `product`. `business` differs from the guess, must have been chosen, and stays.
    const categories = (['tech', 'business'] as const).map((positionCategory) => {
      const recent = { position: '前端', round: '二面', positionCategory };
      const said = setByHand(applyRecentConfig(EMPTY, recent, []), { position: '产品经理' });
      return answerProfileOf(shown(said)).category;
    });
    expect(categories).toEqual(['product', 'business']);
  });

  test('brings its own résumé, also under a job that names another', () => {
    const resumes = [resume('made for it'), resume('then')];
    const recent = { position: '前端', company: '星河', round: '二面', resumeId: 'then' };
    // An empty list means that nobody knows yet which résumés exist, so the id is taken on trust.
    // It is also written into the job's prefill, or the job would bring its own résumé back.
    for (const known of [resumes, []]) {
      const said = applyRecentConfig(pick(EMPTY, PREFILL), recent, known);
      expect(shown(said, resumes)).toMatchObject({ resumeId: 'then', job: { prefill: {} } });
    }
  });
});

describe('a default of the settings', () => {
  const CHANGED = { defaultAnswerDepth: 'architect', defaultAnswerTone: 'academic' };
  const answers = (said: Said<LaunchForm>) => [depthOf(said), shown(said).answerTone];
  const started = setByHand(EMPTY, { position: '前端', chosenDepth: 'mid', answerTone: 'casual' });

  test('that was changed after the last start wins over what that one had', () => {
    // The last start stored `mid` and `casual` as brought values under the old defaults. Both
    // defaults differ now, and nothing is in the hand layer to hold them off.
    const next = followDefaults(afterStart(started), CHANGED);
    expect([afterStart(started), next].map(answers)).toEqual([
      ['mid', 'casual'],
      ['architect', 'academic'],
    ]);
    // This start records `architect` as the default it was made with. Following the same settings
    // again is then no change, so the `mid` chosen after them survives.
    const chosen = afterStart(setByHand(next, { chosenDepth: 'mid' }));
    expect(answers(followDefaults(chosen, CHANGED))).toEqual(['mid', 'academic']);
  });

  // The columns are the new default, the position, the depth of the last start and the expected
  // one. `biz-director` isn't in the list for 前端, so `senior` stays; for 销售经理 it is, and replaces
  // `biz-senior`.
  test.each([
    ['biz-director', '前端', 'senior', 'senior'],
    ['architect', '销售经理', 'biz-senior', 'biz-senior'],
    ['biz-director', '销售经理', 'biz-senior', 'biz-director'],
  ])(
    'of %s makes the form for a %s with %s one with %s',
    (now, position, chosenDepth, expected) => {
      const left = afterStart(setByHand(EMPTY, { position, chosenDepth }));
      expect(depthOf(followDefaults(left, { ...DEFAULTS, defaultAnswerDepth: now }))).toBe(
        expected,
      );
    },
  );

  test('that was changed while a form was left counts for what wasn’t set there', () => {
    const left = setByHand(EMPTY, { position: '前端', answerTone: 'casual' });
    expect(answers(followDefaults(left, CHANGED))).toEqual(['architect', 'casual']);
    const chosen = setByHand(left, { chosenDepth: 'mid' });
    // A student default also switches the mode to campus, but only while neither depth nor mode
    // was set by hand. With `mid` chosen, `followDefaults` returns before it touches the mode.
    const student = { ...CHANGED, defaultAnswerDepth: 'student-fresh' };
    expect([left, chosen].map((one) => depthOf(followDefaults(one, student)))).toEqual([
      'student-fresh',
      'mid',
    ]);
  });

  test('that was changed for another kind of job waits until one is named, also over a start', () => {
    const last = afterStart(setByHand(EMPTY, { position: '销售', chosenDepth: 'biz-senior' }));
    const first = followDefaults(last, CHANGED);
    // The waiting default must outlast a start. `architect` is kept in `defaults` while 销售 goes on
    // with `biz-senior`; once 前端 is named, `biz-senior` is missing from the list and the search
    // reaches `architect`.
    const second = followDefaults(afterStart(first), CHANGED);
    for (const said of [first, second]) {
      expect([said, setByHand(said, { position: '前端' })].map(depthOf)).toEqual([
        'biz-senior',
        'architect',
      ]);
    }
  });
});

describe('a picked job', () => {
  // Nothing here is set by hand, so the résumé `last` is only a brought one and gives way to the
  // job's.
  const picked = pick(initialLaunchForm({ ...LAST, resumeId: 'last' }), PREFILL);
  const old = [resume('last')];

  test('shows its résumé as soon as that can be used, unless another was chosen by hand', () => {
    const resumes = [...old, resume('made for it'), resume('mine')];
    const chosen = setByHand(picked, { resumeId: 'mine' });
    expect([shown(picked, old), shown(picked, resumes), shown(chosen, resumes)]).toMatchObject([
      { resumeId: 'last' },
      { resumeId: 'made for it' },
      { resumeId: 'mine' },
    ]);
    // While the list is unread, the id can't be checked and is shown as it is. With a list that
    // was read and lacks it, the earlier résumé shows instead.
    expect(shownForm(picked, { resumes: [], unread: true }).resumeId).toBe('made for it');
  });

  test('keeps the one that was chosen by hand while that is being read again', () => {
    const chosen = setByHand(picked, { resumeId: 'mine' });
    const reading = resume('mine', { parseStatus: 'PARSING' });
    const ids = [reading, resume('mine')].map((mine) => {
      const resumes = [...old, resume('made for it'), mine];
      return shown(chosen, resumes).resumeId;
    });
    // The field is empty for the time being rather than filled with `made for it`, which could be
    // used: a choice by hand is never swapped for another résumé, and shows again once it is
    // parsed.
    expect(ids).toEqual(['', 'mine']);
  });

  test('without a résumé leaves the one that was chosen, also when its next round is opened', () => {
    const plain = { ...PREFILL, resumeId: null };
    const next = { ...plain, jobScheduleId: 'next' };
    const chosen = setByHand(pick(EMPTY, plain), { resumeId: 'mine' });
    // Should `goOnFor` give nothing, `EMPTY` would show no résumé and the expectation below would
    // fail, so the fallback hides nothing.
    const reopened = applyJobPrefill(goOnFor(chosen, next) ?? EMPTY, next);
    for (const said of [pick(chosen, plain), reopened]) {
      expect(shown(said, [resume('mine')]).resumeId).toBe('mine');
    }
  });

  // Each row gives the job's description, whose one the form had, what must be shown, and the form
  // before. Only typed text outlives a job without a description. Text changed and then restored
  // to what was brought counts as brought again, so it goes too.
  test.each<[string, string, string, Said<LaunchForm>]>([
    ['', 'that was typed', '我贴的', setByHand(EMPTY, { jd: '我贴的' })],
    ['', 'from last time', '', initialLaunchForm(LAST)],
    [
      '',
      'from last time, changed and changed back',
      '',
      setByHand(setByHand(initialLaunchForm(LAST), { jd: '改' }), { jd: LAST.jd }),
    ],
    ['', 'of the job before', '', pick(EMPTY, { ...PREFILL, jd: '别的岗位' })],
    ['岗位自带', 'that was typed', '岗位自带', setByHand(EMPTY, { jd: '我贴的' })],
  ])('with the description "%s" makes one %s "%s"', (jd, _whose, then, said) => {
    expect(shown(pick(said, { ...PREFILL, jd })).jd).toBe(then);
  });

  test('that arrives late leaves alone what was set since it was asked for', () => {
    // The moment of the request: the company is already there and may be replaced by the job's.
    // Position, description and résumé are set after it and must stay.
    const asked = setByHand(EMPTY, { company: '写在前面' });
    const now = setByHand(asked, { position: '后端', jd: '刚贴的', resumeId: 'mine' });
    const said = pick(now, { ...PREFILL, jd: '岗位自带' }, asked.hand);
    const resumes = [resume('made for it'), resume('mine')];
    // `filled` records only what the job really put in, here the company; the two fields kept from
    // the user are blank in it.
    expect(shown(said, resumes)).toMatchObject({
      ...{ position: '后端', company: '星河', jd: '刚贴的', round: '二面', resumeId: 'mine' },
      job: { filled: { position: '', company: '星河', jd: '' } },
    });
  });

  test('keeps its fields when it is let go of, and only its company keeps its description', () => {
    // The company is changed before the job is let go of, so the description then belongs to 青禾
    // and vanishes under 远山.
    const said = letGo(setByHand(pick(EMPTY, { ...PREFILL, jd: '岗位自带' }), { company: '青禾' }));
    const elsewhere = setByHand(said, { company: '远山' });
    expect([said, elsewhere].map((one) => shown(one))).toMatchObject([
      { job: null, position: '前端工程师', company: '青禾', jd: '岗位自带' },
      { company: '远山', jd: '' },
    ]);
  });

  // In the order of the array built below: job, round, description, résumé, category. `with`
  // returns a copy, so the rows that lack the round don't change this one.
  const WHOLE: unknown[] = ['job', 'round', '岗位自带', 'made for it', 'tech'];

  // Another company alone costs the round; only together with another position does the rest go,
  // too. For a company name that shares just a part, 星河AI物流 still holds the whole 星河AI and keeps
  // the round, 星河物流 doesn't.
  test.each<[string, Partial<LaunchForm>, unknown[]]>([
    ['its company, written longer', { position: '产品经理', company: '星河AI科技' }, WHOLE],
    ['its company, written shorter', { position: '产品经理', company: '星河' }, WHOLE],
    ['its company, written wider', { position: '产品经理', company: '星河 ＡＩ' }, WHOLE],
    ['no company', { position: '产品经理', company: ' ' }, WHOLE],
    ['another company', { company: '青禾' }, WHOLE.with(1, undefined)],
    ['one of its group that has its name', { company: '星河AI物流' }, WHOLE],
    ['another of its group', { company: '星河物流' }, WHOLE.with(1, undefined)],
    [
      'another one, and another position',
      { position: '前端', company: '青禾' },
      [undefined, undefined, '', 'plain', null],
    ],
  ])(
    'under %s leaves only what still fits, and is whole again under its own',
    (_what, typed, left) => {
      // Its base `plain` is what the form falls back to once the tailored one no longer fits.
      const made = resume('made for it', { jobTargetId: 'job', baseResumeId: 'plain' });
      const job = { ...PREFILL, company: '星河AI', jd: '岗位自带' };
      const said = setByHand(pick(EMPTY, job), typed);
      // The second form types the job's own company again, in small letters. All has to return,
      // even where the position is still another, so what doesn't fit may be hidden but not
      // deleted.
      const held = [said, setByHand(said, { company: '星河ai' })].map((one) => {
        const form = shown(one, [made, resume('plain')]);
        // Both are offered, so an id missing from the request can only be missing because it
        // doesn't fit.
        const offer = { jobsVisible: true, scheduleVisible: true };
        const { jobTargetId, jobScheduleId } = createRequestOf(form, offer);
        return [jobTargetId, jobScheduleId, form.jd, form.resumeId, form.categoryOverride];
      });
      expect(held).toEqual([left, WHOLE]);
    },
  );

  test.each<[JobType, string, string]>([
    ['CAMPUS', '', 'student-fresh'],
    ['INTERN', '面向应届生', 'student-intern'],
    ['SOCIAL', '欢迎应届生', 'senior'],
  ])('of the type %s with "%s" asks for a %s, whoever somebody was last', (jobType, jd, depth) => {
    // Each type is tried after a start with each of the three. A student depth left from last time
    // is cleared by a job of a known type; without that, a former intern would stay one under
    // `CAMPUS`. The type also goes before the description: `SOCIAL` gives `senior` although
    // graduates are welcome.
    const depths = (['CAMPUS', 'INTERN', 'SOCIAL'] as const).map((last) => {
      const before = afterStart(pick(EMPTY, { ...PREFILL, jobType: last }));
      return depthOf(pick(before, { ...PREFILL, jobType, jd }));
    });
    expect(depths).toEqual([depth, depth, depth]);
  });

  test('has a type that gives way to an earlier interview and to the user, and counts nowhere else', () => {
    const campus = pick(EMPTY, { ...PREFILL, jobType: 'CAMPUS' });
    const recent = { position: '前端', company: '星河', round: '一面' };
    const chosen = setByHand(campus, { chosenDepth: 'student-intern' });
    // In turn: the depth of an earlier interview beats the type; it stays after the job is let go
    // of, as its mode was set outright; a depth chosen by hand survives reopening the job; and an
    // interview elsewhere removes the job, so its type no longer counts.
    const depths = [
      applyRecentConfig(campus, { ...recent, answerDepth: 'mid' }, []),
      letGo(applyRecentConfig(campus, { ...recent, answerDepth: 'student-intern' }, [])),
      applyJobPrefill(goOnFor(chosen, PREFILL) ?? EMPTY, { ...PREFILL, jobType: 'CAMPUS' }),
      applyRecentConfig(campus, { ...recent, company: '青禾' }, []),
    ].map(depthOf);
    expect(depths).toEqual(['mid', 'student-intern', 'student-intern', 'senior']);
  });

  test('hands its category on with its title, where that says something else', () => {
    const said = pick(EMPTY, { ...PREFILL, position: '数据分析', positionCategory: 'product' });
    expect(answerProfileOf(shown(afterStart(said))).category).toBe('product');
  });

  test('says nothing of the category of the next one', () => {
    const product = (said: Said<LaunchForm>) =>
      answerProfileOf(shown(setByHand(afterStart(said), { position: '产品经理' }))).category;
    // The job's `tech` is also what its title suggests, so a start stores it as null. `business`
    // was chosen against the title and is carried on.
    const chosen = setByHand(picked, { categoryOverride: 'business' });
    expect([picked, letGo(picked), chosen].map(product)).toEqual([
      'product',
      'product',
      'business',
    ]);
    // A null set by hand is a value of its own: it covers the job's `tech` and returns to
    // detection, which finds `business` for 销售.
    const restored = setByHand(pick(EMPTY, { ...PREFILL, position: '销售' }), {
      categoryOverride: null,
    });
    expect(answerProfileOf(shown(restored)).category).toBe('business');
  });

  const { jobScheduleId: _, round: __, ...unscheduled } = PREFILL;

  // The last column is the round shown after going on. One typed by hand stays only for the same
  // round, even if the job was let go of; a new round brings its own label, and for another job
  // there is no form to go back to.
  test.each<[string, Said<LaunchForm>, string | undefined]>([
    ['the same round', setByHand(picked, { round: '加面' }), '加面'],
    [
      'an earlier round',
      setByHand(pick(EMPTY, { ...PREFILL, jobScheduleId: 'first' }), { round: '加面' }),
      '二面',
    ],
    ['no round yet', setByHand(pick(EMPTY, unscheduled), { round: '加面' }), '二面'],
    ['its round without the job', letGo(setByHand(picked, { round: '加面' })), '加面'],
    ['another job', pick(picked, { ...PREFILL, jobTargetId: 'other' }), undefined],
  ])('that leads back to a form about %s', (_about, left, round) => {
    const begun = goOnFor(left, PREFILL);
    expect(begun && shown(applyJobPrefill(begun, PREFILL)).round).toBe(round);
  });

  // The last row has the company already changed by hand to 青禾. It matches the interview but not
  // the job's own 星河, and both are compared, so the job still goes.
  test.each([
    ['there', '星河科技', 'job', picked],
    ['elsewhere', '青禾', undefined, picked],
    ['elsewhere', '青禾', undefined, setByHand(picked, { company: '青禾' })],
  ])('is %s what an earlier interview at %s fills the form for', (_where, company, job, before) => {
    const said = applyRecentConfig(before, { position: '前端', company, round: '一面' }, []);
    const { job: itsJob, schedule } = shown(said);
    // Job, round and the way back must stand or fall together; a round left without its job would
    // still lead back here.
    expect([itsJob, schedule, goOnFor(said, PREFILL)].map(Boolean)).toEqual([!!job, !!job, !!job]);
  });

  test('is named to the server with its round, as far as the server offers those', () => {
    const links = (said: Said<LaunchForm>, jobsVisible = true, scheduleVisible = true) => {
      const request = createRequestOf(shown(said), { jobsVisible, scheduleVisible });
      return [request.jobTargetId, request.jobScheduleId];
    };
    const another = pick(picked, { ...unscheduled, jobTargetId: 'other' });
    const byItsButton = applyJobPrefill(goOnFor(picked, unscheduled) ?? EMPTY, unscheduled);
    expect(links(picked, true, false)).toEqual(['job', undefined]);
    expect(links(picked, false, true)).toEqual([undefined, 'round']);
    expect(links(another)).toEqual(['other', undefined]);
    // The round outlasts a detour over another job, which was itself sent without one. Reopening
    // the job through `goOnFor` with a prefill that has no round, as below, sends none.
    expect(links(pick(another, unscheduled))).toEqual(['job', 'round']);
    expect(links(byItsButton)).toEqual(['job', undefined]);
  });
});

test('a company is sent without the blanks around it, and nothing that is only blanks', () => {
  // The second text starts with a full-width blank, which `trim` removes as well. The description
  // is only tested for blanks and otherwise sent as typed, while the company is trimmed.
  const sent = [' 星河 AI ', '　 '].map((text) => {
    const form = shown(setByHand(EMPTY, { company: text, jd: text }));
    const { company, jdContent } = createRequestOf(form, {
      jobsVisible: true,
      scheduleVisible: true,
    });
    return [company, jdContent];
  });
  expect(sent).toEqual([
    ['星河 AI', ' 星河 AI '],
    [undefined, undefined],
  ]);
});

// The last description was for 星河. It stays under a longer name and under none, but a lone sign
// counts as another company.
test.each([
  ['星河科技', LAST.jd],
  ['', LAST.jd],
  ['-', ''],
  ['青禾', ''],
])(
  'under the company %s the last description is "%s", and one that was typed stays',
  (company, jd) => {
    const said = setByHand(initialLaunchForm(LAST), { company });
    // The same text set by hand is no longer tied to the last company, so it shows under each of
    // the four.
    expect([said, setByHand(said, { jd: LAST.jd })].map((one) => shown(one).jd)).toEqual([
      jd,
      LAST.jd,
    ]);
  },
);

describe('a résumé that was tailored for one job', () => {
  const tailored = { origin: 'TAILORED', baseResumeId: 'plain', jobTargetId: 'star' };
  const resumes = [resume('plain'), resume('for star', tailored)];
  const last = initialLaunchForm(LAST);
  // `PREFILL` has the same company as the last interview, so here only the job id decides whether
  // the tailored résumé fits.
  const jobOf = (jobTargetId: string, resumeId: string | null = null) =>
    applyJobPrefill(last, { ...PREFILL, jobTargetId, resumeId }, resumes);
  // Its résumé isn't in the list and changes nothing. The one from last time is then judged
  // against 青禾 and gives way to its base.
  const recent = { position: '前端', company: '青禾', round: '一面', resumeId: 'gone' };

  test.each<[string, string, Said<LaunchForm>]>([
    ['serves the same company again', 'for star', last],
    ['serves it under its full name', 'for star', setByHand(last, { company: '星河科技' })],
    ['gives way at another', 'plain', setByHand(last, { company: '青禾' })],
    ['gives way to another job', 'plain', jobOf('other')],
    [
      'gives way to an earlier interview elsewhere',
      'plain',
      applyRecentConfig(last, recent, resumes),
    ],
    ['serves its own job', 'for star', jobOf('star')],
    ['serves the round that it was chosen for', 'for star', jobOf('other', 'for star')],
    ['serves whoever chooses it', 'for star', setByHand(jobOf('other'), { resumeId: 'for star' })],
  ])('%s', (_how, expected, said) => {
    expect(shown(said, resumes).resumeId).toBe(expected);
  });

  test('leaves the choice to people when the one that it was made from is gone', () => {
    // Without `plain` the list still holds `for star`, but that was made for another job and isn't
    // put in its place.
    expect(shown(jobOf('other'), resumes.slice(1)).resumeId).toBe('');
  });
});

test('suggestions hold what is typed, and never repeat it', () => {
  // The case is ignored when looking for the typed text but not when leaving it out: `go` goes as
  // an exact repeat, `Go 后端` stays.
  expect(matchingSuggestions(['Go 后端', 'go', '前端'], 'go')).toEqual(['Go 后端']);
  // Nothing typed matches all ten letters, and the list is cut to eight.
  expect(matchingSuggestions([...'abcdefghij'], '')).toHaveLength(8);
});
