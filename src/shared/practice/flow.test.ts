/*
 * Plays lists of events through reduceFlow, starting from initialFlow, and checks the state that
 * is left. The first table looks at the phase and the flags beside it; the others ask answerInHand
 * what would be sent: in which input mode, with which speech statistics, and what is saved when
 * the practice closes. The order of a story matters, since the reducer ignores or redirects many
 * events according to the phase they meet.
 */
import { expect, test } from 'vitest';
import { practiceErrorOfCode } from './errors';
import { answerInHand, initialFlow, type PracticeFlowEvent, reduceFlow } from './flow';

const turn = {
  id: 't1',
  mainIndex: 1,
  followUpIndex: 0,
  kind: 'SELF_INTRO',
  question: '请介绍自己',
};
/**
 * With tts true this leads to "speaking", so a story needs ttsEnded, skipTts or ttsFailed before
 * the microphone phases.
 */
const LOADED = { type: 'loaded', turn, requestKey: 'k1', voice: true, tts: true } as const;
const NEXT = {
  type: 'next',
  step: { kind: 'TURN', turn: { ...turn, id: 't2' } },
  requestKey: 'k2',
} as const;
const SPOKEN = { inputMode: 'VOICE', durationMs: 900 } as const;
/**
 * Carries the key of LOADED, not the one that FAILED submits with: the key in the state wins over
 * the key in the request.
 */
const SENT = { requestKey: 'k1', text: '前半', ...SPOKEN };

/**
 * The cast lets any string compile, so pass only names of events that need no further field.
 */
const events = (...types: string[]) => types.map((type) => ({ type }) as PracticeFlowEvent);
const said = (text: string): PracticeFlowEvent => ({
  type: 'heard',
  words: { type: 'partial', speaker: 'me', key: 'a', text, atMs: 0 },
});
/**
 * Ends in "listening" with the failed request still in pendingSubmit, ready to be sent again.
 */
const FAILED: PracticeFlowEvent[] = [
  LOADED,
  ...events('ttsEnded'),
  said('前半'),
  { type: 'submit', request: { ...SENT, requestKey: 'another' } },
  { type: 'submitFailed', error: practiceErrorOfCode('UNKNOWN') },
];

// Each story runs from an empty flow. Where capture fails before LOADED, typingChosen keeps the
// loss, so voice: true can't bring the microphone back. Two failed readings in a row switch
// ttsAvailable off and the next question goes straight to "listening"; a ttsEnded between them
// sets the count back to 0.
test.for<[string, PracticeFlowEvent[], object]>([
  ['no question is open', [{ ...LOADED, turn: null }, NEXT], { phase: 'ended' }],
  [
    'capture fails while loading',
    [...events('captureFailed'), LOADED, ...events('ttsEnded')],
    { phase: 'typing', voiceAvailable: false },
  ],
  ['a turn ends during the reading', [LOADED, ...events('turnEnded')], { phase: 'speaking' }],
  [
    'two readings fail in a row',
    [LOADED, ...events('ttsFailed'), NEXT, ...events('ttsFailed'), NEXT],
    { phase: 'listening', ttsNotice: 'disabled' },
  ],
  [
    'one succeeds in between',
    [LOADED, ...events('ttsFailed', 'ttsEnded', 'ttsFailed'), NEXT],
    { phase: 'speaking', ttsNotice: null },
  ],
  [
    'typing was chosen for one turn',
    [LOADED, ...events('switchToTyping'), NEXT, ...events('skipTts')],
    { phase: 'listening' },
  ],
  [
    'typing was chosen for good',
    [LOADED, { type: 'switchToTyping', sticky: true }, NEXT, ...events('skipTts')],
    { phase: 'typing' },
  ],
  [
    'capture fails in mid-answer',
    [LOADED, ...events('skipTts'), said('前半'), ...events('captureFailed', 'wordsIn')],
    { phase: 'typing', voiceAvailable: false },
  ],
  [
    'capture fails while the last words are awaited',
    [LOADED, ...events('skipTts'), said('前半'), ...events('finish', 'captureFailed')],
    { phase: 'finishing', voiceAvailable: false },
  ],
  ['a submission fails', FAILED, { phase: 'listening', pendingSubmit: SENT }],
  [
    'the text is edited after that',
    [...FAILED, { type: 'draft', text: '改了' }],
    { pendingSubmit: null },
  ],
])('when %s', ([, story, expected]) => {
  expect(story.reduce(reduceFlow, initialFlow())).toMatchObject(expected);
});

/**
 * From "listening" the first event leads to "switching", and only wordsIn opens the box. The pair
 * therefore stands for one complete change to the keyboard.
 */
const BOX = events('switchToTyping', 'wordsIn');
const VOICE = events('switchToVoice');
const typed: PracticeFlowEvent = { type: 'draft', text: '写的' };

// VOICE needs both: typing isn't in force at the end, and some spoken text is left. A glance at
// the keyboard keeps the spoken words, while a draft typed over them leaves none, so going back to
// voice doesn't make that answer VOICE again.
test.for<[string, PracticeFlowEvent[], 'TEXT' | 'VOICE']>([
  ['is only typed', [...BOX, typed, ...VOICE], 'TEXT'],
  ['is typed and goes on by voice', [...BOX, typed, ...VOICE, said('说的')], 'VOICE'],
  ['is said, with a glance at the keyboard', [said('说的'), ...BOX, ...VOICE], 'VOICE'],
  ['is said and finished by keyboard', [said('说的'), ...BOX], 'TEXT'],
  ['is said and written anew', [said('说的'), ...BOX, typed, ...VOICE], 'TEXT'],
])('an answer that %s counts as such', ([, story, expected]) => {
  const state = [LOADED, ...events('skipTts'), ...story].reduce(reduceFlow, initialFlow());
  expect(answerInHand(state, 0)?.inputMode).toBe(expected);
});

/**
 * A finished sentence has a begin and an end, from which pauses can be measured; the partial words
 * of said() have only one time.
 */
const sentence = (key: string, beginMs: number, endMs: number): PracticeFlowEvent => ({
  type: 'heard',
  words: { type: 'sentence', speaker: 'me', sentence: { key, text: '说的。', beginMs, endMs } },
});

// The two sentences last 2000 ms each, with 10 s between them. If the floor was given back through
// answering(), the gap isn't the candidate's: 2000 + 2000 = 4000 and no pause. resumeAnswer only
// changes the phase, so the gap counts: 14 000 in all, with one long pause.
test.for<[string, PracticeFlowEvent[], durationMs: number, longPauses: number]>([
  ['hears the question again', events('ttsStarted', 'ttsEnded'), 4000, 0],
  ['is asked for more after the countdown', events('turnEnded', 'wordsIn'), 4000, 0],
  ['is asked for more after 我答完了', events('finish', 'wordsIn'), 4000, 0],
  ['goes on in the countdown', events('turnEnded', 'resumeAnswer'), 14_000, 1],
])('who %s has paused only themselves', ([, between, durationMs, longPauses]) => {
  const story = [
    ...events('skipTts'),
    sentence('a', 0, 2000),
    ...between,
    sentence('b', 12_000, 14_000),
  ];
  const state = [LOADED, ...story].reduce(reduceFlow, initialFlow());
  expect(answerInHand(state, 0)?.speechStats).toMatchObject({ durationMs, longPauses });
});

const CLOSE = events('close');
const SKIP = events('skip');
const FAILURE: PracticeFlowEvent = { type: 'submitFailed', error: practiceErrorOfCode('UNKNOWN') };

// A null means that nothing is left to save. Closing during a skip empties requestKey, so the
// words said to that question can't be sent even if the skip then fails. A skip that failed before
// the close leaves the key k1, and the words are saved.
test.for<[string, PracticeFlowEvent[], object | null]>([
  ['an answer that failed, as it was', [...FAILED, ...CLOSE], SENT],
  [
    'what was said since it failed',
    [...FAILED, said('前半和后半'), ...CLOSE],
    { requestKey: 'k1', text: '前半和后半', inputMode: 'VOICE', durationMs: 5000 },
  ],
  [
    'the last words, which come after the end',
    [LOADED, ...events('skipTts'), said('前半'), ...CLOSE, said('前半和后半')],
    { text: '前半和后半' },
  ],
  ['nothing before a word', [LOADED, ...CLOSE], null],
  ['nothing of a question that is being skipped', [...FAILED, ...SKIP, ...CLOSE, FAILURE], null],
  [
    'what was said where the skip has failed before',
    [...FAILED, ...SKIP, FAILURE, ...CLOSE],
    { text: '前半' },
  ],
  ['nothing of the next question', [...FAILED, ...CLOSE, NEXT], null],
])('an end saves %s, and leads nowhere else', ([, story, expected]) => {
  const state = story.reduce(reduceFlow, initialFlow());
  // NEXT and submitFailed would lead to another phase, but reduceFlow puts "closing" back after
  // each event except one that ends the flow.
  expect(state.phase).toBe('closing');
  // The 5000 shows up only in a newly made request; a failed one sent again as it was keeps its
  // own 900.
  const answer = answerInHand(state, 5000);
  if (expected) expect(answer).toMatchObject(expected);
  else expect(answer).toBeNull();
});
