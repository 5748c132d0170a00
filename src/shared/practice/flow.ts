import type { PartialEvent, SentenceEvent } from '#shared/recognition/transcript-event';
import {
  type Answer,
  afterWait,
  answerText,
  NO_ANSWER,
  nextAnswer,
  withDraft,
  withWords,
} from './answer';
import type { PracticeError } from './errors';
import type { PracticeAnswerRequest, PracticeStep, PracticeTurn } from './records';
import { spokenStats, spokenText, withoutPartial } from './spoken-answer';

/** Every change of phase of a running practice. The page dispatches, and does what follows. */

/** So many readings that fail in a row end the reading aloud. */
const TTS_MAX_FAILURES = 2;

export type PracticePhase =
  | 'loading'
  | 'speaking'
  | 'listening'
  /** The answer seems finished, and a countdown runs. */
  | 'confirming'
  /** The candidate has finished, and the last words are awaited before the answer is sent. */
  | 'finishing'
  /** The same before the box opens, which begins with all that was said. */
  | 'switching'
  | 'typing'
  /** The answer is on its way, or the wish to skip the question. */
  | 'submitting'
  /** The practice ends, and the answer in hand is being saved. Leads to "ended" alone. */
  | 'closing'
  | 'ended';

export interface PracticeFlowState {
  readonly phase: PracticePhase;
  readonly turn: PracticeTurn | null;
  /** Names the answer to this turn, so that the server takes it only once. Without it none is wanted. */
  readonly requestKey: string;
  readonly answer: Answer;
  readonly voiceAvailable: boolean;
  readonly ttsAvailable: boolean;
  readonly ttsFailures: number;
  readonly ttsNotice: 'failed' | 'disabled' | null;
  /** For this turn; `preferTyping` is for the whole session. */
  readonly typingChosen: boolean;
  readonly preferTyping: boolean;
  readonly error: PracticeError | null;
  /** The answer that is on its way, or waits to be sent again. */
  readonly pendingSubmit: PracticeAnswerRequest | null;
}

interface Loaded {
  type: 'loaded';
  turn: PracticeTurn | null;
  requestKey: string;
  voice: boolean;
  tts: boolean;
  preferTyping?: boolean;
  /** The beginning of an answer that an earlier page had to leave. */
  draft?: string;
}

export type PracticeFlowEvent =
  | Loaded
  | { type: 'ttsStarted' | 'ttsEnded' | 'skipTts' | 'ttsFailed' }
  | { type: 'heard'; words: PartialEvent | SentenceEvent }
  | { type: 'draft'; text: string }
  | { type: 'switchToTyping'; sticky?: boolean }
  | { type: 'switchToVoice' | 'turnEnded' | 'resumeAnswer' | 'captureFailed' }
  /** The candidate has said all; and all that was said has been recognised, or never will be. */
  | { type: 'finish' | 'wordsIn' }
  | { type: 'submit'; request: PracticeAnswerRequest }
  | { type: 'submitFailed'; error: PracticeError }
  | { type: 'next'; step: PracticeStep; requestKey: string }
  | { type: 'skip' | 'close' | 'ended' };

const FRESH_TURN = {
  typingChosen: false,
  error: null,
  pendingSubmit: null,
} satisfies Partial<PracticeFlowState>;

export function initialFlow(): PracticeFlowState {
  return {
    ...FRESH_TURN,
    answer: NO_ANSWER,
    phase: 'loading',
    turn: null,
    requestKey: '',
    voiceAvailable: false,
    ttsAvailable: false,
    ttsFailures: 0,
    ttsNotice: null,
    preferTyping: false,
  };
}

export function reduceFlow(state: PracticeFlowState, event: PracticeFlowEvent): PracticeFlowState {
  if (state.phase === 'ended') return state;
  const after = afterEvent(state, event);
  const isClosing = state.phase === 'closing' && after.phase !== 'ended';
  return isClosing ? { ...after, phase: 'closing' } : after;
}

function afterEvent(state: PracticeFlowState, event: PracticeFlowEvent): PracticeFlowState {
  const { phase } = state;
  switch (event.type) {
    case 'loaded':
      return loaded(state, event);
    case 'ttsStarted':
      return { ...state, phase: 'speaking', ttsNotice: null };
    case 'ttsEnded':
      return answering({ ...state, ttsFailures: 0, ttsNotice: null });
    case 'skipTts':
      return answering(state);
    case 'ttsFailed':
      return answering(withFailedReading(state));
    case 'heard':
      return takesWords(state) ? { ...state, answer: withWords(state.answer, event.words) } : state;
    case 'switchToTyping':
      return typing({ ...state, preferTyping: state.preferTyping || event.sticky === true });
    case 'switchToVoice':
      return {
        ...state,
        phase: phase === 'typing' ? 'listening' : phase,
        voiceAvailable: true,
        typingChosen: false,
        preferTyping: false,
      };
    case 'turnEnded':
      return phase === 'listening' && state.turn ? { ...state, phase: 'confirming' } : state;
    case 'resumeAnswer':
      return phase === 'confirming' ? { ...state, phase: 'listening' } : state;
    case 'finish':
      return isHearing(state) ? { ...state, phase: 'finishing' } : state;
    case 'wordsIn':
      if (!awaitsWords(state) && phase !== 'confirming') return state;
      return answering({
        ...state,
        answer: { ...state.answer, spoken: withoutPartial(state.answer.spoken) },
      });
    case 'draft': {
      const answer = withDraft(state.answer, event.text);
      return { ...state, answer, ...(state.error && { pendingSubmit: null }) };
    }
    case 'captureFailed': {
      const failed = { ...state, voiceAvailable: false };
      // An answer on its way isn't handed back: its reply would wipe whatever was added.
      const isLate = phase === 'loading' || phase === 'submitting' || awaitsWords(state);
      return isLate ? { ...failed, typingChosen: true } : typing(failed);
    }
    case 'submit': {
      const requestKey = state.requestKey || event.request.requestKey;
      const pendingSubmit = { ...event.request, requestKey };
      return { ...state, phase: 'submitting', pendingSubmit, error: null };
    }
    case 'submitFailed':
      return answering({ ...state, error: event.error });
    case 'next':
      return next(state, event.step, event.requestKey);
    case 'skip':
      return { ...state, phase: 'submitting', pendingSubmit: null, error: null };
    case 'close':
      return { ...state, phase: 'closing', ...(isSkipping(state) && { requestKey: '' }) };
    case 'ended':
      return { ...state, phase: 'ended', pendingSubmit: null };
  }
}

/** The microphone is on. */
export function isHearing({ phase }: PracticeFlowState): boolean {
  return phase === 'listening' || phase === 'confirming';
}

/** What was said last is still being recognised, and the microphone is off. */
export function awaitsWords({ phase }: PracticeFlowState): boolean {
  return phase === 'finishing' || phase === 'switching';
}

/** The question has been asked, and the candidate has the floor. */
export function isAnswering({ phase }: PracticeFlowState): boolean {
  return phase === 'listening' || phase === 'typing';
}

/** The wish to skip the question is on its way. What was said to it is thrown away. */
export function isSkipping({ phase, pendingSubmit }: PracticeFlowState): boolean {
  return phase === 'submitting' && !pendingSubmit;
}

/** One of the ways to the end has been taken; all others are shut from then on. */
export function isOver({ phase }: PracticeFlowState): boolean {
  return phase === 'closing' || phase === 'ended';
}

function isTypedMode({ voiceAvailable, typingChosen, preferTyping }: PracticeFlowState) {
  return !voiceAvailable || typingChosen || preferTyping;
}

/** All that has been typed and said for this turn. */
export function currentText({ answer }: PracticeFlowState): string {
  return answerText(answer).trim();
}

/**
 * What the server should get of this turn. A submission that failed is sent again as it was, unless
 * the candidate has gone on since.
 */
export function answerInHand(
  state: PracticeFlowState,
  durationMs: number,
): PracticeAnswerRequest | null {
  const { phase, requestKey, answer, pendingSubmit } = state;
  const text = currentText(state);
  const isNews = text !== '' && text !== pendingSubmit?.text;
  if (!isNews || !requestKey || phase === 'ended') return pendingSubmit;
  const isSpoken = !isTypedMode(state) && spokenText(answer.spoken) !== '';
  const speechStats = isSpoken && spokenStats(answer.spoken);
  const inputMode = isSpoken ? 'VOICE' : 'TEXT';
  return { requestKey, text, inputMode, durationMs, ...(speechStats && { speechStats }) };
}

function loaded(state: PracticeFlowState, event: Loaded): PracticeFlowState {
  const hasLostCapture = state.phase === 'loading' && state.typingChosen;
  const ready = {
    ...state,
    turn: event.turn,
    requestKey: event.requestKey,
    voiceAvailable: event.voice && !hasLostCapture,
    ttsAvailable: event.tts,
    typingChosen: hasLostCapture,
    preferTyping: state.preferTyping || event.preferTyping === true,
    answer: { ...state.answer, draft: event.draft ?? '' },
    error: null,
  };
  return event.turn ? asking(ready) : { ...ready, phase: 'ended' };
}

function next(state: PracticeFlowState, step: PracticeStep, requestKey: string): PracticeFlowState {
  if (step.kind === 'FINISH') return { ...state, phase: 'ended', pendingSubmit: null, error: null };
  const ttsNotice = state.ttsNotice === 'disabled' ? 'disabled' : null;
  const answer = nextAnswer(state.answer);
  return asking({ ...state, ...FRESH_TURN, answer, turn: step.turn, requestKey, ttsNotice });
}

function withFailedReading(state: PracticeFlowState): PracticeFlowState {
  const ttsFailures = state.ttsFailures + 1;
  return ttsFailures >= TTS_MAX_FAILURES
    ? { ...state, ttsFailures, ttsAvailable: false, ttsNotice: 'disabled' }
    : { ...state, ttsFailures, ttsNotice: 'failed' };
}

function asking(state: PracticeFlowState): PracticeFlowState {
  return state.ttsAvailable ? { ...state, phase: 'speaking' } : answering(state);
}

/** The candidate has the floor, or has it back. */
function answering(state: PracticeFlowState): PracticeFlowState {
  const phase = isTypedMode(state) ? 'typing' : 'listening';
  return { ...state, phase, answer: afterWait(state.answer) };
}

function typing(state: PracticeFlowState): PracticeFlowState {
  const typed = { ...state, typingChosen: true };
  return isHearing(state) ? { ...typed, phase: 'switching' } : answering(typed);
}

/** A replay of the question may cut in while the last words are still being recognised. */
function takesWords(state: PracticeFlowState): boolean {
  const isReplay = state.phase === 'speaking' && !isTypedMode(state);
  return isHearing(state) || awaitsWords(state) || state.phase === 'closing' || isReplay;
}
