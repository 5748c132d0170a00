/** A live interview, or a mock one. */
export type InterviewMode = 'LIVE' | 'PRACTICE';

export const isInterviewMode = (value: unknown): value is InterviewMode =>
  value === 'LIVE' || value === 'PRACTICE';

export type InterviewStatus = 'IN_PROGRESS' | 'COMPLETED' | 'CANCELLED';

export type DeviceClass = 'desktop' | 'web' | 'mobile' | 'unknown';

/** One stored interview. */
export interface InterviewRecord {
  id: string;
  userId: string;
  mode: InterviewMode;
  status: InterviewStatus;
  startedAt: string;
  endedAt: string | null;
  durationSeconds: number | null;
  company: string;
  position: string;
  round: string;
  /** What the review found; none before there is one. */
  report?: InterviewReport | null;
  resumeId?: string | null;
  jdContent?: string | null;
  /** A score says little about the first practice ever. */
  isFirstPractice?: boolean;
  /** Comes with a row of the list. */
  _count?: { qaRecords: number };
  /** Come with the single record, in the order in which they were saved. */
  qaRecords?: QaRecord[];
}

export type ReviewDimension =
  'technicalDepth' | 'expressionClarity' | 'projectExperience' | 'logicalThinking';

/** The review of a live interview, or the outcome of a practice. All scores are out of 100. */
export interface InterviewReport {
  overallScore: number | null;
  /** A practice that ended without a single answer. */
  noAnswers?: boolean;
  dimensionScores?: Record<ReviewDimension, number | null>;
  summary?: string;
  strengths?: ReviewItem[] | null;
  weaknesses?: ReviewItem[] | null;
  suggestions?: string[];
}

/** What a review says about one answer. */
export interface ReviewItem {
  question: string;
  score?: number;
  comment: string;
  suggestion?: string;
}

/** A saved question with its answer. */
export interface QaRecord {
  id: string;
  questionText: string;
  /** Markdown. */
  aiAnswer: string;
  sourceType: string;
  /** The kind of a question that was read from a screenshot. */
  questionType?: string | null;
  isMarked: boolean;
  createdAt: string;
  /** Can expire; a new read of the interview brings a fresh one. */
  screenshotThumbnailUrl?: string | null;
  /** Only an answer that is grounded on knowledge has versions. */
  currentAnswerRevisionId?: string | null;
}

export interface InterviewPage {
  data: InterviewRecord[];
  /** How many there are on all pages together. */
  total: number;
}

/** The bases that ground the answers of one interview, in the person's order. */
export interface KnowledgeSelection {
  protocolVersion: 1;
  baseIds: string[];
}

export interface InterviewCreateRequest {
  resumeId: string;
  position: string;
  positionCategory: string;
  company?: string;
  jdContent?: string;
  round: string;
  answerDepth: string;
  answerTone: string;
  knowledgeSelection?: KnowledgeSelection;
  jobTargetId?: string;
  jobScheduleId?: string;
  /** Ends the named interview, which runs on another device, in favour of this one. */
  takeover?: { interviewId: string };
  /** Makes the creation repeatable: one key never creates two interviews. */
  requestKey?: string;
}

/** What an earlier interview was created with. */
export type RecentInterviewConfig = Pick<InterviewCreateRequest, 'position' | 'round'> &
  Partial<
    Pick<
      InterviewCreateRequest,
      'company' | 'resumeId' | 'jdContent' | 'positionCategory' | 'answerDepth' | 'answerTone'
    >
  >;

/** What the launch page offers from earlier interviews. */
export interface InterviewSuggestions {
  positions?: string[];
  companies?: string[];
  recentConfigs?: RecentInterviewConfig[];
}

/** What became of a creation, asked for by its request key. */
export type CreationReceipt = {
  protocolVersion: 1;
  requestKey: string;
} & (
  | { state: 'CREATED'; interview: { id: string; status: InterviewStatus } }
  // "CANCELED" with one L, unlike an interview's status.
  | { state: 'NOT_FOUND' | 'DELETED' | 'CANCELED'; interview: null }
);

/**
 * The session that the account has running elsewhere. It is the `data` of a creation refused with a 409
 * and `INTERVIEW_ACTIVE_ELSEWHERE`: only then can people take over.
 */
export interface ActiveSessionConflict {
  activeInterviewId: string;
  activeDeviceClass: DeviceClass;
  activeMode: InterviewMode;
  activeStartedAt: string;
}

export type GenerationBlock =
  | 'GENERATION_DISABLED'
  | 'INTERVIEW_NOT_ACTIVE'
  | 'GENERATION_CONCURRENCY_LIMIT'
  | 'PROVIDER_UNAVAILABLE'
  | 'MODEL_NOT_READY'
  | 'ANSWER_BUDGET_UNAVAILABLE'
  | 'ANSWER_BUDGET_EXHAUSTED'
  | 'TEMPORARILY_UNAVAILABLE';

/** Whether answers grounded on the selected bases can be made for an interview now. */
export type GenerationReadiness = {
  protocolVersion: 1;
  interviewId: string;
  observedAt: string;
} & (
  | { state: 'READY'; reason: null }
  | { state: 'RECHECK_REQUIRED' | 'BLOCKED'; reason: GenerationBlock }
);
