import type { MicIssueKind } from '#shared/audio/mic-issue';
import type { HelpVia } from '#shared/guides/keys';
import type { FloatingInterviewState } from '#shared/interview/floating-phase';
import type { SttStatuses } from '#shared/interview/line-state';
import type { InterviewExpiredEvent } from '#shared/interview/live-state';
import type { QaRound } from '#shared/interview/qa-round';
import {
  EMPTY_TRANSCRIPT,
  type TranscriptParagraphModel,
} from '#shared/interview/transcript-model';
import type { PositionTrack } from '#shared/launch/answer-profile';
import type { PrivacyKey } from '#shared/privacy/privacy-status';
import type { AnswerSkippedEvent } from '#shared/questions/events';
import type { ScreenshotCountdownEvent } from '#shared/screenshot/events';

export interface AnswerStyle {
  depth: string;
  tone: string;
}

export interface TranscriptState {
  model: TranscriptParagraphModel;
  /** When each paragraph first came on screen. */
  seenAt: ReadonlyMap<number, number>;
  /** Deleted by the user. They stay in the model, locked, so that their late words stay away too. */
  hidden: ReadonlySet<number>;
  continued: ReadonlySet<number>;
  selected: ReadonlySet<number>;
  editing?: ParagraphEdit | undefined;
}

/** With the keys and the text that the edit began with. */
export interface ParagraphEdit {
  id: number;
  keys: readonly string[];
  text: string;
  /** What is written so far. The field is made anew when its paragraph moves to another shelf. */
  draft: string;
}

/** All times are listening time, which stands still while the interview does. */
export interface SoundCheckState {
  listeningMs: number;
  firstFrameAtMs?: number;
  soundAtMs?: number;
  dismissed: boolean;
  /** The user asked for the advice before its time. */
  revealed: boolean;
}

/** More about a phrase of an answer. */
export interface ExpansionCard {
  id: string;
  roundNum: number;
  conceptText: string;
  action: string;
  /** Markdown; the text of the failure when `errored`. */
  content: string;
  isGenerating: boolean;
  collapsed: boolean;
  /** The user has asked for another answer. Until that is there, its text may come back. */
  isOutdated?: true;
  errored?: boolean | undefined;
  knowledgeManaged?: true;
  knowledgeRevision?: number;
  parentQaId?: string;
  parentAnswerRevisionId?: string | undefined;
  resultId?: string | undefined;
}

/** What is shown while somebody selects text, so that no streaming word moves under the pointer. */
export interface FrozenText {
  round: QaRound | undefined;
  card?: ExpansionCard | undefined;
  pressed: boolean;
}

export interface Toast {
  text: string;
  type: 'info' | 'success' | 'error';
}

/** Everything that the floating window shows. */
export interface LiveState {
  /** Empty until the core has told its context. */
  interviewId: string;
  interviewState: FloatingInterviewState;
  expiry?: InterviewExpiredEvent;
  /** The interview whose end is under way. */
  ending?: string | undefined;
  /** The core has stopped listening for the end. It doesn't begin again if that end fails. */
  isDrained: boolean;
  /** Until the next try. */
  hasEndFailed: boolean;
  elapsedText: string;
  elapsedSeconds?: number;
  position: string;
  roundName: string;
  positionTrack: PositionTrack | null;
  style: AnswerStyle;

  sttStatuses: SttStatuses;
  sttConnected: boolean;
  /** What is wrong with capture or recognition. */
  sttError?: string | undefined;
  micIssue: MicIssueKind | null;
  dismissedMicIssues: ReadonlySet<MicIssueKind>;
  soundCheck: SoundCheckState;
  frames: 'flowing' | 'stalled' | 'dismissed';
  transcript: TranscriptState;

  rounds: readonly QaRound[];
  /** These two stay the same objects while only the texts of rounds change. */
  displayNumbers: ReadonlyMap<number, number>;
  uncertainRounds: ReadonlySet<number>;
  /** Still being answered, but without a new word for a while. */
  stalledRounds: ReadonlySet<number>;
  /** Without one, the answer pane follows the last round. */
  pinnedRound?: number | undefined;
  questionEdit?: { readonly roundNum: number; readonly draft: string } | undefined;
  flashRound?: number | undefined;
  /** Their numbers come again if the interviewer goes on. */
  skippedRounds: readonly QaRound[];
  skipNotice?: Pick<AnswerSkippedEvent, 'kind' | 'message'> | undefined;
  cards: readonly ExpansionCard[];
  frozen?: FrozenText | undefined;
  selectionPopup?: { x: number; y: number; text: string } | undefined;

  manualInput: string;
  manualInputFocused: boolean;
  countdown?: (ScreenshotCountdownEvent & { startedAtMs: number }) | undefined;
  panel?: 'settings' | 'help' | undefined;
  /** The tab that the settings open on; it is kept while they are closed. */
  settingsTab?: 'audio' | undefined;
  helpVia: HelpVia;
  /** The item of the privacy strip whose panel is open. */
  privacyItem?: PrivacyKey | undefined;
  /** With the id of the core's question, when it is the whole application that would quit. */
  endQuestion?: { forClose: boolean; quitId?: string | undefined } | undefined;
  lightboxSrc?: string | undefined;
  toast?: Toast | undefined;
}

/** What another interview in the same window doesn't inherit. */
export const FRESH_INTERVIEW = {
  isDrained: false,
  hasEndFailed: false,
  sttStatuses: {},
  sttConnected: false,
  micIssue: null,
  dismissedMicIssues: new Set(),
  soundCheck: { listeningMs: 0, dismissed: false, revealed: false },
  rounds: [],
  displayNumbers: new Map(),
  uncertainRounds: new Set(),
  stalledRounds: new Set(),
  skippedRounds: [],
  pinnedRound: undefined,
  questionEdit: undefined,
  skipNotice: undefined,
  cards: [],
} satisfies Partial<LiveState>;

export function initialState(style: AnswerStyle): LiveState {
  return {
    ...FRESH_INTERVIEW,
    interviewId: '',
    interviewState: 'active',
    elapsedText: '00:00:00',
    position: '',
    roundName: '',
    positionTrack: null,
    style,
    frames: 'flowing',
    transcript: {
      model: EMPTY_TRANSCRIPT,
      seenAt: new Map(),
      hidden: new Set(),
      continued: new Set(),
      selected: new Set(),
    },
    manualInput: '',
    manualInputFocused: false,
    helpVia: 'button',
  };
}

export function currentRound({
  rounds,
  pinnedRound,
}: Pick<LiveState, 'rounds' | 'pinnedRound'>): QaRound | undefined {
  return pinnedRound === undefined ? rounds.at(-1) : findRound(rounds, pinnedRound);
}

export function findRound(rounds: readonly QaRound[], roundNum: number): QaRound | undefined {
  return rounds.findLast((round) => round.roundNum === roundNum);
}

/** The server's name for the answer that a knowledge round shows, once that is finished. */
export function savedAnswerOf(round: QaRound): { qaId: string; revisionId: string } | undefined {
  const { knowledgeManaged, isAnswering, errored, qaId, answerRevisionId: revisionId } = round;
  const isFinished = knowledgeManaged && !isAnswering && !errored;
  return isFinished && qaId && revisionId ? { qaId, revisionId } : undefined;
}

export function without<Member>(set: ReadonlySet<Member>, member: Member): Set<Member> {
  return new Set([...set].filter((other) => other !== member));
}
