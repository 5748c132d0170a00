/*
 * Checks how stored or broadcast outcomes of operations are read back, and how a screenshot's
 * regeneration reaches the round on display. The snapshots are built loosely from a phase and
 * extra members, so that a phase can be paired with a status or proof that doesn't bear it out.
 * Readers must then throw a code, leave out an operation that is still streaming, or pass over an
 * update of another interview.
 */
import { describe, expect, test } from 'vitest';
import type { QaRound } from '#shared/interview/qa-round';
import { readRecoverablePendingOperations, readRecoverySnapshot } from './recovery';
import { knowledgeScreenshotRetryPatch, readScreenshotRetryUpdate } from './screenshot-retry';
import {
  GENERATION,
  INTERVIEW,
  id,
  OPERATION,
  proof,
  QA,
  REVISION,
  retryStatus,
  status,
} from './testing/records';

const snapshot = (phase: string, more: object = {}) => ({
  operationId: OPERATION,
  phase,
  status: null,
  provisionalText: '',
  ...more,
});

describe('the result of a recovery', () => {
  const read = (value: unknown) => readRecoverySnapshot(value, 'answer', INTERVIEW, OPERATION);
  // A proof of kind TEXT is the one that fits recoveries of kind 'answer', which is what `read`
  // asks for.
  const closed = { unacceptedCancellation: proof('TEXT') };

  test('keeps what the server has confirmed, and nothing provisional', () => {
    // Serves as input and as expected result: the half sentence and the blocked message added to
    // it below must both vanish.
    const completed = snapshot('COMPLETED', { status: status(), generationId: GENERATION });
    expect(read({ ...completed, provisionalText: '半句', blockedMessage: '拒' })).toEqual(
      completed,
    );
    expect(read(snapshot('CANCELED', closed))).toEqual(snapshot('CANCELED', closed));
  });

  // In order: a status that ended otherwise than the phase, an ended status under an open phase, a
  // cancellation with neither status nor proof, a proof beside a generation, a generation that is
  // null instead of absent, and another operation's id.
  test.each([
    snapshot('COMPLETED', { status: status('FAILED') }),
    snapshot('RECOVERABLE', { status: status('FAILED') }),
    snapshot('CANCELED'),
    snapshot('CANCELED', { ...closed, generationId: GENERATION }),
    snapshot('RECOVERABLE', { generationId: null }),
    snapshot('RECOVERABLE', { operationId: id(2) }),
  ])('is refused when it contradicts itself (%#)', (value) => {
    expect(() => read(value)).toThrow('KNOWLEDGE_RECOVERY_INVALID');
  });
});

test('an operation that streams in this interview is not offered for recovery', () => {
  const streaming = (interviewId: string) => ({ interviewId, snapshot: snapshot('STREAMING') });
  const offered = (...updates: object[]) =>
    readRecoverablePendingOperations(
      { pendingOperationIds: [id(2), OPERATION], updates },
      'answer',
      INTERVIEW,
    );
  expect(offered(streaming(INTERVIEW))).toEqual([id(2)]);
  // The same operation streaming in another interview says nothing about this one, so both ids
  // stay on offer in their stored order.
  expect(offered(streaming(id(3)))).toEqual([id(2), OPERATION]);
  // Two updates for one operation leave it open which of them holds, so the whole list is refused.
  expect(() => offered(streaming(INTERVIEW), streaming(INTERVIEW))).toThrow(
    'KNOWLEDGE_RECOVERY_INVALID',
  );
});

describe('an update of a screenshot’s regeneration', () => {
  const update = (of: object, revision = 3) => ({ interviewId: INTERVIEW, revision, snapshot: of });
  const completed = update(snapshot('COMPLETED', { status: retryStatus() }));
  const closed = (kind: string) =>
    update(snapshot('CANCELED', { unacceptedCancellation: proof(kind) }));

  test('becomes a row when its phase is borne out', () => {
    // The last entry has neither revision nor snapshot. It must be passed over by its interview
    // before anything else in it is read, or it would throw.
    const phases = [
      completed,
      closed('SCREENSHOT_RETRY'),
      update(snapshot('RECOVERABLE')),
      { interviewId: id(3) },
    ];
    expect(phases.map((one) => readScreenshotRetryUpdate(one, INTERVIEW)?.phase)).toEqual([
      'COMPLETED',
      'CANCELED',
      'RECOVERABLE',
      undefined,
    ]);
  });

  // The third row puts a completed status under a FAILED phase. The last has a sound shape but a
  // proof of the wrong kind, which is reported with a code of its own.
  test.each([
    ['KNOWLEDGE_RETRY_EVENT_INVALID', update(snapshot('STREAMING'), 0)],
    ['KNOWLEDGE_RETRY_EVENT_INVALID', update(snapshot('CANCELED'))],
    ['KNOWLEDGE_RETRY_EVENT_INVALID', update(snapshot('FAILED', { status: retryStatus() }))],
    ['KNOWLEDGE_CANCELLATION_INVALID', closed('TEXT')],
  ])('fails with %s when it is not (%#)', (code, value) => {
    expect(() => readScreenshotRetryUpdate(value, INTERVIEW)).toThrow(code);
  });

  test('changes only the round that shows the revision which it replaces', () => {
    const round: QaRound = {
      roundNum: 1,
      question: '问',
      answer: '答',
      sourceType: 'screenshot',
      isAnswering: false,
      isMarked: false,
      qaId: QA,
      answerRevisionId: REVISION,
    };
    const patchOf = (more: Partial<QaRound>) =>
      knowledgeScreenshotRetryPatch({ ...round, ...more }, completed, INTERVIEW);
    expect(patchOf({})).toMatchObject({
      answer: '新答',
      answerRevisionId: id(906),
      retryEventRevision: 3,
    });
    // No patch comes of an event revision already applied (3 against 3), of a round that already
    // shows the new revision, or of another round.
    const others = [{ retryEventRevision: 3 }, { answerRevisionId: id(906) }, { roundNum: 2 }];
    expect(others.map(patchOf)).toEqual([null, null, null]);
  });
});
