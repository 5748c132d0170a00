import type { PracticeCapabilities } from '#shared/api/capabilities';
import type { KnowledgeSelection } from '#shared/api/interview';
import { guessPositionCategory, parsePositionCategory } from '#shared/launch/answer-profile';
import {
  isBeingRead,
  type JobForm,
  type JobOffer,
  jobIdsOf,
  mayBeSameCompany,
  type ResumeOffer,
  type Said,
  setByHand,
  shownForm,
} from '#shared/launch/job-form';
import { anyResumeParsing, isParsedResume, type Resume } from '#shared/resumes/resume';
import {
  allowedQuestionCounts,
  defaultQuestionCount,
  type PracticeStartBlocker,
  practiceRoundLabel,
  practiceStartBlockers,
} from './config';
import type { PracticePrefill } from './prefill';
import type { PracticeSessionRequest } from './records';
import type { PracticeConfig } from './stored';

/** What the user says about the practice to come. */
export interface SetupForm extends Readonly<PracticeConfig>, JobForm {
  readonly knowledgeBaseIds: readonly string[];
  /** It counts only if the server allows it. */
  readonly chosenCount: number | undefined;
}

/** All that goes into the request besides the form. */
export interface SetupOffer extends JobOffer {
  caps: PracticeCapabilities | undefined;
  fromOnboarding: boolean;
}

const USUAL: PracticeConfig = {
  resumeId: '',
  position: '',
  company: '',
  jd: '',
  practiceType: 'COMPREHENSIVE',
  interviewerStyle: 'BUSINESS_LEAD',
  voice: true,
  speechRate: 1,
  useKnowledge: false,
};

export function initialSetupForm(
  lastConfig: PracticeConfig | null,
  sent: PracticePrefill | null,
): Said<SetupForm> {
  const [last, prefill] = [lastConfig ?? USUAL, sent ?? {}];
  const position = prefill.position ?? last.position;
  const company = prefill.company ?? last.company;
  // Last time's description is about last time's position, at that company.
  const isSameJob =
    position.trim() === last.position.trim() && mayBeSameCompany(company, last.company);
  const brought: SetupForm = {
    ...last,
    resumeId: prefill.resumeId ?? last.resumeId,
    resumeCompany: prefill.resumeId ? company : last.company,
    position,
    company,
    jd: prefill.jd ?? (isSameJob ? last.jd : ''),
    practiceType: prefill.practiceType ?? last.practiceType,
    interviewerStyle: prefill.interviewerStyle ?? last.interviewerStyle,
    voice: prefill.voice ?? last.voice,
    knowledgeBaseIds: last.knowledgeBaseIds ?? [],
    chosenCount: prefill.questionCount,
    job: null,
    schedule: null,
  };
  return { brought, hand: {} };
}

/** Takes the only résumé there is, which then stays when another one comes. Gives `said` for no change. */
export function withOnlyResume(
  said: Said<SetupForm>,
  list: ResumeOffer & { fresh: boolean },
): Said<SetupForm> {
  const [only, another] = list.resumes.filter(isParsedResume);
  const isChosen = shownForm(said, list).resumeId || isBeingRead(said.hand.resumeId, list.resumes);
  if (!list.fresh || !only || another || isChosen) return said;
  // One that would give way to another has none to give way to.
  if (only.id === said.brought.resumeId) return setByHand(said, { resumeId: only.id });
  return { ...said, brought: { ...said.brought, resumeId: only.id, resumeCompany: '' } };
}

/** Drops what has been deleted since the last practice. Gives `said` for no change. */
export function withBases(
  said: Said<SetupForm>,
  listed: readonly { id: string }[] | undefined,
): Said<SetupForm> {
  const isListed = (id: string): boolean => listed?.some((base) => base.id === id) ?? true;
  const knowledgeBaseIds = said.brought.knowledgeBaseIds.filter(isListed);
  if (knowledgeBaseIds.length === said.brought.knowledgeBaseIds.length) return said;
  return { ...said, brought: { ...said.brought, knowledgeBaseIds } };
}

/** A server that couldn't say takes nothing away from people: a question that isn't read is shown. */
export function mayReadAloud(caps: PracticeCapabilities | undefined): boolean {
  return caps?.ttsEnabled !== false;
}

export function setupBlockers(form: SetupForm, resumes: readonly Resume[]): PracticeStartBlocker[] {
  return practiceStartBlockers({
    ...form,
    completedResumeCount: resumes.filter(isParsedResume).length,
    parsingResumeCount: resumes.filter((resume) => anyResumeParsing([resume])).length,
  });
}

export function questionCountOf(
  { chosenCount }: SetupForm,
  caps: PracticeCapabilities | undefined,
) {
  const allowed = allowedQuestionCounts(caps).find((count) => count === chosenCount);
  return allowed ?? defaultQuestionCount(caps);
}

export function sessionRequestOf(
  form: SetupForm,
  offer: SetupOffer,
  knowledgeSelection: KnowledgeSelection | undefined,
): Omit<PracticeSessionRequest, 'requestKey'> {
  const { resumeId, position, jd, practiceType, interviewerStyle } = form;
  const company = form.company.trim();
  const ofJob = offer.jobsVisible
    ? parsePositionCategory(form.job?.prefill.positionCategory)
    : null;
  return {
    resumeId,
    position: position.trim(),
    ...(company && { company }),
    ...(jd.trim() && { jdContent: jd }),
    round: practiceRoundLabel(practiceType),
    positionCategory: ofJob ?? guessPositionCategory(position, jd),
    practiceType,
    interviewerStyle,
    questionCount: questionCountOf(form, offer.caps),
    voice: mayReadAloud(offer.caps) && form.voice,
    presenter: 'mascot',
    ...(knowledgeSelection && { knowledgeSelection }),
    ...jobIdsOf(form, offer),
    ...(offer.fromOnboarding && { source: 'onboarding' }),
  };
}
