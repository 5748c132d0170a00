import { joinSpoken } from '#shared/questions/join-spoken';

/** Decides when a spoken answer is over: nobody presses a button to say so. */

const SILENCE_MS = 2500;
/** However unfinished it sounded, a silence of this length ends the answer. */
const HARD_SILENCE_MS = 6000;
const TURN_PROB_THRESHOLD = 0.5;

/** A cough or a "喂，你好" is no answer. */
const MIN_SPEECH_MS = 1500;
export const MIN_MEANINGFUL_CHARS = 6;

const FILLERS =
  /哈喽|哈啰|你好|您好|喂|那个|这个|就是说|然后|[嗯啊呃额哦噢唉诶欸哎嘿哈呀]|\b(?:hello|hi|hey|ok|okay|um+|uh+|ah+|oh+|hmm+)\b/g;

/** Whoever thinks aloud hasn't said it yet: "稍等，让我想一下". */
const THINKING =
  /(?:让我|我)?[再先]?(?:想一?想|(?:想|思考|考虑|回忆|补充)一下|(?:组织|整理)一下(?:语言|思路))|稍等(?:一下)?|等一下|给我一?点时间/g;

/** Nor has who promises more. Only for themselves: "跟家属再解释一下" is an answer. */
const PROMISING =
  /(?:(?:好的?|行|可以|那)[，。]?){0,2}我[就想来]?(?:再?补充|再[说讲]|再?(?:多|具体|详细|展开)[说讲])(?:[说讲]|一下|[一两二三几\d][点句])(?:[，。]?第一[点个]?是?)?/g;
/** "我再补充一点，我会英语。" keeps the promise in a few words; "我再具体说说那次事故。" only promises. */
const PROMISED = new RegExp(`${PROMISING.source}.?[，。]`);
const MIN_KEPT_CHARS = 4;

/** What is thought about takes a few words, "how to put it". More of them are the answer itself. */
const ENGLISH_THINKING =
  /let me (?:think|see)(?: about(?: [\w'’]+){1,5}(?! ?\w))?|(?:just |give me )?(?:one|a) (?:moment|second|minute)(?:,? please)?|hold on/g;

interface TurnEndState {
  readonly speakingSinceMs: number | null;
  readonly lastSpeechEndMs: number | null;
  readonly totalSpeechMs: number;
  /** The final sentences of this turn. */
  readonly said: string;
  /** The model is asked once for each silence. */
  readonly hasAsked: boolean;
  readonly ended: boolean;
}

export type TurnEndInput =
  | { type: 'speech'; active: boolean; atMs: number }
  | { type: 'sentence'; text: string }
  | { type: 'tick'; atMs: number }
  /** Null where the model couldn't say. */
  | { type: 'turnProb'; prob: number | null; atMs: number };

export const NEW_TURN: TurnEndState = {
  speakingSinceMs: null,
  lastSpeechEndMs: null,
  totalSpeechMs: 0,
  said: '',
  hasAsked: false,
  ended: false,
};

/** So much has been said already, and a pause begins. */
export function pausedTurn(said: string, atMs: number): TurnEndState {
  return { ...NEW_TURN, said, totalSpeechMs: MIN_SPEECH_MS, lastSpeechEndMs: atMs };
}

export function meaningfulChars(text: string): number {
  const said = [PROMISING, THINKING, ENGLISH_THINKING, FILLERS].reduce(
    (rest, pattern) => rest.replace(pattern, ''),
    text.toLowerCase(),
  );
  const chars = said.match(/[\p{Script=Han}\p{L}\p{N}]/gu)?.length ?? 0;
  const isKept = chars >= MIN_KEPT_CHARS && PROMISED.test(text);
  return isKept ? Math.max(chars, MIN_MEANINGFUL_CHARS) : chars;
}

/** Whoever sees `hasAsked` come on asks the model. */
export function stepTurnEnd(state: TurnEndState, input: TurnEndInput): TurnEndState {
  if (state.ended) return state;
  if (input.type === 'speech') return withSpeechEdge(state, input.active, input.atMs);
  if (input.type === 'sentence') return { ...state, said: joinSpoken(state.said, input.text) };

  const silenceMs = silenceAfterAnswer(state, input.atMs);
  if (silenceMs < SILENCE_MS) return state;
  if (silenceMs >= HARD_SILENCE_MS) return { ...state, ended: true };
  if (input.type === 'tick') return { ...state, hasAsked: true };
  return { ...state, ended: input.prob === null || input.prob >= TURN_PROB_THRESHOLD };
}

function withSpeechEdge(state: TurnEndState, active: boolean, atMs: number): TurnEndState {
  const { speakingSinceMs } = state;
  if (active) return { ...state, speakingSinceMs: speakingSinceMs ?? atMs, hasAsked: false };
  if (speakingSinceMs === null) return state;
  const totalSpeechMs = state.totalSpeechMs + Math.max(0, atMs - speakingSinceMs);
  return { ...state, speakingSinceMs: null, lastSpeechEndMs: atMs, totalSpeechMs };
}

/** None while somebody speaks, and before enough has been said. */
function silenceAfterAnswer(state: TurnEndState, nowMs: number): number {
  const isAnswer =
    meaningfulChars(state.said) >= MIN_MEANINGFUL_CHARS && state.totalSpeechMs >= MIN_SPEECH_MS;
  if (!isAnswer || state.speakingSinceMs !== null || state.lastSpeechEndMs === null) return 0;
  return nowMs - state.lastSpeechEndMs;
}
