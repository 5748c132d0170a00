import type { KnowledgeSelection } from '#shared/api/interview';
import type { PositionCategory } from '#shared/jobs/category';
import type { SpeechStats } from './speech-stats';

/** What pages and server say to each other about a practice. */

export const PRACTICE_TYPES = [
  'COMPREHENSIVE',
  'PROJECT_DEEP_DIVE',
  'INTRO_BEHAVIORAL',
  'HR',
] as const;
export const INPUT_MODES = ['VOICE', 'TEXT'] as const;
export const INTERVIEWER_STYLES = ['BUSINESS_LEAD', 'HR', 'PRESSURE'] as const;

export type PracticeType = (typeof PRACTICE_TYPES)[number];
export type InterviewerStyle = (typeof INTERVIEWER_STYLES)[number];
type InputMode = (typeof INPUT_MODES)[number];

export interface PracticeSessionRequest {
  /** One key never creates two sessions. */
  requestKey: string;
  resumeId: string;
  position: string;
  company?: string;
  jdContent?: string;
  round: string;
  positionCategory: PositionCategory;
  practiceType: PracticeType;
  interviewerStyle: InterviewerStyle;
  questionCount: number;
  voice: boolean;
  presenter: 'mascot';
  knowledgeSelection?: KnowledgeSelection;
  jobTargetId?: string;
  jobScheduleId?: string;
  source?: 'onboarding';
}

export interface PracticeSession {
  id: string;
  /** Anything but "IN_PROGRESS" has ended. */
  status: string;
  startedAt: string;
  /** The questions are read aloud. */
  voice: boolean;
  company: string;
  position: string;
  /** How many main questions are planned. */
  questionCount?: number;
  practiceType: PracticeType;
  interviewerStyle: InterviewerStyle;
  current: PracticeTurn | null;
  /** Oldest first, with those that were skipped. */
  answered: PracticeTurn[];
}

/** One question, a main one or a follow-up. */
export interface PracticeTurn {
  id: string;
  /** From 1. */
  mainIndex: number;
  /** 0 for the main question itself. */
  followUpIndex: number;
  kind: string;
  question: string;
  status?: 'ANSWERED' | 'SKIPPED';
  /** Says where the question comes from, in place of its kind. */
  sourceLabel?: string;
  answerText?: string;
  inputMode?: InputMode;
}

/** What follows an answer or a skip. */
export type PracticeStep = { kind: 'TURN'; turn: PracticeTurn } | { kind: 'FINISH' };

export interface PracticeAnswerRequest {
  /** One for each turn: every attempt repeats it. */
  requestKey: string;
  text: string;
  inputMode: InputMode;
  durationMs: number;
  speechStats?: SpeechStats;
}

export interface PracticeReportReply {
  /** "NONE" until somebody asks for the report. */
  status: 'NONE' | 'GENERATING' | 'READY' | 'FAILED';
  report?: PracticeReport | undefined;
  turns: PracticeReportTurn[];
  /** A first practice shows no scores. */
  isFirstPractice?: boolean;
  /** From 1 to 5. */
  overallBand?: number;
  previousScore?: number;
}

/** Asking for a report is answered with less than reading it. */
export type PracticeReportOrder = Pick<PracticeReportReply, 'status' | 'report'> & {
  turns?: PracticeReportTurn[];
};

export interface PracticeReportTurn
  extends Pick<PracticeTurn, 'id' | 'mainIndex' | 'followUpIndex' | 'question' | 'inputMode'> {
  seq: number;
  parentTurnId?: string;
  /** None of a question that was skipped. */
  answerText?: string | null;
}

export type DimensionKey =
  'contentAccuracy' | 'structure' | 'projectDepth' | 'roleFit' | 'delivery';

export interface PracticeReport {
  /** From 0 to 100, like every score of a practice. */
  overallScore: number;
  dimensions: Partial<Record<DimensionKey, DimensionScore>>;
  turns: TurnReview[];
  topImprovement?: { title?: string; detail?: string; turnId?: string };
  strengths?: string[];
  secondary?: string[];
  nextGoal?: { text?: string; practiceType?: string };
  fallbackNotes?: string[];
}

export interface DimensionScore {
  /** Null where it wasn't assessed. */
  score: number | null;
  /** The candidate's own words. */
  evidence?: string[];
  note?: string;
}

export interface TurnReview {
  turnId: string;
  score: number | null;
  comment: string;
  /** Made only of what the candidate has said or written. */
  betterAnswer: string;
  fromYourMaterials: string | null;
  /** What the answer lacks, the most important first. */
  gapTypes: string[];
}

export function isRunning({ status }: Pick<PracticeSession, 'status'>): boolean {
  return status === 'IN_PROGRESS';
}
