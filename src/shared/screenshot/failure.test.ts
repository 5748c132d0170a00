import { expect, test } from 'vitest';
import type { QaRound } from '#shared/interview/qa-round';
import { canEditScreenshotQuestion } from './edit';
import {
  applyScreenshotFailure,
  SCREENSHOT_PENDING_QUESTION,
  screenshotFailureView,
} from './failure';

const row = (fields: Partial<QaRound>): QaRound => ({
  roundNum: -1,
  question: '反转链表',
  answer: '先用三个指针',
  isAnswering: false,
  isMarked: false,
  sourceType: 'screenshot',
  ...fields,
});

test.each([
  [
    { code: 'PERMISSION_DENIED', phase: 'capture' },
    { kind: 'permission', openPermissionSettings: true },
  ],
  [
    { code: 'CONTENT_BLOCKED', message: ' ' },
    { title: '该内容不符合规范，已停止生成', clearAnswer: true },
  ],
  [
    { code: 'DISPLAY_MATCH_FAILED', phase: 'capture', message: '有 2 块屏幕' },
    { kind: 'capture', toast: '截图没有成功，请重新截图', openPermissionSettings: false },
  ],
  [{ message: '内部细节' }, { kind: 'recognize', toast: '截图识别失败，请重新截图或稍后再试' }],
  [
    { message: ' 图片太大 ', userFacing: true },
    { detail: '图片太大', toast: '截图识别失败：图片太大' },
  ],
] as const)('the failure %j is shown as %j', (error, view) => {
  expect(screenshotFailureView(error)).toMatchObject(view);
});

test('a row without a question becomes a card about the failure', () => {
  const waiting = row({ question: SCREENSHOT_PENDING_QUESTION, answer: '', isAnswering: true });
  const failed = applyScreenshotFailure(waiting, screenshotFailureView({}));
  expect(failed).toMatchObject({
    question: '截图识别失败',
    screenshotFailure: 'recognize',
    isAnswering: false,
    errored: true,
  });
  expect(canEditScreenshotQuestion(failed)).toBe(false);
});

test.each([
  [{}, '先用三个指针'],
  [{ code: 'CONTENT_BLOCKED', message: '不能回答' }, '不能回答'],
])('a recognised question outlasts the failure %j, with the answer "%s"', (error, answer) => {
  const failed = applyScreenshotFailure(row({ isAnswering: true }), screenshotFailureView(error));
  expect(failed).toEqual(row({ answer, errored: true }));
  expect(canEditScreenshotQuestion(failed)).toBe(true);
});

test.each<Partial<QaRound>>([
  { isAnswering: true },
  { question: ' ' },
  { knowledgeManaged: true },
  { sourceType: 'voice' },
])('the question of a row with %j is not edited as that of a screenshot', (fields) => {
  expect(canEditScreenshotQuestion(row(fields))).toBe(false);
});
