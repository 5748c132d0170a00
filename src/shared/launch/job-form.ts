import { isMissing } from '#shared/api/failure';
import type { PositionCategory } from '#shared/jobs/category';
import { prefillResume, prefillSummary } from '#shared/jobs/pick-job';
import type { JobPrefill } from '#shared/jobs/prefill';
import { anyResumeParsing, isTailoredResume, type Resume } from '#shared/resumes/resume';
import { isSameCompany } from '#shared/schedule/company-key';

/**
 * What the forms for an interview and for a practice have in common: the job that it is about, and
 * the résumé that answers for it.
 */
export interface JobForm {
  /** Empty for none. */
  readonly resumeId: string;
  /** The company that the résumé was last used for. */
  readonly resumeCompany: string;
  readonly position: string;
  readonly company: string;
  readonly jd: string;
  /** Only the form for an interview has it. */
  readonly categoryOverride?: PositionCategory | null;
  readonly job: PickedJob | null;
  /** The scheduled round that the page was opened for; it counts while its job is the picked one. */
  readonly schedule: { readonly id: string; readonly jobTargetId: string } | null;
}

/** A form, kept apart by who has said what. `shownForm` puts it together. */
export interface Said<Form extends JobForm = JobForm> {
  /** By the last start, a job or an earlier interview. */
  readonly brought: Form;
  /** By the user since then: it wins. */
  readonly hand: Partial<Form>;
}

export interface ResumeOffer {
  resumes: readonly Resume[];
  /** The server has failed to give any. */
  unread?: boolean;
}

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
  /** What of it was filled in. */
  readonly filled: Pick<JobPrefill, 'position' | 'company' | 'jd'>;
}

export function shownForm<Form extends JobForm>(said: Said<Form>, list: ResumeOffer): Form {
  const now = withoutOtherJob(said);
  const jd = now.hand.jd ?? broughtJd(now);
  return { ...now.brought, ...now.hand, jd, ...fittingResume(now, list) };
}

export function setByHand<Form extends JobForm>(
  said: Said<Form>,
  change: Partial<Form>,
): Said<Form> {
  const next = { ...said, hand: { ...said.hand, ...change } };
  // Who takes a change back has no text of their own.
  const isOwn = change.jd !== broughtJd(withoutOtherJob(next));
  return isOwn ? next : { ...next, hand: filtered(next.hand, (member) => member !== 'jd') };
}

/** Who lets go of a job keeps its fields, also under a company of their own. */
export function letGoOfJob<Form extends JobForm>(
  said: Said<Form>,
  resumes: readonly Resume[],
): Said<Form> {
  const { company } = { ...said.brought, ...said.hand };
  const brought = { ...said.brought, company, ...lastResume(said, resumes) };
  return { brought, hand: { ...said.hand, job: null } };
}

/**
 * Lays something else under the hand. Of the members that this replaces, the hand keeps those that
 * were set since it was as `asked`: all of them where nothing was.
 */
export function bring<Form extends JobForm>(
  said: Said<Form>,
  filling: Partial<Form>,
  resumes: readonly Resume[],
  asked: Partial<Form>,
): Said<Form> {
  const replaced = { ...lastResume(said, resumes), ...filling };
  const stays = (member: string) => !(member in replaced) || isSetSince(said, asked, member);
  return { brought: { ...said.brought, ...replaced }, hand: filtered(said.hand, stays) };
}

/**
 * Fills in a job, and `more` that comes with it. A description of the user's own stays if the job
 * has none.
 */
export function fillFromJob<Form extends JobForm>(
  said: Said<Form>,
  prefill: JobPrefill,
  resumes: readonly Resume[] = [],
  asked: Partial<Form> = {},
  more: Partial<Form> = {},
): Said<Form> {
  const { position, company, jd, jobTargetId, jobScheduleId } = prefill;
  const textOf = (member: 'position' | 'company' | 'jd') =>
    isSetSince(said, asked, member) ? '' : prefill[member];
  const filled = { position: textOf('position'), company: textOf('company'), jd: textOf('jd') };
  const schedule = jobScheduleId && { schedule: { id: jobScheduleId, jobTargetId } };
  const filling = { position, company, jd, job: { prefill, filled }, ...schedule, ...more };
  return bring(said, filling, resumes, jd ? asked : { ...asked, jd: '' });
}

/** Says what the picked job has filled in. */
export function jobSummary({ job, resumeId }: JobForm, resumes: readonly Resume[]): string | null {
  if (!job) return null;
  const ofJob = resumeId === job.prefill.resumeId && prefillResume(resumeId, resumes);
  const kind = ofJob && (isTailoredResume(ofJob) ? 'tailored' : 'plain');
  return prefillSummary({ ...job.filled, resume: kind || null });
}

/**
 * For somebody who comes back to a form by a button of its job, which may have changed meanwhile: the
 * job is to be filled in anew, under what was set by hand. Another round has a name of its own, and a
 * résumé that was chosen for the one before gives way to its. Gives nothing where the form is about
 * another job. A reminder is about its own round, so it gives up another company that was typed, too.
 */
export function goOnFor<Form extends JobForm>(
  { brought, hand }: Said<Form>,
  sent: JobPrefill,
  fromReminder = false,
): Said<Form> | undefined {
  const form = { ...brought, ...hand };
  const { job, schedule } = form;
  if ((job?.prefill ?? schedule)?.jobTargetId !== sent.jobTargetId) return undefined;
  if (fromReminder && !mayMean(hand.company ?? '', sent.company)) return undefined;
  const isAnother = sent.jobScheduleId && sent.jobScheduleId !== schedule?.id;
  const ofBefore = ['job', isAnother && 'round', isAnother && schedule && 'resumeId'];
  return {
    brought: { ...form, schedule: null },
    hand: filtered(hand, (member) => !ofBefore.includes(member)),
  };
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

/** The same for a company in small, large or full-width letters, and with any blanks. */
export function plainCompany(name: string): string {
  return name.normalize('NFKC').toLowerCase().replace(/\s/g, '');
}

/** Who names no company may mean any. */
export function mayBeSameCompany(one: string, other: string): boolean {
  return !one.trim() || !other.trim() || isSameCompany(one, other);
}

/** Who shortens a name, or is still typing it, means the same. */
function mayMean(typed: string, company: string): boolean {
  return plainCompany(company).includes(plainCompany(typed)) || mayBeSameCompany(typed, company);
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
    if (!isMissing(error) || !(jobScheduleId || jobTargetId)) throw error;
    const less = { ...rest, ...(jobScheduleId && jobTargetId && { jobTargetId }) };
    return createWithoutDeleted(less as Request, create);
  }
}

/**
 * What was typed over a picked job may be about an interview elsewhere, which isn't the job's round.
 * With another position it isn't for the job either: a company alone may be the job's own, put right.
 */
function withoutOtherJob<Form extends JobForm>(said: Said<Form>): Said<Form> {
  const { job, position, company } = { ...said.brought, ...said.hand };
  if (!job || mayMean(company, job.prefill.company)) return said;
  const hand = { ...said.hand, schedule: null };
  const isForJob = position.trim() === job.prefill.position.trim();
  return { ...said, hand: isForJob ? hand : { categoryOverride: null, ...hand, job: null } };
}

/** The description of one company's job says the wrong things to another. */
function broughtJd({ brought, hand }: Said): string {
  const { job, company } = { ...brought, ...hand };
  return job || mayMean(company, brought.company) ? brought.jd : '';
}

/** The résumé that is shown now, for a form that turns to something else. */
function lastResume(said: Said, resumes: readonly Resume[]) {
  const form = shownForm(said, { resumes });
  const { resumeId, resumeCompany } = form.resumeId ? form : { ...said.brought, ...said.hand };
  return { resumeId, resumeCompany };
}

/**
 * The first that can be used: the one chosen by hand, the job's, the last one. None steps in while the
 * one chosen by hand is being read.
 */
function fittingResume(
  { brought, hand }: Said,
  { resumes, unread }: ResumeOffer,
): Pick<JobForm, 'resumeId' | 'resumeCompany'> {
  const form = { ...brought, ...hand };
  if (isBeingRead(hand.resumeId, resumes)) return { resumeId: '', resumeCompany: '' };
  const ofJob = brought.job?.prefill;
  const offers = [
    { resumeId: hand.resumeId, resumeCompany: form.company },
    { resumeId: ofJob?.resumeId, resumeCompany: ofJob?.company ?? '' },
    brought,
  ];
  for (const { resumeId, resumeCompany } of offers) {
    const resume = prefillResume(resumeId, resumes);
    const givesWay = resumeId !== hand.resumeId && isMadeForAnother(resume, form, resumeCompany);
    const usable = givesWay ? prefillResume(resume?.baseResumeId, resumes) : resume;
    // A list that couldn't be read keeps nobody from starting: the server checks the résumé.
    const id = unread ? resumeId : usable?.id;
    if (id) return { resumeId: id, resumeCompany };
  }
  return { resumeId: '', resumeCompany: '' };
}

export function isBeingRead(resumeId: string | undefined, resumes: readonly Resume[]): boolean {
  return anyResumeParsing(resumes.filter(({ id }) => id === resumeId));
}

/** A version that was tailored for one job says the wrong things to another. */
function isMadeForAnother(resume: Resume | undefined, form: JobForm, usedFor: string): boolean {
  if (!resume?.jobTargetId) return false;
  if (!form.job) return !mayMean(form.company, usedFor);
  const { jobTargetId, resumeId } = form.job.prefill;
  return resume.jobTargetId !== jobTargetId && resume.id !== resumeId;
}

function isSetSince<Form extends JobForm>(
  { hand }: Said<Form>,
  asked: Partial<Form>,
  member: string,
): boolean {
  return member in hand && hand[member as keyof Form] !== asked[member as keyof Form];
}

function filtered<Form>(hand: Partial<Form>, stays: (member: string) => boolean): Partial<Form> {
  const entries = Object.entries(hand).filter(([member]) => stays(member));
  return Object.fromEntries(entries) as Partial<Form>;
}
