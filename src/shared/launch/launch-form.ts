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

/** What earlier forms were made with, unless they say otherwise. */
const USUAL_DEFAULTS: AnswerDefaults = {
  defaultAnswerDepth: DEFAULT_ANSWER_PROFILE.depth,
  defaultAnswerTone: DEFAULT_ANSWER_PROFILE.tone,
};

const FILLED_BY_JOB = [
  'resumeId',
  'position',
  'company',
  'jd',
  'round',
  'categoryOverride',
  'modeOverride',
] as const satisfies (keyof LaunchForm)[];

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
  /** Chosen as soon as the list shows that it can be used; empty for none. */
  readonly wantedResumeId: string;
  /** What somebody has set here by hand since the page opened, or since the last start. */
  readonly setByHand: readonly (keyof LaunchForm)[];
  /** The description as last time's form, a job or an earlier interview brought it. */
  readonly broughtJd: string;
  /** What the settings said as the form was made. */
  readonly defaults: AnswerDefaults;
}

type JobName = Pick<LaunchForm, 'position' | 'company'>;
type AnswerDefaults = Pick<InterviewPrefs, 'defaultAnswerDepth' | 'defaultAnswerTone'>;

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
  /** What the pick has filled in, and the words that say so. */
  readonly filled: Pick<JobPrefill, 'position' | 'company' | 'jd'>;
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
  defaults: AnswerDefaults,
): LaunchForm {
  const { position = '', company = '', jd = '', round = '' } = last ?? {};
  const depth = last?.answerDepth || USUAL_DEFAULTS.defaultAnswerDepth;
  const form: LaunchForm = {
    resumeId: '',
    wantedResumeId: last?.resumeId ?? '',
    position,
    company,
    jd,
    broughtJd: jd,
    round,
    categoryOverride: parsePositionCategory(last?.positionCategory),
    modeOverride: modeImpliedBy(depth, position, jd),
    answerDepth: depth,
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

export function seekResumeAgain<Form extends Pick<LaunchForm, 'resumeId' | 'wantedResumeId'>>(
  form: Form,
): Form {
  return { ...form, resumeId: '', wantedResumeId: form.resumeId || form.wantedResumeId };
}

/** What an interview that has started leaves for the next one. */
export function formAfterStart(form: LaunchForm): LaunchForm {
  const about = { job: null, schedule: null, knowledgeBaseIds: [] };
  return { ...form, ...about, broughtJd: form.jd, setByHand: [] };
}

export function answerProfileOf(form: LaunchForm): AnswerProfile {
  const category = form.categoryOverride ?? guessPositionCategory(form.position, form.jd);
  const mode = form.modeOverride ?? detectHiringMode(form.position, form.jd);
  return { category, mode, depths: depthPresets(mode, category === 'tech') };
}

/** Takes what somebody sets by hand. */
export function changeForm(before: LaunchForm, change: Partial<LaunchForm>): LaunchForm {
  const members = Object.keys(change) as (keyof LaunchForm)[];
  const setByHand = [...new Set([...before.setByHand, ...members])];
  const form = withFittingDepth(before, { ...before, ...change, setByHand });
  // Who chooses a résumé waits for no other.
  const settlesResume = change.resumeId !== undefined && form.job?.awaitsResume;
  return settlesResume ? { ...form, job: { ...form.job, awaitsResume: false } } : form;
}

/**
 * Fills in a job, as if it had been there when it was `asked` for: what was set by hand since then
 * stays. So does a description of the user's own, if the job has none.
 */
export function applyJobPrefill(
  form: LaunchForm,
  prefill: JobPrefill,
  asked: LaunchForm = form,
): LaunchForm {
  const { position, company, jd } = prefill;
  const ownJd = form.jd === form.broughtJd ? '' : form.jd;
  const since = setSince(asked, form);
  const filled = withFittingDepth(form, {
    ...form,
    position,
    company,
    jd: jd || ownJd,
    broughtJd: jd,
    round: prefill.round || form.round,
    categoryOverride: parsePositionCategory(prefill.positionCategory),
    modeOverride: null,
    ...pickOf(prefill, Object.keys(since)),
  });
  return changeForm(filled, since);
}

/** Without what is `kept` from being filled in, since somebody has set it already. */
export function pickOf(prefill: JobPrefill, kept: readonly string[] = []): Partial<JobChoice> {
  const { jobTargetId, jobScheduleId } = prefill;
  const textOf = (member: 'position' | 'company' | 'jd') =>
    kept.includes(member) ? '' : prefill[member];
  const filled = { position: textOf('position'), company: textOf('company'), jd: textOf('jd') };
  return {
    job: {
      prefill,
      filled,
      summary: prefillSummary({ ...filled, resume: null }),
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
    const summary = prefillSummary({ ...job.filled, resume });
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
  const { position, round, resumeId, jdContent, answerDepth } = recent;
  const company = recent.company ?? '';
  const jd = jdContent || (isAboutAnotherJob(form, { position, company }) ? '' : form.jd);
  const before = {
    ...form,
    wantedResumeId: resumeId ?? form.wantedResumeId,
    broughtJd: jdContent || form.broughtJd,
  };
  return changeForm(before, {
    position,
    company,
    round,
    jd,
    ...(resumeId && { resumeId: prefillResume(resumeId, resumes)?.id ?? form.resumeId }),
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

function withFittingDepth(before: LaunchForm, form: LaunchForm): LaunchForm {
  const { category, mode, depths } = answerProfileOf(form);
  const stays = depths === answerProfileOf(before).depths;
  if (stays || depths.some(({ key }) => key === form.answerDepth)) return form;
  const usual = category === 'tech' ? DEFAULT_ANSWER_PROFILE : DEFAULT_BUSINESS_PROFILE;
  const answerDepth = mode === 'campus' ? guessStudentDepth(form.position, form.jd) : usual.depth;
  return { ...form, answerDepth };
}

/** A default that the settings have changed since wins over all but what was set by hand. */
function followDefaults(form: LaunchForm, defaults: AnswerDefaults): LaunchForm {
  const depth = defaults.defaultAnswerDepth || USUAL_DEFAULTS.defaultAnswerDepth;
  const tone = defaults.defaultAnswerTone || USUAL_DEFAULTS.defaultAnswerTone;
  const isSet = (member: keyof LaunchForm): boolean => form.setByHand.includes(member);
  const takesTone = tone !== form.defaults.defaultAnswerTone && !isSet('answerTone');
  const takesDepth =
    depth !== form.defaults.defaultAnswerDepth && !isSet('answerDepth') && !isSet('modeOverride');
  return {
    ...form,
    defaults: { defaultAnswerDepth: depth, defaultAnswerTone: tone },
    ...(takesTone && { answerTone: tone }),
    ...(takesDepth && {
      answerDepth: depth,
      modeOverride: modeImpliedBy(depth, form.position, form.jd),
    }),
  };
}

/** Of what a job fills in, that which somebody has set since the form was as `asked`. */
function setSince(asked: LaunchForm, form: LaunchForm): Partial<LaunchForm> {
  const members = FILLED_BY_JOB.filter(
    (member) => form.setByHand.includes(member) && form[member] !== asked[member],
  );
  return Object.fromEntries(members.map((member) => [member, form[member]]));
}

/** A description that was there before anything was named may be about any job. */
function isAboutAnotherJob(form: JobName, next: JobName): boolean {
  const [position, company] = [form.position.trim(), form.company.trim()];
  if (!position && !company) return false;
  return position !== next.position.trim() || company !== next.company.trim();
}
