/*
 * Pins down the rules of a running practice session through plain function calls, with no server
 * or microphone. Failures are mapped to a code, a next action and a message. Spoken sentences are
 * folded one by one into an answer, from which text and statistics are then read. The last test
 * feeds one progress value to the segments, the list and the caption, so that they are checked
 * against the same session.
 */
import { expect, test } from 'vitest';
import { ApiFailure } from '#shared/api/failure';
import type { SentenceEvent } from '#shared/recognition/transcript-event';
import { shouldPromptShortAnswer } from './answer-coach';
import { practiceBusyMessage, practiceErrorFromApi } from './errors';
import type { PracticeTurn } from './records';
import {
  practiceClock,
  progressCaption,
  progressSegments,
  questionListItems,
} from './session-view';
import { NOTHING_SPOKEN, spokenStats, spokenText, withSpoken } from './spoken-answer';

const refusal = (status: number, body: object = {}) => new ApiFailure({ status, body });
const ACTIVE = 'INTERVIEW_ALREADY_ACTIVE';

// With an `errorCode` in the body, that becomes the code; without one, the status decides. Of the
// bare statuses, 500 may be retried, but 401 and 429 may not. A page in place of an API reply
// counts as a network failure despite its 403.
test.for([
  [
    refusal(409, { errorCode: ACTIVE, activeMode: 'PRACTICE' }),
    ACTIVE,
    'endPractice',
    '你有一场模拟练习正在进行',
  ],
  [refusal(409, { errorCode: ACTIVE }), ACTIVE, 'none', '你有一场面试正在进行，结束后再开始练习'],
  [
    refusal(404, { errorCode: 'PRACTICE_NOT_FOUND' }),
    'PRACTICE_NOT_FOUND',
    'back',
    '这场练习已不存在',
  ],
  [refusal(503, { errorCode: 'PRACTICE_TTS_UNAVAILABLE' }), 'PRACTICE_TTS_UNAVAILABLE', 'none', ''],
  [refusal(400, { errorCode: 'NEW' }), 'NEW', 'retry', '出了点问题，回答已保留，可以重试'],
  [new ApiFailure('timeout'), 'NETWORK', 'retry', '网络不稳，回答已保留，可以重试'],
  [
    new ApiFailure({ status: 403, body: undefined, isPage: true }),
    'NETWORK',
    'retry',
    '网络不稳，回答已保留，可以重试',
  ],
  [new ApiFailure('aborted'), 'CANCELED', 'none', ''],
  [refusal(429, { message: '明天再来' }), 'HTTP_429', 'none', '明天再来'],
  [refusal(429), 'HTTP_429', 'none', '开始得太频繁，请过一会儿再试。'],
  [refusal(401), 'HTTP_401', 'none', '出了点问题，请返回后再试'],
  [refusal(500), 'UNKNOWN', 'retry', '出了点问题，回答已保留，可以重试'],
  [undefined, 'UNKNOWN', 'retry', '出了点问题，回答已保留，可以重试'],
])('failure %# says what can be done next', ([error, code, action, message]) => {
  expect(practiceErrorFromApi(error)).toMatchObject({ code, action, message });
});

test('only a server that says it is unavailable is quoted', () => {
  // All three carry the same message, so only the status can make the difference.
  const texts = [503, 502, 500].map((status) =>
    practiceBusyMessage(refusal(status, { message: '维护中' })),
  );
  expect(texts).toEqual(['维护中', '服务繁忙，请稍后重试', null]);
});

const sentence = (key: string, text: string, beginMs: number, endMs: number): SentenceEvent => ({
  type: 'sentence',
  speaker: 'me',
  sentence: { key, text, beginMs, endMs },
});

test('an answer is its sentences in the order in which they were said', () => {
  // `b` arrives before `a` but is said after it. The second `x` replaces the first by its key and,
  // being blank, takes the misheard words out.
  const answer = [
    sentence('b', '就是说，快了。', 5001, 7000),
    sentence('a', '嗯嗯，um 我先 ', 0, 2000),
    sentence('x', '听错的', 7100, 7200),
    sentence('x', ' ', 7100, 7200),
    sentence('c', '完。', 10_000, 12_000),
  ].reduce(withSpoken, NOTHING_SPOKEN);
  expect(spokenText(answer)).toBe('嗯嗯，um 我先 就是说，快了。完。');
  // Sixteen characters, punctuation included and spaces not, in 12 seconds make 80 a minute. The
  // gap from 2000 to 5001 is a long pause; the one from 7000 to 10,000, exactly three seconds,
  // isn't.
  expect(spokenStats(answer)).toEqual({
    durationMs: 12_000,
    charCount: 16,
    charsPerMinute: 80,
    longPauses: 1,
    fillerCount: 3,
  });

  // The sentence that began first came second. The duration runs from the earliest beginning,
  // 1000, to 9000, and the overlap isn't counted twice.
  const heldUp = [sentence('a', '短。', 8000, 9000), sentence('b', '长得多。', 1000, 9000)];
  expect(spokenStats(heldUp.reduce(withSpoken, NOTHING_SPOKEN))?.durationMs).toBe(8000);
});

// The second row has "like" as a verb and "um" inside "summer", neither of which is a filler.
test.for([
  ['Um, I mean, like, it works', 3],
  ['I like it, summer is kinder', 0],
] as const)('%j has %i fillers', ([text, fillerCount]) => {
  expect(spokenStats(withSpoken(NOTHING_SPOKEN, sentence('a', text, 0, 0)))).toMatchObject({
    fillerCount,
  });
});

test('an answer of fewer than forty characters is asked for more', () => {
  // A blank answer isn't prompted. Each emoji is two UTF-16 units but counts as one character, and
  // the space at the end doesn't count, so the second text has 39.
  const texts = [' \n', `${'😀'.repeat(39)} `, '字'.repeat(40)];
  const prompts = texts.map((text) =>
    shouldPromptShortAnswer({ text, turnId: 't', promptedTurnId: undefined }),
  );
  expect(prompts).toEqual([false, true, false]);
});

test('progress shows what was asked, and nothing of what is to come', () => {
  const turn = (
    mainIndex: number,
    followUpIndex: number,
    kind: string,
    question: string,
  ): PracticeTurn => ({
    id: question,
    mainIndex,
    followUpIndex,
    kind,
    question,
  });
  const progress = {
    answered: [
      { ...turn(1, 0, 'NEW_KIND', ` ${'一'.repeat(18)} `), status: 'SKIPPED' as const },
      turn(2, 0, 'PROJECT_DEEP_DIVE', '𠮷'.repeat(19)),
    ],
    current: turn(2, 2, 'FOLLOW_UP', '为什么？'),
    total: 3,
  };
  expect(progressSegments(progress).map(({ status, label }) => `${status} ${label}`)).toEqual([
    'done 1',
    'current 2 项目深挖',
    'todo 3',
  ]);
  expect(questionListItems(progress).map(({ title, note }) => [title, note])).toEqual([
    ['一'.repeat(18), '已跳过'],
    [`${'𠮷'.repeat(18)}…`, '主问题已答 · 追问 2 进行中'],
    ['第 3 题', '轮到时才显示题目'],
  ]);
  // The current question is already the second, so a planned total of 1 is raised to 2.
  expect(progressCaption({ ...progress, total: 1 })).toBe('第 2 / 2 题 · 追问 2');
  // Negative time shows as zero, fractions are dropped, and minutes run past 99 without turning
  // into hours.
  expect([-4, 125.7, 6000].map(practiceClock)).toEqual(['00:00', '02:05', '100:00']);
});
