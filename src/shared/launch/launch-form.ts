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
  fillFromJob,
  isSameCompany,
  type JobForm,
  type JobOffer,
  jobIdsOf,
  seekResumeAgain,
  setByHand,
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

export function initialLaunchForm(
  last: LastInterviewConfig | null,
  defaults: AnswerDefaults,
): LaunchForm {
  const { position = '', company = '', jd = '', round = '' } = last ?? {};
  const chosenDepth = last?.answerDepth ?? '';
  const form: LaunchForm = {
    resumeId: '',
    wantedResumeId: last?.resumeId ?? '',
    resumeCompany: company,
    position,
    company,
    jd,
    broughtJd: jd,
    round,
    categoryOverride: parsePositionCategory(last?.positionCategory),
    modeOverride: chosenDepth ? modeImpliedBy(chosenDepth, position, jd) : null,
    chosenDepth,
    answerTone: last?.answerTone || USUAL_DEFAULTS.defaultAnswerTone,
    knowledgeBaseIds: [],
    job: null,
    schedule: null,
    setByHand: [],
    defaults: {
      defaultAnswerDepth: last?.defaultAnswerDepth ?? USUAL_DEFAULTS.defaultAnswerDepth,
      defaultAnswerTone: last?.defaultAnswerTone ?? USUAL_DEFAULTS.defaultAnswerTone,
    },
  };
  return followDefaults(form, defaults);
}

/** For somebody who comes back to a form: settings and résumés may have changed meanwhile. */
export function reopenLaunchForm(left: LaunchForm, defaults: AnswerDefaults): LaunchForm {
  return followDefaults(seekResumeAgain(left), defaults);
}

/** What an interview that has started leaves for the next one. */
export function formAfterStart(form: LaunchForm): LaunchForm {
  const { resumeId, company, jd } = form;
  const about = { job: null, schedule: null, knowledgeBaseIds: [] };
  const brought = { wantedResumeId: resumeId, resumeCompany: company, broughtJd: jd };
  return { ...form, ...about, ...brought, setByHand: [] };
}

export function answerProfileOf(form: LaunchForm): AnswerProfile {
  const category = form.categoryOverride ?? guessPositionCategory(form.position, form.jd);
  const mode = form.modeOverride ?? detectHiringMode(form.position, form.jd);
  const depths = depthPresets(mode, category === 'tech');
  const wanted = [form.chosenDepth, form.defaults.defaultAnswerDepth];
  const { depth } = category === 'tech' ? DEFAULT_ANSWER_PROFILE : DEFAULT_BUSINESS_PROFILE;
  const usual = mode === 'campus' ? guessStudentDepth(form.position, form.jd) : depth;
  const answerDepth = wanted.find((one) => depths.some(({ key }) => key === one)) ?? usual;
  return { category, mode, depths, answerDepth };
}

export function applyJobPrefill(
  form: LaunchForm,
  prefill: JobPrefill,
  asked: Partial<LaunchForm> = form,
): LaunchForm {
  return fillFromJob(form, prefill, asked, {
    round: prefill.round || form.round,
    categoryOverride: parsePositionCategory(prefill.positionCategory),
    modeOverride: null,
  });
}

export function applyRecentConfig(
  form: LaunchForm,
  recent: RecentInterviewConfig,
  resumes: readonly Resume[],
): LaunchForm {
  const { position, round, resumeId, jdContent, answerDepth } = recent;
  const company = recent.company ?? '';
  const jd = jdContent || (isAboutAnotherJob(form, { position, company }) ? '' : form.jd);
  // An interview with another company has nothing to do with the picked job, or with its round.
  const isElsewhere = !isSameCompany(company, form.company);
  const before = {
    ...form,
    ...(isElsewhere && { job: null, schedule: null }),
    ...(resumeId && { wantedResumeId: resumeId, resumeCompany: company }),
    broughtJd: jdContent || form.broughtJd,
  };
  return setByHand(before, {
    position,
    company,
    round,
    jd,
    ...(resumeId && { resumeId: prefillResume(resumeId, resumes)?.id ?? form.resumeId }),
    categoryOverride: parsePositionCategory(recent.positionCategory),
    modeOverride: answerDepth ? modeImpliedBy(answerDepth, position, jd) : null,
    chosenDepth: answerDepth || form.chosenDepth,
    answerTone: recent.answerTone || form.answerTone,
  });
}

export function lastConfigOf(form: LaunchForm): LastInterviewConfig {
  const { resumeId, position, categoryOverride, company, jd, round, answerTone } = form;
  const positionCategory = categoryOverride;
  const { answerDepth } = answerProfileOf(form);
  const { defaultAnswerDepth, defaultAnswerTone } = form.defaults;
  return {
    ...{ resumeId, position, positionCategory, company, jd, round, answerDepth, answerTone },
    ...(defaultAnswerDepth !== USUAL_DEFAULTS.defaultAnswerDepth && { defaultAnswerDepth }),
    ...(defaultAnswerTone !== USUAL_DEFAULTS.defaultAnswerTone && { defaultAnswerTone }),
  };
}

export function createRequestOf(
  form: LaunchForm,
  more: Pick<InterviewCreateRequest, 'knowledgeSelection' | 'takeover'> & JobOffer,
): InterviewCreateRequest {
  const { knowledgeSelection, takeover } = more;
  const { company, jd } = form;
  const { category, answerDepth } = answerProfileOf(form);
  return {
    resumeId: form.resumeId,
    position: form.position,
    positionCategory: category,
    ...(company && { company }),
    ...(jd && { jdContent: jd }),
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

/** A depth of the other kind of hiring shows that the user had set that kind by hand. */
function modeImpliedBy(depth: string, position: string, jd: string): HiringMode | null {
  const mode = hiringModeOfDepth(depth);
  return mode === detectHiringMode(position, jd) ? null : mode;
}

/** A default that the settings have changed since wins over all but what was set by hand. */
function followDefaults(form: LaunchForm, defaults: AnswerDefaults): LaunchForm {
  const depth = defaults.defaultAnswerDepth || USUAL_DEFAULTS.defaultAnswerDepth;
  const tone = defaults.defaultAnswerTone || USUAL_DEFAULTS.defaultAnswerTone;
  const isSet = (member: keyof LaunchForm): boolean => form.setByHand.includes(member);
  const takesTone = tone !== form.defaults.defaultAnswerTone && !isSet('answerTone');
  const takesDepth =
    depth !== form.defaults.defaultAnswerDepth && !isSet('chosenDepth') && !isSet('modeOverride');
  const next = {
    ...form,
    defaults: { defaultAnswerDepth: depth, defaultAnswerTone: tone },
    ...(takesTone && { answerTone: tone }),
  };
  if (!takesDepth) return next;
  const { position, jd } = form;
  const free = { ...next, chosenDepth: '', modeOverride: modeImpliedBy(depth, position, jd) };
  // One for another kind of job leaves this one alone, and waits until a job of its kind is named.
  const isForOthers = (position || jd) && answerProfileOf(free).answerDepth !== depth;
  return isForOthers ? next : free;
}

/** A description that was there before anything was named may be about any job. */
function isAboutAnotherJob(form: JobName, next: JobName): boolean {
  const [position, company] = [form.position.trim(), form.company.trim()];
  if (!position && !company) return false;
  return position !== next.position.trim() || company !== next.company.trim();
}
