import type { InterviewCreateRequest, RecentInterviewConfig } from '#shared/api/interview';
import type { PositionCategory } from '#shared/jobs/category';
import { prefillResume } from '#shared/jobs/pick-job';
import type { JobPrefill } from '#shared/jobs/prefill';
import type { InterviewPrefs } from '#shared/prefs/prefs';
import type { Resume } from '#shared/resumes/resume';
import {
  type AnswerDepthPreset,
  DEFAULT_ANSWER_PROFILE,
  DEFAULT_BUSINESS_PROFILE,
} from './answer-presets';
import {
  depthPresets,
  detectHiringMode,
  guessPositionCategory,
  guessStudentDepth,
  type HiringMode,
  hiringModeOfDepth,
  parsePositionCategory,
} from './answer-profile';
import {
  bring,
  fillFromJob,
  type JobForm,
  type JobOffer,
  jobIdsOf,
  mayBeSameCompany,
  plainCompany,
  type Said,
  shownForm,
} from './job-form';
import type { LastInterviewConfig } from './last-config';

const MAX_SUGGESTIONS = 8;

/** What earlier forms were made with, unless they say otherwise. */
const USUAL_DEFAULTS: AnswerDefaults = {
  defaultAnswerDepth: DEFAULT_ANSWER_PROFILE.depth,
  defaultAnswerTone: DEFAULT_ANSWER_PROFILE.tone,
};

/** What the user says about the interview to come. */
export interface LaunchForm extends JobForm {
  /** A label, of a preset or of the user's own. */
  readonly round: string;
  /** These two are null as long as they are detected from position and description. */
  readonly categoryOverride: PositionCategory | null;
  readonly modeOverride: HiringMode | null;
  /** As it was last chosen; empty for never. It counts where the shown list has it. */
  readonly chosenDepth: string;
  readonly answerTone: string;
  readonly knowledgeBaseIds: readonly string[];
  /** What the settings said as the form was made. They count for what nobody has chosen. */
  readonly defaults: AnswerDefaults;
}

type JobName = Pick<LaunchForm, 'position' | 'company'>;
type AnswerDefaults = Pick<InterviewPrefs, 'defaultAnswerDepth' | 'defaultAnswerTone'>;

/** What follows from the form. */
interface AnswerProfile {
  category: PositionCategory;
  mode: HiringMode;
  depths: readonly AnswerDepthPreset[];
  /** The key of one of `depths`. */
  answerDepth: string;
}

/** As the last start leaves it: `followDefaults` brings what the settings have said since. */
export function initialLaunchForm(last: LastInterviewConfig | null): Said<LaunchForm> {
  const { resumeId = '', position = '', company = '', jd = '', round = '' } = last ?? {};
  const chosenDepth = last?.answerDepth ?? '';
  const defaults: AnswerDefaults = {
    defaultAnswerDepth: last?.defaultAnswerDepth ?? USUAL_DEFAULTS.defaultAnswerDepth,
    defaultAnswerTone: last?.defaultAnswerTone ?? USUAL_DEFAULTS.defaultAnswerTone,
  };
  const brought: LaunchForm = {
    ...{ resumeId, resumeCompany: company, position, company, jd, round, chosenDepth },
    categoryOverride: chosenCategory(last?.positionCategory, position, jd),
    modeOverride: chosenDepth
      ? modeImpliedBy(chosenDepth, detectHiringMode(position, jd), defaults)
      : null,
    answerTone: last?.answerTone || USUAL_DEFAULTS.defaultAnswerTone,
    knowledgeBaseIds: [],
    job: null,
    schedule: null,
    defaults,
  };
  return { brought, hand: {} };
}

/** A default that the settings have changed since wins over all but what was set by hand. */
export function followDefaults(
  { brought, hand }: Said<LaunchForm>,
  defaults: AnswerDefaults,
): Said<LaunchForm> {
  const defaultAnswerDepth = defaults.defaultAnswerDepth || USUAL_DEFAULTS.defaultAnswerDepth;
  const defaultAnswerTone = defaults.defaultAnswerTone || USUAL_DEFAULTS.defaultAnswerTone;
  const takesTone = defaultAnswerTone !== brought.defaults.defaultAnswerTone;
  const next = {
    ...brought,
    defaults: { defaultAnswerDepth, defaultAnswerTone },
    ...(takesTone && { answerTone: defaultAnswerTone }),
  };
  const isSame = defaultAnswerDepth === brought.defaults.defaultAnswerDepth;
  if (isSame || 'chosenDepth' in hand || 'modeOverride' in hand) return { brought: next, hand };
  const form = shownForm({ brought: next, hand }, { resumes: [] });
  const { position, jd } = form;
  const detected = detectHiringMode(position, jd, form.job?.prefill.jobType);
  const modeOverride = modeImpliedBy(defaultAnswerDepth, detected, next.defaults);
  const free = { chosenDepth: '', modeOverride };
  // One for another kind of job leaves this one alone, and waits until a job of its kind is named.
  const { answerDepth } = answerProfileOf({ ...form, ...free });
  const isForOthers = (position || jd) && answerDepth !== defaultAnswerDepth;
  if (!isForOthers) return { brought: { ...next, ...free }, hand };
  // Who was a student by the settings alone is none any more.
  const wasUsual = brought.modeOverride === usualMode(brought.defaults);
  return { brought: { ...next, ...(wasUsual && { modeOverride: null }) }, hand };
}

export function answerProfileOf(form: LaunchForm): AnswerProfile {
  const { position, jd } = form;
  const jobType = form.job?.prefill.jobType;
  const category = form.categoryOverride ?? guessPositionCategory(position, jd);
  const mode = form.modeOverride ?? detectHiringMode(position, jd, jobType);
  const depths = depthPresets(mode, category === 'tech');
  const wanted = [form.chosenDepth, form.defaults.defaultAnswerDepth];
  const { depth } = category === 'tech' ? DEFAULT_ANSWER_PROFILE : DEFAULT_BUSINESS_PROFILE;
  const usual = mode === 'campus' ? guessStudentDepth(position, jd, jobType) : depth;
  const answerDepth = wanted.find((one) => depths.some(({ key }) => key === one)) ?? usual;
  return { category, mode, depths, answerDepth };
}

export function applyJobPrefill(
  said: Said<LaunchForm>,
  prefill: JobPrefill,
  resumes: readonly Resume[] = [],
  asked: Partial<LaunchForm> = {},
): Said<LaunchForm> {
  const { jobType = 'UNKNOWN' } = prefill;
  // Who was an intern in the last interview may be a graduate in the next, and the other way round.
  const wasStudent = hiringModeOfDepth(said.brought.chosenDepth) === 'campus';
  const followsType = wasStudent && jobType !== 'UNKNOWN';
  const brought = followsType ? { ...said.brought, chosenDepth: '' } : said.brought;
  return fillFromJob({ ...said, brought }, prefill, resumes, asked, {
    ...(prefill.round && { round: prefill.round }),
    categoryOverride: parsePositionCategory(prefill.positionCategory),
    modeOverride: usualMode(said.brought.defaults),
  });
}

export function applyRecentConfig(
  said: Said<LaunchForm>,
  recent: RecentInterviewConfig,
  resumes: readonly Resume[],
): Said<LaunchForm> {
  const form = shownForm(said, { resumes });
  const { position, round, jdContent, answerDepth, answerTone } = recent;
  const company = recent.company ?? '';
  const leavesJd = !jdContent && !isAboutAnotherJob(form, { position, company });
  const jd = jdContent || (leavesJd ? form.jd : '');
  // One that has been deleted changes nothing. Before there is a list, nobody knows.
  const isThere = resumes.length === 0 || prefillResume(recent.resumeId, resumes);
  const resume = isThere && recent.resumeId ? { resumeId: recent.resumeId } : undefined;
  // An interview with another company has nothing to do with the picked job, or with its round.
  const companies = [form.company, form.job?.prefill.company ?? ''];
  const isElsewhere = companies.some((known) => !mayBeSameCompany(company, known));
  // The depth that it was answered with goes before the type of the picked job.
  const untyped = answerDepth && ({ jobType: 'UNKNOWN' } as const);
  const job = form.job && { ...form.job, prefill: { ...form.job.prefill, ...resume, ...untyped } };
  const filling = {
    ...{ position, company, round },
    jd: leavesJd && 'jd' in said.hand ? '' : jd,
    ...(isElsewhere ? { job: null, schedule: null } : { job }),
    ...(resume && { ...resume, resumeCompany: company }),
    categoryOverride: chosenCategory(recent.positionCategory, position, jd),
    modeOverride: answerDepth
      ? modeImpliedBy(answerDepth, detectHiringMode(position, jd), form.defaults)
      : usualMode(form.defaults),
    ...(answerDepth && { chosenDepth: answerDepth }),
    ...(answerTone && { answerTone }),
  };
  const left = { ...(leavesJd && { jd: '' }), ...(!resume && { resumeId: '' }) };
  return bring(said, filling, resumes, { ...said.hand, ...left });
}

export function lastConfigOf(form: LaunchForm): LastInterviewConfig {
  const { resumeId, position, categoryOverride, company, jd, round, answerTone } = form;
  const { answerDepth } = answerProfileOf(form);
  const { defaultAnswerDepth, defaultAnswerTone } = form.defaults;
  return {
    ...{ resumeId, position, company, jd, round, answerDepth, answerTone },
    positionCategory: categoryOverride,
    ...(defaultAnswerDepth !== USUAL_DEFAULTS.defaultAnswerDepth && { defaultAnswerDepth }),
    ...(defaultAnswerTone !== USUAL_DEFAULTS.defaultAnswerTone && { defaultAnswerTone }),
  };
}

export function createRequestOf(
  form: LaunchForm,
  more: Pick<InterviewCreateRequest, 'knowledgeSelection' | 'takeover'> & JobOffer,
): InterviewCreateRequest {
  const { knowledgeSelection, takeover } = more;
  const { jd } = form;
  const company = form.company.trim();
  const { category, answerDepth } = answerProfileOf(form);
  return {
    resumeId: form.resumeId,
    position: form.position,
    positionCategory: category,
    ...(company && { company }),
    ...(jd.trim() && { jdContent: jd }),
    round: form.round,
    answerDepth,
    answerTone: form.answerTone,
    ...(knowledgeSelection && { knowledgeSelection }),
    ...jobIdsOf(form, more),
    ...(takeover && { takeover }),
  };
}

/** What is offered under a field that holds `typed`. */
export function matchingSuggestions(all: readonly string[], typed: string): string[] {
  return [...new Set(all)]
    .filter((one) => one !== typed && one.toLowerCase().includes(typed.toLowerCase()))
    .slice(0, MAX_SUGGESTIONS);
}

/** Only another category than the detected one was chosen by somebody. */
function chosenCategory(stored: unknown, position: string, jd: string): PositionCategory | null {
  const category = parsePositionCategory(stored);
  return category === guessPositionCategory(position, jd) ? null : category;
}

/**
 * A depth of the other kind of hiring shows that the user had set that kind by hand. What the settings
 * speak of holds for the next job, too, whatever this one is called.
 */
function modeImpliedBy(
  depth: string,
  detected: HiringMode,
  defaults: AnswerDefaults,
): HiringMode | null {
  const mode = hiringModeOfDepth(depth);
  const isDetected = mode === detected && mode !== usualMode(defaults);
  return isDetected ? null : mode;
}

/** Where the settings speak of a student, each job is one for students. */
function usualMode({ defaultAnswerDepth }: AnswerDefaults): HiringMode | null {
  return hiringModeOfDepth(defaultAnswerDepth) === 'campus' ? 'campus' : null;
}

/** A description that was there before anything was named may be about any job. */
function isAboutAnotherJob(form: JobName, next: JobName): boolean {
  const [position, company] = [form.position.trim(), plainCompany(form.company)];
  if (!position && !company) return false;
  return position !== next.position.trim() || company !== plainCompany(next.company);
}
