/*
 * Follows the set-up form from the stored configuration and a prefill, through résumés, knowledge
 * bases and jobs, to the request for a session. The form is kept in two layers, `brought` for what
 * was filled in and `hand` for what the user set, and many cases here turn on which layer a value
 * is in. `shown` merges them into the form as the user sees it, given the résumés at hand.
 */
import { expect, test } from 'vitest';
import { FakeStorage } from '#shared/base/testing/fake-storage';
import { fillFromJob, type Said, setByHand, shownForm } from '#shared/launch/job-form';
import type { Resume } from '#shared/resumes/resume';
import { readPracticePrefill } from './prefill';
import {
  initialSetupForm,
  type SetupForm,
  sessionRequestOf,
  setupBlockers,
  withBases,
  withOnlyResume,
} from './setup-form';
import { loadPracticeConfig, type PracticeConfig, savePracticeConfig } from './stored';

const shown = (said: Said<SetupForm>, resumes: Resume[] = []) => shownForm(said, { resumes });

/**
 * The spaces matter: the request trims the position, leaves out the blank company and sends the
 * description with its spaces as they are.
 */
const LAST: PracticeConfig = {
  resumeId: 'r2',
  position: ' 后端工程师',
  company: ' ',
  jd: ' 负责订单系统 ',
  practiceType: 'HR',
  interviewerStyle: 'PRESSURE',
  voice: true,
  speechRate: 1.1,
  useKnowledge: true,
};
/**
 * `caps` is undefined, as when the server hasn't said what it offers.
 */
const OFFER = { caps: undefined, jobsVisible: true, scheduleVisible: true, fromOnboarding: false };
const JOB = {
  jobTargetId: 'j',
  position: '后端',
  company: '',
  jd: '',
  positionCategory: 'product',
  resumeId: null,
  jobScheduleId: 's',
};

test.for([LAST, { ...LAST, knowledgeBaseIds: ['b1', 'b2'] }])(
  'the set-up comes back as it was stored, or not at all: %j',
  (last) => {
    const storage = new FakeStorage();
    // The form has more fields than the configuration, such as `job` and `chosenCount`, and they
    // must not be stored. In the first row its empty list of knowledge bases must not be stored
    // either.
    savePracticeConfig(storage, 'u', initialSetupForm(last, null).brought);
    const key = 'quorvel:last-practice-config:user:u';
    expect(JSON.parse(storage.getItem(key) ?? '')).toEqual(last);
    expect(loadPracticeConfig(storage, 'u')).toEqual(last);
    // One speech rate that isn't accepted makes the whole configuration unreadable, not just that
    // field.
    storage.setItem(key, JSON.stringify({ ...LAST, speechRate: 1.2 }));
    expect(loadPracticeConfig(storage, 'u')).toBeNull();
  },
);

test('knowledge bases that are gone drop out of what is remembered, and not of what is chosen now', () => {
  const form = initialSetupForm({ ...LAST, knowledgeBaseIds: ['gone', 'b'] }, null);
  const listed = [{ id: 'b' }, { id: 'new' }];
  const chosen = setByHand(form, { knowledgeBaseIds: ['gone'] });
  // An undefined list means that it isn't known yet, so nothing is dropped. In the last case
  // "gone" was chosen by hand, and `withBases` filters only what was brought.
  const lists = [withBases(form, undefined), withBases(form, listed), withBases(chosen, listed)];
  expect(lists.map((one) => shown(one).knowledgeBaseIds)).toEqual([['gone', 'b'], ['b'], ['gone']]);
});

// The old description stays only for the same position, compared after trimming, at what may be
// the same company: a cleared company passes, another name doesn't. In the last row the count 4
// and the unknown type are ignored, while the empty description replaces the old one.
test.for([
  [{ position: '后端工程师' }, { jd: LAST.jd }],
  [{ position: '产品经理' }, { jd: '' }],
  [{ position: '后端工程师', company: '青禾' }, { jd: '' }],
  [
    { company: '', voice: false },
    { jd: LAST.jd, company: '', voice: false },
  ],
  [
    { questionCount: 4, practiceType: 'NEW', jd: '' },
    { chosenCount: undefined, practiceType: 'HR', jd: '' },
  ],
] as const)('the prefill %j lies over the last set-up', ([prefill, expected]) => {
  expect(
    shown(initialSetupForm({ ...LAST, company: '远山' }, readPracticePrefill({ prefill }))),
  ).toMatchObject(expected);
});

// The remembered résumé is `r2`. In the second row it is still being parsed, so `r1`, the only one
// ready, takes its place. In the third it has failed and two others are ready, so the user has to
// pick.
test.for([
  [['COMPLETED', 'COMPLETED'], 'r2', []],
  [['COMPLETED', 'PARSING'], 'r1', []],
  [['COMPLETED', 'FAILED', 'COMPLETED', 'PARSING'], '', ['pickResume']],
  [['FAILED', 'PENDING'], '', ['resumeParsing']],
  [['FAILED'], '', ['noResume']],
] as const)('of the résumés %j, %j is chosen', ([statuses, resumeId, blockers]) => {
  const resumes = statuses.map(
    (parseStatus, at): Resume => ({ id: `r${at + 1}`, fileName: '', createdAt: '', parseStatus }),
  );
  const form = shown(
    withOnlyResume(initialSetupForm(LAST, null), { resumes, fresh: true }),
    resumes,
  );
  expect([form.resumeId, setupBlockers(form, resumes)]).toEqual([resumeId, blockers]);
});

test('the only résumé there is stays chosen when another one comes, even one for another company', () => {
  const resumes = ['r2', 'r3'].map(
    (id): Resume => ({ id, fileName: '', createdAt: '', parseStatus: 'COMPLETED' }),
  );
  const tailored = resumes.map((one) => ({ ...one, jobTargetId: 'job', baseResumeId: 'gone' }));
  const elsewhere = { ...LAST, company: '远山' };
  // The first run remembers nothing, so `r2` is new to the form. In the second `r2` is the
  // remembered one, but from a company other than the one now typed in.
  for (const [last, list] of [
    [null, resumes],
    [elsewhere, tailored],
  ] as const) {
    const blank = setByHand(initialSetupForm(last, null), { company: '青禾' });
    const said = withOnlyResume(blank, { resumes: list.slice(0, 1), fresh: true });
    expect(shown(withOnlyResume(said, { resumes: list, fresh: true }), list).resumeId).toBe('r2');
  }
});

test('no other résumé takes the place of the chosen one while that is being read again', () => {
  const resumes = ['r2', 'r3'].map(
    (id): Resume => ({ id, fileName: '', createdAt: '', parseStatus: 'COMPLETED' }),
  );
  const chosen = setByHand(initialSetupForm(LAST, null), { resumeId: 'r3' });
  const reading = resumes.map((one) =>
    one.id === 'r3' ? { ...one, parseStatus: 'PARSING' as const } : one,
  );
  const said = withOnlyResume(chosen, { resumes: reading, fresh: true });
  // While `r3` is being read, none is shown, although `r2` is ready and alone. Since the choice
  // itself was kept, `r3` is back once it is parsed.
  expect([reading, resumes].map((list) => shown(said, list).resumeId)).toEqual(['', 'r3']);
});

test('the request holds only what was said and what the server offers', () => {
  const form = initialSetupForm(LAST, { questionCount: 5 }).brought;
  // Five questions aren't on offer, so the request falls back to 3, and without speech on the
  // server `voice` is false although the form says true.
  const caps = { enabled: true, ttsEnabled: false, limits: { questionCounts: [3, 8] } };
  expect(sessionRequestOf(form, { ...OFFER, caps, fromOnboarding: true }, undefined)).toEqual({
    resumeId: 'r2',
    position: '后端工程师',
    jdContent: ' 负责订单系统 ',
    round: '模拟练习 · HR 面',
    positionCategory: 'tech',
    practiceType: 'HR',
    interviewerStyle: 'PRESSURE',
    questionCount: 3,
    voice: false,
    presenter: 'mascot',
    source: 'onboarding',
  });
});

test('a scheduled round counts only together with its own job', () => {
  const said = fillFromJob(initialSetupForm(null, null), JOB);
  const { jobScheduleId: _, ...unscheduled } = JOB;
  // Filling from a job without a schedule must clear the schedule of the job before.
  const another = fillFromJob(said, { ...unscheduled, jobTargetId: 'other' });
  const typed = { position: '销售', company: '青禾' };
  // Position and company are typed over the job, which then no longer applies: both ids go, and
  // the category is guessed from the new position.
  const elsewhere = setByHand(fillFromJob(said, { ...JOB, company: '星河' }), typed);
  const requests = [
    sessionRequestOf(shown(said), OFFER, undefined),
    sessionRequestOf(shown(said), { ...OFFER, jobsVisible: false }, undefined),
    sessionRequestOf(shown(another), OFFER, undefined),
    sessionRequestOf(shown(elsewhere), OFFER, undefined),
  ];
  // In the second request jobs are hidden, which takes away the job's id and its category but not
  // the schedule, which has a switch of its own.
  expect(requests.map((one) => [one.jobTargetId, one.jobScheduleId, one.positionCategory])).toEqual(
    [
      ['j', 's', 'product'],
      [undefined, 's', 'tech'],
      ['other', undefined, 'product'],
      [undefined, undefined, 'business'],
    ],
  );
});
