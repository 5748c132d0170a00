import type { InterviewCreateRequest, RecentInterviewConfig } from '#shared/api/interview';
import type { PositionCategory } from '#shared/jobs/category';
import { prefillResume, prefillSummary } from '#shared/jobs/pick-job';
import type { JobPrefill } from '#shared/jobs/prefill';
import type { InterviewPrefs } from '#shared/prefs/prefs';
import { isTailoredResume, type Resume } from '#shared/resumes/resume';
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
import type { LastInterviewConfig } from './last-config';

const MAX_SUGGESTIONS = 8;

/** What the user says about the interview to come. */
export interface LaunchForm extends JobChoice {
  readonly position: string;
  readonly company: string;
  readonly jd: string;
  /** A label, of a preset or of the user's own. */
  readonly round: string;
  /** These two are null as long as they are detected from position and description. */
  readonly categoryOverride: PositionCategory | null;
  readonly modeOverride: HiringMode | null;
  readonly answerDepth: string;
  readonly answerTone: string;
  readonly knowledgeBaseIds: readonly string[];
}

/** What a picked job decides, for an interview as for a practice. */
export interface JobChoice {
  /** Empty for none. */
  readonly resumeId: string;
  readonly job: PickedJob | null;
  /** The scheduled round that the page was opened for; it counts while its job is the picked one. */
  readonly schedule: { readonly id: string; readonly jobTargetId: string } | null;
}

export interface JobOffer {
  jobsVisible: boolean;
  scheduleVisible: boolean;
}

interface PickedJob {
  readonly prefill: JobPrefill;
  /** Says what the pick has filled in. */
  readonly summary: string;
  /** Its résumé is still to be looked for in the list. */
  readonly awaitsResume: boolean;
}

/** What follows from the form. */
interface AnswerProfile {
  category: PositionCategory;
  mode: HiringMode;
  depths: readonly AnswerDepthPreset[];
}

export function initialLaunchForm(
  last: LastInterviewConfig | null,
  defaults: Pick<InterviewPrefs, 'defaultAnswerDepth' | 'defaultAnswerTone'>,
): LaunchForm {
  const { position = '', company = '', jd = '', round = '' } = last ?? {};
  const depth = last?.answerDepth || defaults.defaultAnswerDepth || DEFAULT_ANSWER_PROFILE.depth;
  return {
    resumeId: '',
    position,
    company,
    jd,
    round,
    categoryOverride: parsePositionCategory(last?.positionCategory),
    modeOverride: modeImpliedBy(depth, position, jd),
    answerDepth: depth,
    answerTone: last?.answerTone || defaults.defaultAnswerTone || DEFAULT_ANSWER_PROFILE.tone,
    knowledgeBaseIds: [],
    job: null,
    schedule: null,
  };
}

export function answerProfileOf(form: LaunchForm): AnswerProfile {
  const category = form.categoryOverride ?? guessPositionCategory(form.position, form.jd);
  const mode = form.modeOverride ?? detectHiringMode(form.position, form.jd);
  return { category, mode, depths: depthPresets(mode, category === 'tech') };
}

/** Takes a change. A depth is only picked anew when its list has changed under it. */
export function changeForm(before: LaunchForm, change: Partial<LaunchForm>): LaunchForm {
  const form = { ...before, ...change };
  const { category, mode, depths } = answerProfileOf(form);
  const stays = depths === answerProfileOf(before).depths;
  if (stays || depths.some(({ key }) => key === form.answerDepth)) return form;
  const usual = category === 'tech' ? DEFAULT_ANSWER_PROFILE : DEFAULT_BUSINESS_PROFILE;
  const answerDepth = mode === 'campus' ? guessStudentDepth(form.position, form.jd) : usual.depth;
  return { ...form, answerDepth };
}

export function applyJobPrefill(form: LaunchForm, prefill: JobPrefill): LaunchForm {
  const { position, company, jd } = prefill;
  return changeForm(form, {
    position,
    company,
    jd,
    round: prefill.round || form.round,
    categoryOverride: parsePositionCategory(prefill.positionCategory),
    modeOverride: null,
    ...pickOf(prefill),
  });
}

export function pickOf(prefill: JobPrefill): Partial<JobChoice> {
  const { jobTargetId, jobScheduleId } = prefill;
  return {
    job: {
      prefill,
      summary: prefillSummary({ ...prefill, resume: null }),
      awaitsResume: Boolean(prefill.resumeId),
    },
    ...(jobScheduleId && { schedule: { id: jobScheduleId, jobTargetId } }),
  };
}

/**
 * Chooses the résumé of the picked job, else the one of last time. A list that isn't `fresh` is from
 * an earlier page: the job's résumé may have been tailored since, so it is still waited for.
 */
export function applyResumeList<Form extends JobChoice>(
  form: Form,
  list: { resumes: readonly Resume[]; fresh: boolean },
  lastResumeId: string | undefined,
): Form {
  const { job } = form;
  const ofJob = job?.awaitsResume && prefillResume(job.prefill.resumeId, list.resumes);
  if (job && ofJob) {
    const resume = isTailoredResume(ofJob) ? 'tailored' : 'plain';
    const summary = prefillSummary({ ...job.prefill, resume });
    return { ...form, resumeId: ofJob.id, job: { ...job, summary, awaitsResume: false } };
  }
  const givesUp = job?.awaitsResume && list.fresh && list.resumes.length > 0;
  const resumeId = form.resumeId || (prefillResume(lastResumeId, list.resumes)?.id ?? '');
  if (givesUp) return { ...form, resumeId, job: { ...job, awaitsResume: false } };
  return resumeId === form.resumeId ? form : { ...form, resumeId };
}

export function applyRecentConfig(
  form: LaunchForm,
  recent: RecentInterviewConfig,
  resumes: readonly Resume[],
): LaunchForm {
  const { position, round, answerDepth } = recent;
  const jd = recent.jdContent || form.jd;
  return changeForm(form, {
    position,
    company: recent.company ?? '',
    round,
    jd,
    resumeId: prefillResume(recent.resumeId, resumes)?.id ?? form.resumeId,
    categoryOverride: parsePositionCategory(recent.positionCategory),
    modeOverride: answerDepth ? modeImpliedBy(answerDepth, position, jd) : null,
    answerDepth: answerDepth || form.answerDepth,
    answerTone: recent.answerTone || form.answerTone,
  });
}

export function lastConfigOf(form: LaunchForm): LastInterviewConfig {
  const { resumeId, position, categoryOverride, company, jd, round, answerDepth, answerTone } =
    form;
  const positionCategory = categoryOverride;
  return { resumeId, position, positionCategory, company, jd, round, answerDepth, answerTone };
}

export function createRequestOf(
  form: LaunchForm,
  more: Pick<InterviewCreateRequest, 'knowledgeSelection' | 'takeover'> & JobOffer,
): InterviewCreateRequest {
  const { knowledgeSelection, takeover } = more;
  const { company, jd } = form;
  return {
    resumeId: form.resumeId,
    position: form.position,
    positionCategory: answerProfileOf(form).category,
    ...(company && { company }),
    ...(jd && { jdContent: jd }),
    round: form.round,
    answerDepth: form.answerDepth,
    answerTone: form.answerTone,
    ...(knowledgeSelection && { knowledgeSelection }),
    ...jobIdsOf(form, more),
    ...(takeover && { takeover }),
  };
}

/** What the server doesn't offer to this user isn't named to it. */
export function jobIdsOf({ job, schedule }: JobChoice, offer: JobOffer) {
  const jobTargetId = job?.prefill.jobTargetId;
  const isScheduled = schedule && offer.scheduleVisible && schedule.jobTargetId === jobTargetId;
  return {
    ...(offer.jobsVisible && jobTargetId && { jobTargetId }),
    ...(isScheduled && { jobScheduleId: schedule.id }),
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
