import * as v from 'valibot';
import { type JobPrefill, readJobPrefill } from '#shared/jobs/prefill';
import { HIRING_MODES, POSITION_CATEGORIES } from './answer-profile';
import type { JobDraft } from './job-form';
import type { LaunchForm } from './launch-form';

/** The launch page's form on its way through a restart of the application. */

export type FormDraft = JobDraft<LaunchForm>;

const prefill = v.pipe(
  v.unknown(),
  v.transform((stored) => readJobPrefill({ jobPrefill: stored })),
);

const storedForm = v.object({
  resumeId: v.string(),
  wantedResumeId: v.string(),
  resumeCompany: v.optional(v.string(), ''),
  position: v.string(),
  company: v.string(),
  jd: v.string(),
  broughtJd: v.string(),
  round: v.string(),
  categoryOverride: v.nullable(v.picklist(POSITION_CATEGORIES)),
  modeOverride: v.nullable(v.picklist(HIRING_MODES)),
  chosenDepth: v.optional(v.string(), ''),
  answerTone: v.string(),
  knowledgeBaseIds: v.array(v.string()),
  setByHand: v.array(v.string()),
  defaults: v.object({ defaultAnswerDepth: v.string(), defaultAnswerTone: v.string() }),
  job: v.nullable(
    v.object({
      prefill: v.pipe(
        prefill,
        v.custom<JobPrefill>((read) => read !== undefined),
      ),
      filled: v.object({ position: v.string(), company: v.string(), jd: v.string() }),
      summary: v.string(),
      awaitsResume: v.boolean(),
    }),
  ),
  schedule: v.nullable(v.object({ id: v.string(), jobTargetId: v.string() })),
});

const storedDraft = v.object({
  userId: v.string(),
  form: storedForm,
  waitingPrefill: v.optional(prefill),
});

export function draftToStore(userId: string, { form, waitingPrefill }: FormDraft) {
  return { userId, form, waitingPrefill };
}

/** Whoever signs in after the restart finds only what was their own. */
export function readStoredDraft(stored: unknown, userId: string): FormDraft | undefined {
  const read = v.safeParse(storedDraft, stored);
  if (!read.success || read.output.userId !== userId) return undefined;
  const { form, waitingPrefill } = read.output;
  return { form, waitingPrefill };
}
