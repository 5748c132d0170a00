import type { PracticeError } from './errors';
import type { PracticeAnswerRequest, PracticeStep, PracticeTurn } from './records';

/** Every change of phase of a running practice. The page dispatches, and does what follows. */

/** So many readings that fail in a row end the reading aloud. */
const TTS_MAX_FAILURES = 2;

export type PracticePhase =
  | 'loading'
  | 'speaking'
  | 'listening'
  /** The answer seems finished, and a countdown runs. */
  | 'confirming'
  | 'typing'
  | 'submitting'
  | 'ended';

export interface PracticeFlowState {
  readonly phase: PracticePhase;
  readonly turn: PracticeTurn | null;
  /** Names the answer to this turn, so that the server takes it only once. */
  readonly requestKey: string;
  readonly draft: string;
  readonly transcript: string;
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

/** How an answer was given. */
export type AnswerManner = Omit<PracticeAnswerRequest, 'requestKey' | 'text'>;

interface Loaded {
  type: 'loaded';
  turn: PracticeTurn | null;
  requestKey: string;
  voice: boolean;
  tts: boolean;
  preferTyping?: boolean;
}

export type PracticeFlowEvent =
  | Loaded
  | { type: 'ttsStarted' | 'ttsEnded' | 'skipTts' | 'ttsFailed' }
  | { type: 'transcript' | 'draft'; text: string }
  | { type: 'switchToTyping'; sticky?: boolean }
  | { type: 'switchToVoice' | 'turnEnded' | 'resumeAnswer' | 'captureFailed' | 'ended' }
  | { type: 'submit'; request: PracticeAnswerRequest }
  | { type: 'submitFailed'; error: PracticeError }
  | { type: 'next'; step: PracticeStep; requestKey: string }
  | { type: 'expired'; manner: AnswerManner };

const FRESH_TURN = {
  draft: '',
  transcript: '',
  typingChosen: false,
  error: null,
  pendingSubmit: null,
} satisfies Partial<PracticeFlowState>;

export function initialFlow(): PracticeFlowState {
  return {
    ...FRESH_TURN,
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
  const { phase } = state;
  if (phase === 'ended') return state;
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
    case 'transcript':
      return { ...state, transcript: event.text };
    case 'switchToTyping':
      return { ...typing(state), preferTyping: state.preferTyping || event.sticky === true };
    case 'switchToVoice':
      return {
        ...state,
        phase: phase === 'typing' ? 'listening' : phase,
        // A mere copy of what was said would hide what is said from here on.
        draft: state.draft === state.transcript ? '' : state.draft,
        voiceAvailable: true,
        typingChosen: false,
        preferTyping: false,
      };
    case 'turnEnded':
      return phase === 'listening' && state.turn ? { ...state, phase: 'confirming' } : state;
    case 'resumeAnswer':
      return phase === 'confirming' ? { ...state, phase: 'listening' } : state;
    case 'draft':
      return { ...state, draft: event.text, ...(state.error && { pendingSubmit: null }) };
    case 'captureFailed':
      if (phase === 'loading') return { ...state, voiceAvailable: false, typingChosen: true };
      // An answer on its way isn't handed back: its reply would wipe whatever was added.
      return { ...typing(state), voiceAvailable: false, ...(phase === 'submitting' && { phase }) };
    case 'submit': {
      const requestKey = state.requestKey || event.request.requestKey;
      const pendingSubmit = { ...event.request, requestKey };
      return { ...state, phase: 'submitting', pendingSubmit, error: null };
    }
    case 'submitFailed':
      return answering({ ...state, error: event.error });
    case 'next':
      return next(state, event.step, event.requestKey);
    case 'expired':
      return { ...state, phase: 'ended', pendingSubmit: unsentAnswer(state, event.manner) };
    case 'ended':
      return { ...state, phase: 'ended', pendingSubmit: null };
  }
}

/** The microphone is on. */
export function isHearing({ phase }: PracticeFlowState): boolean {
  return phase === 'listening' || phase === 'confirming';
}

/** The question has been asked, and the candidate has the floor. */
export function isAnswering({ phase }: PracticeFlowState): boolean {
  return phase === 'listening' || phase === 'typing';
}

/** Holds also while the question is read again, and while the answer is on its way. */
export function isTypedMode({ voiceAvailable, typingChosen, preferTyping }: PracticeFlowState) {
  return !voiceAvailable || typingChosen || preferTyping;
}

/** What has been typed or said for this turn, whichever the candidate is doing. */
export function currentText(state: PracticeFlowState): string {
  return (isTypedMode(state) ? state.draft : state.transcript).trim();
}

/**
 * What is to be saved of a turn that the end cuts short. A submission that failed is sent again as
 * it was, unless the candidate has gone on since.
 */
export function lastAnswer(
  { turn, requestKey, pendingSubmit }: PracticeFlowState,
  text: string,
  manner: AnswerManner,
): PracticeAnswerRequest | null {
  const isNews = text !== '' && text !== pendingSubmit?.text;
  return isNews && turn && requestKey ? { requestKey, text, ...manner } : pendingSubmit;
}

function unsentAnswer(state: PracticeFlowState, manner: AnswerManner) {
  const [typed, spoken] = [state.draft.trim(), state.transcript.trim()];
  return lastAnswer(state, manner.inputMode === 'TEXT' ? typed || spoken : spoken || typed, manner);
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
    error: null,
  };
  return event.turn ? asking(ready) : { ...ready, phase: 'ended' };
}

function next(state: PracticeFlowState, step: PracticeStep, requestKey: string): PracticeFlowState {
  if (step.kind === 'FINISH') return { ...state, phase: 'ended', pendingSubmit: null, error: null };
  const ttsNotice = state.ttsNotice === 'disabled' ? 'disabled' : null;
  return asking({ ...state, ...FRESH_TURN, turn: step.turn, requestKey, ttsNotice });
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

function answering(state: PracticeFlowState): PracticeFlowState {
  return { ...state, phase: isTypedMode(state) ? 'typing' : 'listening' };
}

/** What was said so far is where the typing begins. */
function typing(state: PracticeFlowState): PracticeFlowState {
  return { ...state, phase: 'typing', typingChosen: true, draft: state.draft || state.transcript };
}
