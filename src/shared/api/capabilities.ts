/** What the server offers to the signed-in account; the pages show and hide entries by it. */

export interface JobTargetCapabilities {
  /** Everything about jobs: adding from text or a picture, match analysis, tailoring. */
  visible: boolean;
  /** The board alone, also where `visible` is false. */
  boardVisible: boolean;
  schedule: ScheduleCapabilities;
  generationAvailable: boolean;
}

export interface ScheduleCapabilities {
  visible: boolean;
  /** The server reads invitations too, so many more times today. */
  aiParseAvailable?: boolean;
  parseRemainingToday?: number;
}

export interface PracticeCapabilities {
  enabled: boolean;
  ttsEnabled: boolean;
  limits: { questionCounts: number[] };
}

export interface KnowledgeCapabilities {
  protocolVersion: 1;
  acceptNewData: boolean;
  retrievalEnabled: boolean;
  selectionEnabled: boolean;
  generationAdmissionEnabled: boolean;
  hasData: boolean;
  supportedSelectionVersions: [1];
  supportedGenerationVersions: [1];
  maxSelectedBases: 3;
  limits: KnowledgeLimits;
}

export interface KnowledgeLimits {
  bases: number;
  qa: number;
  files: number;
  bytes: number;
  characters: number;
  qaCharacters: number;
  personalFacts: number;
}

export interface FeedbackCapabilities {
  v2: boolean;
  satisfaction: boolean;
  unreadReplies: number;
  showcase: boolean;
}
