/*
 * Replays stories of typing and speaking as events through the reducer, and compares the text left
 * in the box with what the candidate meant to send. The small helpers each return a list of
 * events, so that a story reads as a list of steps. Between them the stories cover late sentences,
 * corrections, a lost line and a change of question, where words could easily get lost or appear
 * twice.
 */
import { expect, test } from 'vitest';
import { currentText, initialFlow, type PracticeFlowEvent, reduceFlow } from './flow';

const turn = { id: 't1', mainIndex: 1, followUpIndex: 0, kind: 'SELF_INTRO', question: '？' };
/**
 * Comes before every story, so that there is a turn to answer.
 */
const LOADED: PracticeFlowEvent[] = [
  { type: 'loaded', turn, requestKey: 'k1', voice: true, tts: false },
];
/**
 * Only the id of the turn and the request key differ, so a late sentence for the old question has
 * to be told apart by its utterance key.
 */
const NEXT: PracticeFlowEvent[] = [
  { type: 'next', step: { kind: 'TURN', turn: { ...turn, id: 't2' } }, requestKey: 'k2' },
];

const spoken = { speaker: 'me' } as const;
/** The words so far. */
const saying = (key: string, text: string): PracticeFlowEvent[] => [
  { type: 'heard', words: { ...spoken, type: 'partial', key, text, atMs: 0 } },
];
/** The whole sentence. */
const said = (key: string, text: string, more = {}): PracticeFlowEvent[] => {
  // `more` is spread last, so a story can replace the zero times. One gives the second sentence
  // the earlier start (-900 against -100) and still expects it to stand second.
  const sentence = { key, text, beginMs: 0, endMs: 0, ...more };
  return [{ type: 'heard', words: { ...spoken, type: 'sentence', sentence } }];
};
/**
 * Going to the keyboard takes two events, and the box opens with the second. One story sends them
 * apart, to let a sentence arrive in between.
 */
const BY_KEYBOARD: PracticeFlowEvent[] = [{ type: 'switchToTyping' }, { type: 'wordsIn' }];
const BY_VOICE: PracticeFlowEvent[] = [{ type: 'switchToVoice' }];
/** All that stands in the box from then on. */
const typed = (text: string): PracticeFlowEvent[] => [{ type: 'draft', text }];

// The first argument of `saying` and `said` is the key of an utterance. A sentence replaces the
// partial words with its key: '前半' becomes '前半。', and an empty sentence removes them. Once the box
// has been edited, a late sentence for a key heard before adds nothing, which is why '用了 React'
// stays as typed.
test.for<[string, PracticeFlowEvent[][], string]>([
  [
    'types, then speaks',
    [BY_KEYBOARD, typed('写的，'), BY_VOICE, said('a', '说的。')],
    '写的，说的。',
  ],
  [
    'speaks, types on, and speaks on',
    [said('a', '先说，'), BY_KEYBOARD, typed('先说，再写，'), BY_VOICE, saying('b', '又说')],
    '先说，再写，又说',
  ],
  [
    'glances at the keyboard twice',
    [
      ...[saying('a', '前半'), BY_KEYBOARD, BY_VOICE, said('a', '前半。')],
      ...[saying('b', '后'), BY_KEYBOARD, BY_VOICE, saying('b', '后半'), said('b', '后半。')],
    ],
    '前半。后半。',
  ],
  [
    'corrects a word, and speaks on while recognition ends the sentence',
    [
      saying('a', '用了锐客特'),
      BY_KEYBOARD,
      typed('用了 React'),
      BY_VOICE,
      said('a', '用了锐客特。'),
    ],
    '用了 React',
  ],
  [
    'wipes all, and speaks on',
    [said('a', '错了'), BY_KEYBOARD, typed(''), BY_VOICE, said('b', '对。')],
    '对。',
  ],
  [
    'hears the last word while the box is about to open',
    [
      saying('a', '快了'),
      [{ type: 'switchToTyping' }],
      said('a', '快了一半。'),
      [{ type: 'wordsIn' }],
    ],
    '快了一半。',
  ],
  [
    'loses the microphone after typing',
    [
      BY_KEYBOARD,
      typed('写的，'),
      BY_VOICE,
      said('a', '说的。'),
      [{ type: 'captureFailed' }],
      [{ type: 'wordsIn' }],
    ],
    '写的，说的。',
  ],
  [
    'is heard anew after a reconnect',
    [saying('a', '我想'), said('b', '我想换。'), said('a', '')],
    '我想换。',
  ],
  [
    'said two sentences that a lost line delivers at once',
    [said('a', '短。', { beginMs: -100 }), said('b', '长得多。', { beginMs: -900 })],
    '短。长得多。',
  ],
  [
    'asks for the question again in mid-word',
    [saying('a', '一'), [{ type: 'ttsStarted' }], said('a', '一半。'), [{ type: 'ttsEnded' }]],
    '一半。',
  ],
  [
    'mixes languages',
    [BY_KEYBOARD, typed('I led'), BY_VOICE, said('a', 'the team.'), said('b', 'It works.')],
    'I led the team. It works.',
  ],
  [
    'turns to the keyboard while the line is away, and speaks on',
    [saying('a', '前半句'), BY_KEYBOARD, BY_VOICE, saying('b', '，后半句')],
    '前半句，后半句',
  ],
  [
    'has gone on to the next question',
    [saying('a', '上一'), NEXT, said('a', '上一题。'), said('b', '这题。')],
    '这题。',
  ],
])('who %s sends each word once', ([, story, expected]) => {
  // One level of flattening is enough, as each step is a plain list of events. A fresh flow for
  // each story keeps them independent of each other.
  expect(currentText([LOADED, ...story].flat().reduce(reduceFlow, initialFlow()))).toBe(expected);
});
