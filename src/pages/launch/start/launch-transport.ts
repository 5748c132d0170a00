import { bindEndpoints } from '#shared/api/call';
import { isApiFailure } from '#shared/api/failure';
import type { InterviewCreateRequest, InterviewRecord } from '#shared/api/interview';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import {
  interviewCleanupJournal,
  recoverInterviewCleanup,
} from '#shared/interview/cleanup-journal';
import { InterviewCreationClient } from '#shared/interview/creation';
import { interviewCreationJournal } from '#shared/interview/creation-journal';
import { takenOverFromBody } from '#shared/interview/takeover';
import { t } from '#shared/text/i18n';
import { type Clock, TIMED_OUT, within } from '#shared/time/clock';
import type { ApiClient } from '../../frame/api/client';
import { resolveNativeEnds } from '../../frame/api/held-ends';
import { core } from '../../frame/bridge';
import { lastingStorage } from '../../frame/lasting-storage';
import { blameKnowledge } from '../form/knowledge-offer';
import { describeCreateFailure } from './create-failure';

/** The core answers from memory: a launch doesn't wait longer for it. */
const CORE_ANSWER_LIMIT_MS = 5_000;

const LAUNCH_HEADERS = { 'X-Client-Capabilities': 'interview-takeover-v1' };

/** What one attempt to launch an interview asks of the server, for one user from first to last. */
export interface InterviewLaunchTransport {
  readonly owner: string;
  readonly token: string;
  isCurrent(): boolean;
  readonly creation: InterviewCreationClient;
  /** Clears away what earlier attempts left, then creates the interview. */
  create(body: InterviewCreateRequest): Promise<InterviewRecord>;
  readiness(interviewId: string): Promise<unknown>;
  end(interviewId: string): Promise<void>;
}

export function createInterviewLaunchTransport(
  client: ApiClient,
  clock: Clock,
): InterviewLaunchTransport {
  const scope = client.signInScope();
  if (!scope) throw new Error('INTERVIEW_SCOPE_CHANGED');
  const { owner, token, base, isCurrent } = scope;
  const server = bindEndpoints(interviewEndpoints, scope.server.with(LAUNCH_HEADERS));
  const cleanup = interviewCleanupJournal(lastingStorage, base, owner);
  const creation = new InterviewCreationClient({
    journal: interviewCreationJournal(lastingStorage, base, owner),
    isCurrent,
    newRequestKey: () => crypto.randomUUID(),
    post: server.createInterview,
    receipt: server.getCreationReceipt,
    close: server.closeCreation,
    end: endForSure,
    coreInterview: () => inTime(async () => core().invoke('interview:launch-state')),
    blockLaunch: (key) => inTime(async () => core().invoke('interview:block-launch', key)),
  });

  function checkScope(): void {
    if (!isCurrent()) throw new Error('INTERVIEW_SCOPE_CHANGED');
  }

  async function endInterview(interviewId: string): Promise<void> {
    await server.endInterview(interviewId).catch((error: unknown) => {
      if (!isOverAlready(error)) throw error;
    });
  }

  /** An end that doesn't get through is sent again by the next launch. */
  async function endForSure(interviewId: string): Promise<void> {
    const isNoted = succeeds(() => cleanup.add(interviewId));
    await endInterview(interviewId);
    if (isNoted) cleanup.remove(interviewId);
  }

  async function inTime<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
    const answer = await within(clock, CORE_ANSWER_LIMIT_MS, ask());
    if (answer === TIMED_OUT) throw new Error('INTERVIEW_START_UNKNOWN');
    return answer;
  }

  return {
    owner,
    token,
    isCurrent,
    creation,
    async create(body) {
      checkScope();
      await creation.settle();
      void creation.drainParked();
      // What can't be cleared away now waits for the next launch, and this one goes on.
      await resolveNativeEnds(scope).catch(checkScope);
      checkScope();
      await recoverInterviewCleanup(cleanup, isCurrent, endInterview).catch(checkScope);
      checkScope();
      const knowledge = !!body.knowledgeSelection?.baseIds.length;
      try {
        return await (knowledge ? creation.create(body) : server.createInterview(body));
      } catch (error) {
        throw describeCreateFailure(error, knowledge);
      }
    },
    async readiness(interviewId) {
      checkScope();
      return server.getKnowledgeGenerationReadiness(interviewId).catch(blameKnowledge);
    },
    end: (interviewId) => creation.end(interviewId),
  };
}

/**
 * Whether an end was refused because the interview is gone or goes on elsewhere. Asking again would
 * be no use, and would keep the ends behind it from being sent.
 */
function isOverAlready(error: unknown): boolean {
  if (!isApiFailure(error) || error.status === undefined) return false;
  const isGone = error.status === 404 && error.message === t('system.interviewNotFound');
  return isGone || takenOverFromBody(error.status, error.body) !== undefined;
}

function succeeds(work: () => void): boolean {
  try {
    work();
    return true;
  } catch {
    return false;
  }
}
