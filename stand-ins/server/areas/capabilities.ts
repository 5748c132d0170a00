import type {
  FeedbackCapabilities,
  JobTargetCapabilities,
  KnowledgeCapabilities,
  PracticeCapabilities,
} from '#shared/api/capabilities';
import type { Call, Endpoint, Endpoints } from '../routes';
import type { World } from '../world';

/**
 * What the account may use. An area that has no endpoints here yet is switched off; whoever adds
 * them switches it on.
 */
export function capabilities({ sessions }: World): Endpoints {
  const signedIn =
    <Data>(data: Data): Endpoint =>
    (call: Call): Data => {
      sessions.callerOf(call);
      return data;
    };

  return {
    'GET /job-targets/capabilities': signedIn<JobTargetCapabilities>({
      visible: false,
      boardVisible: false,
      schedule: { visible: false },
      generationAvailable: false,
    }),

    'GET /practice/capabilities': signedIn<PracticeCapabilities>({
      enabled: false,
      ttsEnabled: false,
      limits: { questionCounts: [3, 5, 8] },
    }),

    'GET /knowledge/capabilities': signedIn<KnowledgeCapabilities>({
      protocolVersion: 1,
      acceptNewData: false,
      retrievalEnabled: false,
      selectionEnabled: false,
      generationAdmissionEnabled: false,
      hasData: false,
      supportedSelectionVersions: [1],
      supportedGenerationVersions: [1],
      maxSelectedBases: 3,
      limits: {
        bases: 3,
        qa: 200,
        files: 30,
        bytes: 52_428_800,
        characters: 2_000_000,
        qaCharacters: 4_000,
        personalFacts: 100,
      },
    }),

    'GET /feedbacks/capabilities': signedIn<FeedbackCapabilities>({
      v2: false,
      satisfaction: false,
      unreadReplies: 0,
      showcase: false,
    }),
  };
}
