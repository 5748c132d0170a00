import type { GenerationBlock, InterviewRecord } from '#shared/api/interview';
import { isRecord } from '#shared/base/is-record';
import { isVersionedUuid } from '#shared/base/uuid';

const BLOCKS: readonly unknown[] = [
  'GENERATION_DISABLED',
  'INTERVIEW_NOT_ACTIVE',
  'GENERATION_CONCURRENCY_LIMIT',
  'PROVIDER_UNAVAILABLE',
  'MODEL_NOT_READY',
  'ANSWER_BUDGET_UNAVAILABLE',
  'ANSWER_BUDGET_EXHAUSTED',
  'TEMPORARILY_UNAVAILABLE',
] satisfies GenerationBlock[];

export interface LaunchSteps {
  /** Whether the page still launches for the same user on the same server. */
  isCurrent(): boolean;
  create(): Promise<InterviewRecord>;
  /** Gives whether the interview runs in the core. */
  start(interview: InterviewRecord): Promise<boolean>;
  end(interviewId: string): Promise<unknown>;
  /** The two steps that only a launch with knowledge bases has. */
  knowledge?: {
    readiness(interviewId: string): Promise<unknown>;
    /** Whether the interview may be ended: not when the core could be running it. */
    canCleanup(interviewId: string): Promise<boolean>;
  };
}

/** Creates an interview and starts it in the core. One that doesn't start is ended again. */
export async function launchInterview(steps: LaunchSteps): Promise<void> {
  checkScope(steps);
  const interview = await steps.create();
  if (!isRecord(interview) || !isVersionedUuid(interview.id)) {
    throw new Error('INTERVIEW_RESPONSE_INVALID');
  }
  try {
    await begin(interview, steps);
  } catch (error) {
    if (steps.knowledge && !(await steps.knowledge.canCleanup(interview.id))) {
      throw new Error('INTERVIEW_START_UNKNOWN');
    }
    await steps.end(interview.id).catch(() => {
      // Its id stays in the cleanup journal, for the next launch.
    });
    throw error;
  }
}

/** Completes when answers from the selected bases can be made for the interview now. */
export function requireGenerationReady(reply: unknown, interviewId: string): void {
  const isReadable =
    isRecord(reply) &&
    reply.protocolVersion === 1 &&
    reply.interviewId === interviewId &&
    typeof reply.observedAt === 'string' &&
    !Number.isNaN(Date.parse(reply.observedAt));
  if (isReadable && reply.state === 'READY' && reply.reason === null) return;
  const isBlocked =
    isReadable &&
    (reply.state === 'RECHECK_REQUIRED' || reply.state === 'BLOCKED') &&
    BLOCKS.includes(reply.reason);
  throw new Error(isBlocked ? `KNOWLEDGE_NOT_READY:${reply.reason}` : 'KNOWLEDGE_PROTOCOL_INVALID');
}

async function begin(interview: InterviewRecord, steps: LaunchSteps): Promise<void> {
  checkScope(steps);
  if (steps.knowledge) {
    requireGenerationReady(await steps.knowledge.readiness(interview.id), interview.id);
    checkScope(steps);
  }
  if (!(await steps.start(interview))) throw new Error('INTERVIEW_START_FAILED');
}

function checkScope({ isCurrent }: LaunchSteps): void {
  if (!isCurrent()) throw new Error('INTERVIEW_SCOPE_CHANGED');
}
