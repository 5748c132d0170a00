import { failureStatus } from '#shared/api/failure-status';
import { isRecord } from '#shared/base/is-record';
import type { InterviewStartRequest } from '#shared/interview/context';
import { launchInterview } from '#shared/interview/launch';
import { createWithoutDeleted } from '#shared/launch/job-form';
import { answerProfileOf, createRequestOf, type LaunchForm } from '#shared/launch/launch-form';
import { writeScheduleLiveMarker } from '#shared/launch/schedule-live-marker';
import {
  FALLBACK_CARD,
  type StartFailureCardModel,
  startFailureCard,
} from '#shared/launch/start-failure-card';
import { api } from '../../frame/api/api';
import { productEvents } from '../../frame/api/product-events/product-events';
import { chosenDevices } from '../../frame/audio-preview';
import { core, tryCore } from '../../frame/bridge';
import { lastingStorage } from '../../frame/lasting-storage';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { pageClock } from '../../frame/time/page-clock';
import { readResumesAnew } from '../../resumes/index';
import { confirmKnowledgeSelection } from '../form/knowledge-offer';
import { createInterviewLaunchTransport, type InterviewLaunchTransport } from './launch-transport';

export interface LaunchOrder {
  form: LaunchForm;
  jobsVisible: boolean;
  scheduleVisible: boolean;
  /** The interview elsewhere that the user has chosen to end for this one. */
  takeoverInterviewId: string | undefined;
  /** Whether the page that gave the order is still there, with the same session. */
  isCurrent(): boolean;
  /** The core is asked to start the interview: from now on nothing calls it off. */
  onCoreAsked(): void;
}

export type LaunchOutcome =
  { kind: 'started' | 'practice runs' } | { kind: 'failed'; card: StartFailureCardModel };

/** Creates the interview on the server and has the core start it. Never fails itself. */
export async function launchFromForm(order: LaunchOrder): Promise<LaunchOutcome> {
  try {
    await launch(order);
    productEvents.track('interview.first_started');
    return { kind: 'started' };
  } catch (failure) {
    if (isRecord(failure) && failure.activeMode === 'PRACTICE') return { kind: 'practice runs' };
    // The page that gave the order may have gone. A new token puts another one in its place, which
    // still shows how the launch ended, but not what went wrong in a session that is over.
    return { kind: 'failed', card: order.isCurrent() ? cardFor(failure) : FALLBACK_CARD };
  }
}

async function launch({
  form,
  takeoverInterviewId,
  isCurrent,
  onCoreAsked,
  ...offered
}: LaunchOrder): Promise<void> {
  const transport = createInterviewLaunchTransport(api, pageClock);
  const { creation } = transport;
  const knowledgeSelection = await confirmKnowledgeSelection(form.knowledgeBaseIds);
  const request = createRequestOf(form, {
    ...offered,
    ...(knowledgeSelection && { knowledgeSelection }),
    ...(takeoverInterviewId && { takeover: { interviewId: takeoverInterviewId } }),
  });

  let roundId: string | undefined;
  const markRound = (id: string | undefined): void =>
    writeScheduleLiveMarker(lastingStorage, id, transport.owner, pageClock.now());

  await launchInterview({
    isCurrent: () => isCurrent() && transport.isCurrent(),
    create: () =>
      createWithoutDeleted(request, (body) => {
        roundId = body.jobScheduleId;
        return transport.create(body);
      }),
    async start(interview) {
      // A start that fails ends like an interview, and must find no round to ask about.
      markRound(undefined);
      const ask = async () => {
        onCoreAsked();
        return core().invoke('interview:start', startRequestOf(form, interview.id, transport));
      };
      if (await (knowledgeSelection ? creation.start(interview, ask) : ask())) {
        markRound(roundId);
        return true;
      }
      // The core says no more than that it didn't start. Its state tells what is in the way.
      const { practiceActive, captureError } = (await tryCore('interview:launch-state')) ?? {};
      if (practiceActive) {
        throw Object.assign(new Error('INTERVIEW_PRACTICE_ACTIVE'), { activeMode: 'PRACTICE' });
      }
      if (captureError?.permission) throw new Error('INTERVIEW_PERMISSION_MISSING');
      if (captureError) throw new Error('INTERVIEW_AUDIO_FAILED');
      return false;
    },
    end: transport.end,
    ...(knowledgeSelection && {
      knowledge: { readiness: transport.readiness, canCleanup: (id) => creation.canCleanup(id) },
    }),
  });
}

function startRequestOf(
  form: LaunchForm,
  interviewId: string,
  transport: InterviewLaunchTransport,
): InterviewStartRequest {
  const { resumeId, position, company, jd, round, answerTone } = form;
  const { inputUid, outputUid } = chosenDevices(usePreferencesStore.getState().audio);
  return {
    resumeId,
    position,
    company,
    jd,
    round,
    answerDepth: answerProfileOf(form).answerDepth,
    answerTone,
    token: transport.token,
    interviewId,
    ...(form.knowledgeBaseIds.length > 0 && {
      knowledge: { protocolVersion: 1, ownerId: transport.owner },
      launchRequestKey: transport.creation.requestKey(interviewId),
    }),
    inputDeviceUid: inputUid,
    outputDeviceUid: outputUid,
  };
}

function cardFor(failure: unknown): StartFailureCardModel {
  if (!(failure instanceof Error)) return FALLBACK_CARD;
  // The page still offers a résumé that has been deleted.
  if (failureStatus(failure) === 404) void readResumesAnew();
  return startFailureCard(failure);
}
