import * as v from 'valibot';
import { type JobPrefill, readJobPrefill } from '#shared/jobs/prefill';
import { HIRING_MODES, POSITION_CATEGORIES } from './answer-profile';
import type { Said } from './job-form';
import type { LaunchForm } from './launch-form';

/** The launch page's form on its way through a restart of the application. */

const storedForm = v.object({
  resumeId: v.string(),
  resumeCompany: v.string(),
  position: v.string(),
  company: v.string(),
  jd: v.string(),
  round: v.string(),
  categoryOverride: v.nullable(v.picklist(POSITION_CATEGORIES)),
  modeOverride: v.nullable(v.picklist(HIRING_MODES)),
  chosenDepth: v.string(),
  answerTone: v.string(),
  knowledgeBaseIds: v.array(v.string()),
  defaults: v.object({ defaultAnswerDepth: v.string(), defaultAnswerTone: v.string() }),
  job: v.nullable(
    v.object({
      prefill: v.pipe(
        v.unknown(),
        v.transform((stored) => readJobPrefill({ jobPrefill: stored })),
        v.custom<JobPrefill>((read) => read !== undefined),
      ),
      filled: v.object({ position: v.string(), company: v.string(), jd: v.string() }),
    }),
  ),
  schedule: v.nullable(v.object({ id: v.string(), jobTargetId: v.string() })),
});

const storedDraft = v.object({
  userId: v.string(),
  brought: storedForm,
  hand: v.partial(storedForm),
});

export function draftToStore(userId: string, { brought, hand }: Said<LaunchForm>) {
  return { userId, brought, hand };
}

/** Whoever signs in after the restart finds only what was their own. */
export function readStoredDraft(stored: unknown, userId: string): Said<LaunchForm> | undefined {
  const read = v.safeParse(storedDraft, stored);
  if (!read.success || read.output.userId !== userId) return undefined;
  const { brought, hand } = read.output;
  return { brought, hand: hand as Partial<LaunchForm> };
}
