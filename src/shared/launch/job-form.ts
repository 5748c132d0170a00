import { failureStatus } from '#shared/api/failure-status';
import { prefillResume, prefillSummary } from '#shared/jobs/pick-job';
import type { JobPrefill } from '#shared/jobs/prefill';
import { isTailoredResume, type Resume } from '#shared/resumes/resume';

/**
 * What the forms for an interview and for a practice have in common: the job that it is about, and
 * what picking one fills in. Jobs and résumés come from the server, often after somebody has begun
 * to type. What they set by hand meanwhile is newer, and stays.
 */
export interface JobForm {
  /** Empty for none. */
  readonly resumeId: string;
  /** Chosen as soon as the list shows that it can be used; empty for none. */
  readonly wantedResumeId: string;
  /** The company that the wanted one was last used for. */
  readonly resumeCompany: string;
  readonly position: string;
  readonly company: string;
  readonly jd: string;
  /** The description as last time's form, a job or an earlier interview brought it. */
  readonly broughtJd: string;
  readonly job: PickedJob | null;
  /** The scheduled round that the page was opened for; it counts while its job is the picked one. */
  readonly schedule: { readonly id: string; readonly jobTargetId: string } | null;
  /** The members that somebody has set here since the page opened, or since the last start. */
  readonly setByHand: readonly string[];
}

/** A form that somebody has begun. */
export interface JobDraft<Form extends JobForm = JobForm> {
  readonly form: Form;
  /** The job that the page was opened for, until it is known that jobs are offered. */
  readonly waitingPrefill: JobPrefill | undefined;
}

export interface ResumeOffer {
  resumes: readonly Resume[];
  /** The server has given them since the page opened. */
  fresh: boolean;
  /** None could be read yet. */
  unread?: boolean;
}

/** For a job that the page was opened for: whatever was set by hand came after it. */
export const AT_OPENING = {};

export interface JobOffer {
  jobsVisible: boolean;
  scheduleVisible: boolean;
}

interface JobIds {
  jobTargetId?: string;
  jobScheduleId?: string;
}

interface PickedJob {
  readonly prefill: JobPrefill;
  /** What the pick has filled in, and the words that say so. */
  readonly filled: Pick<JobPrefill, 'position' | 'company' | 'jd'>;
  readonly summary: string;
  /** Its résumé is still to be looked for in the list. */
  readonly awaitsResume: boolean;
}

export function setByHand<Form extends JobForm>(before: Form, change: Partial<Form>): Form {
  const members = new Set([...before.setByHand, ...Object.keys(change)]);
  const form = { ...before, ...change, setByHand: [...members] };
  // Who chooses a résumé waits for no other.
  const settlesResume = change.resumeId !== undefined && form.job?.awaitsResume;
  return settlesResume ? { ...form, job: { ...form.job, awaitsResume: false } } : form;
}

/**
 * Fills in a job, and `more` that comes with it, as if it had been there when the form was still as
 * `asked`: what was set by hand since then stays. So does a description of the user's own if the job
 * has none.
 */
export function fillFromJob<Form extends JobForm>(
  form: Form,
  prefill: JobPrefill,
  asked: Partial<Form>,
  more: Partial<Form> = {},
): Form {
  const { position, company, jd, jobTargetId, jobScheduleId } = prefill;
  const ownJd = form.jd === form.broughtJd ? '' : form.jd;
  const filling = { position, company, jd: jd || ownJd, ...more };
  const since = setSince(asked, form, ['resumeId', ...Object.keys(filling)]);
  const textOf = (member: 'position' | 'company' | 'jd') =>
    member in since ? '' : prefill[member];
  const filled = { position: textOf('position'), company: textOf('company'), jd: textOf('jd') };
  const job = {
    prefill,
    filled,
    summary: prefillSummary({ ...filled, resume: null }),
    awaitsResume: Boolean(prefill.resumeId),
  };
  const schedule = jobScheduleId ? { id: jobScheduleId, jobTargetId } : form.schedule;
  const next = { ...seekResumeAgain(form), ...filling, broughtJd: jd, job, schedule };
  // What the job has replaced is nobody's choice any more.
  const stays = (member: string) => next[member as keyof Form] === form[member as keyof Form];
  return setByHand({ ...next, setByHand: form.setByHand.filter(stays) }, since);
}

/**
 * Chooses the résumé of the picked job, else the wanted one. A list that isn't `fresh` is from an
 * earlier page: the job's résumé may have been tailored since, so it is still waited for.
 */
export function applyResumeList<Form extends JobForm>(
  form: Form,
  list: ResumeOffer,
  whenNone = '',
): Form {
  const { job } = form;
  const ofJob = job?.awaitsResume && prefillResume(job.prefill.resumeId, list.resumes);
  if (job && ofJob) {
    const resume = isTailoredResume(ofJob) ? 'tailored' : 'plain';
    const summary = prefillSummary({ ...job.filled, resume });
    return {
      ...form,
      resumeId: ofJob.id,
      wantedResumeId: ofJob.id,
      resumeCompany: job.prefill.company,
      job: { ...job, summary, awaitsResume: false },
    };
  }
  const givesUp = job?.awaitsResume && list.fresh && list.resumes.length > 0;
  const resumeId = resumeFor(form, list) || whenNone;
  if (givesUp) return { ...form, resumeId, job: { ...job, awaitsResume: false } };
  return resumeId === form.resumeId ? form : { ...form, resumeId };
}

/** For somebody who comes back to a form: the résumé may have been deleted meanwhile. */
export function seekResumeAgain<Form extends JobForm>(form: Form): Form {
  return { ...form, resumeId: '', wantedResumeId: form.resumeId || form.wantedResumeId };
}

/**
 * For somebody who comes back to a form by a button of its job, which may have changed meanwhile: it
 * is filled in anew, around what was set by hand. Gives nothing where the form is about another job.
 */
export function goOnFor<Form extends JobForm>(
  { form, waitingPrefill }: JobDraft<Form>,
  sent: JobPrefill,
): JobDraft<Form> | undefined {
  const about = waitingPrefill ?? form.job?.prefill ?? form.schedule;
  if (about?.jobTargetId !== sent.jobTargetId) return undefined;
  const roundId = waitingPrefill?.jobScheduleId ?? form.schedule?.id;
  const isNextRound = roundId && sent.jobScheduleId && sent.jobScheduleId !== roundId;
  const ofRound = isNextRound ? ['round', 'resumeId'] : [];
  const setByHand = form.setByHand.filter((member) => !ofRound.includes(member));
  return { form: { ...form, setByHand }, waitingPrefill: sent };
}

/** What the server doesn't offer to this user isn't named to it. */
export function jobIdsOf({ job, schedule }: Pick<JobForm, 'job' | 'schedule'>, offer: JobOffer) {
  const jobTargetId = job?.prefill.jobTargetId;
  const isScheduled = schedule && offer.scheduleVisible && schedule.jobTargetId === jobTargetId;
  return {
    ...(offer.jobsVisible && jobTargetId && { jobTargetId }),
    ...(isScheduled && { jobScheduleId: schedule.id }),
  };
}

/** Empty for none. */
function resumeFor(form: JobForm, { resumes, fresh, unread }: ResumeOffer): string {
  const isListed = resumes.some(({ id }) => id === form.resumeId);
  const stays = isListed ? form.setByHand.includes('resumeId') : !fresh;
  if (form.resumeId && stays) return form.resumeId;
  // A list that couldn't be read keeps nobody from starting: the server checks the résumé.
  if (unread) return form.wantedResumeId;
  const wanted = [form.wantedResumeId, form.resumeId, form.job?.prefill.resumeId];
  const fitting = wanted.map((id) => {
    const resume = prefillResume(id, resumes);
    const isForThis = !resume || !isMadeForAnother(resume, form);
    return isForThis ? resume : prefillResume(resume.baseResumeId, resumes);
  });
  return fitting.find(Boolean)?.id ?? '';
}

/** A version that was tailored for one job says the wrong things to another. */
function isMadeForAnother(resume: Resume, form: JobForm): boolean {
  if (!resume.jobTargetId || form.setByHand.includes('resumeId')) return false;
  if (!form.job) return !isSameCompany(form.company, form.resumeCompany);
  const { jobTargetId, resumeId } = form.job.prefill;
  return resume.jobTargetId !== jobTargetId && resume.id !== resumeId;
}

/** Many a company is written shorter the one time, and longer the other. */
export function isSameCompany(one: string, other: string): boolean {
  const [a, b] = [one.trim(), other.trim()];
  return a.includes(b) || b.includes(a);
}

/**
 * Creates a session, which needs neither its job nor its round: one that has been deleted since it
 * was picked is left out.
 */
export async function createWithoutDeleted<Request extends JobIds, Created>(
  request: Request,
  create: (request: Request) => Promise<Created>,
): Promise<Created> {
  const { jobScheduleId, jobTargetId, ...rest } = request;
  try {
    return await create(request);
  } catch (error) {
    if (failureStatus(error) !== 404 || !(jobScheduleId || jobTargetId)) throw error;
    const less = { ...rest, ...(jobScheduleId && jobTargetId && { jobTargetId }) };
    return createWithoutDeleted(less as Request, create);
  }
}

/** Of these members, what somebody has set since the form was as `asked`. */
function setSince<Form extends JobForm>(
  asked: Partial<Form>,
  form: Form,
  members: string[],
): Partial<Form> {
  const changed = Object.entries(form).filter(
    ([member, value]) =>
      members.includes(member) &&
      form.setByHand.includes(member) &&
      value !== asked[member as keyof Form],
  );
  return Object.fromEntries(changed) as Partial<Form>;
}
