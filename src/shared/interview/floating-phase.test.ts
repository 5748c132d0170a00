/*
 * Checks which phase and label the status row gets from a set of facts, and which tone trouble on
 * the speech lines has. Rows of the first table change a few facts of a calm, active interview,
 * and several set rival facts together to settle which one wins.
 */
import { expect, test } from 'vitest';
import {
  deriveFloatingPhase,
  type FloatingPhaseInput,
  floatingPhaseLabel,
} from '#shared/interview/floating-phase';
import { type SttStatuses, sttLineNotice, withSttStatus } from '#shared/interview/line-state';

/**
 * The single space stands for silence: the phase trims it, so it must not count as somebody
 * speaking.
 */
const quiet: FloatingPhaseInput = {
  interviewState: 'active',
  hasEndFailed: false,
  sttError: undefined,
  sttConnecting: false,
  partialInterviewer: ' ',
  latest: undefined,
};
const done = { roundNum: 2, answer: '答', isAnswering: false, sourceType: 'voice' } as const;
const writing = { ...done, isAnswering: true };
const failed = { ...done, errored: true };

// A row can hold the winner and what it must beat: a failed end outranks both the pause and the
// broken audio, and a line that is connecting hides the last round's failure.
test.each<[string, Partial<FloatingPhaseInput>]>([
  ['已连接 · 等待问题', {}],
  ['已到期', { interviewState: 'expired', hasEndFailed: true, sttError: '断了' }],
  ['还没结束 · 请再点「结束」', { interviewState: 'paused', hasEndFailed: true, sttError: '断了' }],
  ['已暂停 · 计时停止', { interviewState: 'paused', sttError: '断了' }],
  ['正在连接…', { sttConnecting: true, latest: failed }],
  ['音频连接异常 · 正在恢复', { sttError: '断了', latest: failed }],
  ['生成失败 · Q2', { latest: failed, partialInterviewer: '那么' }],
  ['正在理解问题', { latest: { ...writing, answer: '\n' } }],
  ['正在识别截图里的题目', { latest: { ...writing, answer: '', sourceType: 'screenshot' } }],
  ['正在生成 · Q2', { latest: writing, partialInterviewer: '那么' }],
  ['正在听', { latest: done, partialInterviewer: '那么' }],
  ['已生成 · 截图题', { latest: { ...done, sourceType: 'screenshot' } }],
])('the status row says %s', (label, facts) => {
  const input = { ...quiet, ...facts };
  expect(floatingPhaseLabel(deriveFloatingPhase(input), input)).toBe(label);
});

// While connecting, a line that reconnects is expected to give no tone.
test.each<[SttStatuses, boolean, string | undefined]>([
  [{ interviewer: 'reconnecting', me: 'ready' }, true, undefined],
  [{ interviewer: 'reconnecting', me: 'failover' }, false, 'warn'],
  [{ interviewer: 'reconnecting', me: 'disabled' }, false, 'error'],
  [withSttStatus({ me: 'failover' }, { channel: 'me', status: 'gap' }), false, 'info'],
])('the lines %j, connecting: %s', (statuses, connecting, tone) => {
  expect(sttLineNotice(statuses, connecting)?.tone).toBe(tone);
});
