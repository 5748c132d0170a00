/*
 * Checks the folds that carry a round from one answer event to the next. Cases start from shared
 * fixtures and nest the calls, so the innermost call is the earliest event. They follow one rule
 * through many orders of events: an answer that could be read must come back, with the question it
 * was given to, if its successor fails. The last group plays the same rule with the server's
 * knowledge patches instead of chunks.
 */
import { describe, expect, test } from 'vitest';
import { type QaRound, readableAnswer } from '#shared/interview/qa-round';
import {
  showRegeneratedNotice,
  withAnswerChunk,
  withAnswerError,
  withAnswerSkipped,
  withKnowledgePatch,
  withManualRegenerate,
  withQuestionState,
  withQuestionUpdate,
  withRegenerationDropped,
} from '#shared/interview/round-folds';

const answered: QaRound = {
  roundNum: 1,
  question: '问',
  answer: '旧',
  isAnswering: false,
  isMarked: false,
  sourceType: 'voice',
};
const streaming = { ...answered, isAnswering: true };
/**
 * The core's version of a longer question. The blanks around the text are there to be trimmed.
 */
const supplemented = (round: QaRound) =>
  withQuestionState(round, { roundNum: 1, state: 'regenerated', text: ' 问，还有呢 ' });
/**
 * What a failed regeneration leaves behind; many expectations below spread it.
 */
const keptOld = { answer: '旧', isAnswering: false, regenerationFailed: true };

describe('a regeneration by the core', () => {
  test('leaves the old answer until the new one is whole', () => {
    // The old answer was finished, so the new words are kept aside and the round doesn't count as
    // answering.
    const half = withAnswerChunk(supplemented(answered), '新', false);
    expect(half).toMatchObject({ question: '问，还有呢', answer: '旧', isAnswering: false });
    expect(half.answeredQuestion).toBe('问');
    expect(showRegeneratedNotice(half)).toBe(false);
    // The closing chunk may be empty: `新` and `的` were collected before it and only now replace
    // `旧`. Question and answer match again, so `answeredQuestion` goes.
    const whole = withAnswerChunk(withAnswerChunk(half, '的', false), '', true);
    expect([whole.answer, showRegeneratedNotice(whole)]).toEqual(['新的', true]);
    expect(whole.answeredQuestion).toBeUndefined();
  });

  test('replaces an answer that was still being written with its first words, or stops it if none come', () => {
    const asked = supplemented(streaming);
    // An empty chunk is no first word and must not wipe `旧`. The first real one replaces it at
    // once, and later ones are appended.
    const first = withAnswerChunk(withAnswerChunk(asked, '', false), '新', false);
    expect(withAnswerChunk(first, '的', true)).toMatchObject({
      answer: '新的',
      isAnswering: false,
    });
    const ends = [withAnswerSkipped(asked), withAnswerChunk(asked, '', true)];
    expect(ends).toMatchObject([keptOld, keptOld]);
  });

  // The last column tells whether the notice is due. Half an answer counts as one, even after it
  // broke off; a failure text doesn't.
  test.each([
    ['before the first word', { ...streaming, answer: '' }, false],
    ['after a failure', withAnswerError({ ...streaming, answer: '' }, '失败'), false],
    ['within the answer', streaming, true],
    ['after the answer broke off', withAnswerError(streaming, '失败'), true],
  ])('%s says that there is a new answer only if there was one', (_, round, isNew) => {
    const whole = withAnswerChunk(supplemented(round), '新的', true);
    expect([whole.answer, showRegeneratedNotice(whole)]).toEqual(['新的', isNew]);
  });

  // A blank last chunk, an error and a skip must all end the wait in the same way.
  test.each<[string, (round: QaRound) => QaRound | undefined]>([
    ['ends empty', (round) => withAnswerChunk(round, ' ', true)],
    ['fails', (round) => withAnswerError(round, '失败')],
    ['is skipped', withAnswerSkipped],
  ])('that %s keeps the old answer', (_, end) => {
    expect(end(supplemented(answered))).toMatchObject({ ...keptOld, awaitingRegen: false });
  });
});

test('a regeneration by the user empties the answer at once and brings it back on failure', () => {
  // The update sets the heard question and the correction then clears it, so the old answer
  // belongs to `听到的` and the row shows `改过的`.
  const asked = withManualRegenerate(withQuestionUpdate(answered, '听到的'), '改过的');
  expect(asked).toMatchObject({ question: '改过的', answer: '', voiceQuestion: undefined });
  const half = withAnswerChunk(asked, '新', false);
  expect(withAnswerError(half, '失败')).toMatchObject({ ...keptOld, errored: false });
  // The correction stays in the row, but isn't what the old answer was given to.
  const back = { ...keptOld, question: '改过的', answeredQuestion: '听到的' };
  expect(withAnswerSkipped(half)).toMatchObject(back);
  // The core adds to the question while the user's regeneration runs. The row takes the longer
  // question, but what comes back is still the answer to `听到的`.
  const more = supplemented(half);
  const ends = [withAnswerSkipped(more), withAnswerChunk(more, '', true)];
  expect(ends).toMatchObject(Array(2).fill({ ...back, question: '问，还有呢' }));
  expect(withAnswerChunk(asked, '', true)).toMatchObject(back);
  expect(withAnswerChunk(half, '的', true)).toMatchObject({ answeredQuestion: undefined });
});

test('an answer that came without its end is still without it when it comes back', () => {
  // The last argument says that the answer stopped without its proper end. Its text `旧的` is then
  // held as `partialAnswer` too.
  const half = withAnswerChunk(streaming, '的', true, false);
  const asked = withManualRegenerate(half, '改过的');
  const later = withAnswerChunk(asked, '新', true, false);
  // Asking twice with no words in between must not lose `旧的`. In the third case `新` came later,
  // also without its end, and takes its place as the answer to return to.
  const failed = [asked, withManualRegenerate(asked), withManualRegenerate(later)].map((round) =>
    withAnswerError(round, '失败'),
  );
  const back = { answer: '旧的', partialAnswer: '旧的', answeredQuestion: '问' };
  expect(failed).toMatchObject([back, back, { answer: '新', partialAnswer: '新' }]);
});

// A whole answer outranks a later unfinished one: after `新的` came without its end, a further
// failure still brings back `旧`.
describe('a whole answer that the user asked anew for, and then once more', () => {
  const asked = withManualRegenerate(answered);
  const half = withAnswerChunk(asked, '新', false);

  test.each([
    ['before the first word', asked],
    ['within the new answer', half],
    ['after the new answer came without its end', withAnswerChunk(half, '的', true, false)],
    ['with the question put right first', withManualRegenerate(half, '改')],
  ])('%s comes back with its question', (_, round) => {
    // Every start is asked anew with a corrected question and gets one word, so there is something
    // to throw away when it fails.
    const again = withAnswerChunk(withManualRegenerate(round, '改过的'), '又', false);
    const back = {
      ...keptOld,
      question: '改过的',
      answeredQuestion: '问',
      partialAnswer: undefined,
    };
    const ends = [withAnswerError(again, '失败'), withAnswerSkipped(again)];
    expect([...ends, withRegenerationDropped(again)]).toMatchObject(Array(3).fill(back));
  });

  test('gives way to the new one once that is whole', () => {
    const whole = withAnswerChunk(half, '的', true);
    // An answer to the core's regeneration becomes the one to return to even without its end,
    // unlike one that the user asked for.
    const more = withAnswerChunk(supplemented(whole), '更新的', true, false);
    const failed = [whole, more].map((round) => withAnswerError(withManualRegenerate(round), ''));
    expect(failed).toMatchObject([{ answer: '新的' }, { answer: '更新的' }]);
  });
});

// No correction was made here, so the better hearing is the same question that `旧` answered. Only
// once the core adds to it do the two differ, and `answeredQuestion` has to name the better
// hearing.
test('a question that is put right while it is answered anew is so for the old answer, too', () => {
  const asked = withQuestionUpdate(withManualRegenerate(answered), '听准了的');
  expect(withAnswerError(asked, '失败').answeredQuestion).toBeUndefined();
  expect(withAnswerError(supplemented(asked), '失败').answeredQuestion).toBe('听准了的');
});

// The correction holds against plain updates until the core's regeneration, which hands the
// question back to what is heard.
test('words that were heard before a correction don’t replace it, those that come later do', () => {
  const corrected = withManualRegenerate(answered, '改过的');
  expect(withQuestionUpdate(corrected, '听到的').question).toBe('改过的');
  const more = supplemented(corrected);
  expect([more, withQuestionUpdate(more, '问，还有吗')].map(({ question }) => question)).toEqual([
    '问，还有呢',
    '问，还有吗',
  ]);
});

// With no earlier answer a skip gives undefined instead of a round, even where words had been
// written.
test('a first answer has nothing to go back to', () => {
  expect(withAnswerSkipped(streaming)).toBeUndefined();
  expect(withAnswerSkipped(supplemented({ ...streaming, answer: '' }))).toBeUndefined();
  const failed = withAnswerError(streaming, '失败');
  expect(failed).toMatchObject({ answer: '失败', errored: true, isAnswering: false });
  // The text of a failure isn't an answer to bring back, so the second failure shows as one.
  expect(withAnswerError(withManualRegenerate(failed), '又失败').errored).toBe(true);
  // `toBe` asks for the same object: a chunk after the failure changes nothing.
  expect(withAnswerChunk(failed, '迟到', true)).toBe(failed);
});

test.each(['', ' \n', '\u200B'])('a first answer that is only %j has failed', (blank) => {
  const asked = { ...streaming, answer: '' };
  const half = withAnswerChunk(asked, blank, false);
  // Three ways to a blank round: still running, failed, and extended by the core. Each is then
  // asked anew by the user and ends blank again.
  const ends = [half, withAnswerError(half, '断了'), supplemented(half)].map((round) =>
    withAnswerChunk(withManualRegenerate(round), blank, true),
  );
  const failed = { answer: '[AI 暂不可用]', errored: true, isAnswering: false };
  // The fourth one ends without the user asking anew.
  expect([...ends, withAnswerChunk(supplemented(half), blank, true)]).toMatchObject(
    Array(4).fill({ ...failed, failureReason: 'server' }),
  );
  expect(ends.map(readableAnswer)).toEqual(['', '', '']);
});

test('what was written before an answer broke off can be read until there is more', () => {
  const half = withAnswerChunk({ ...streaming, answer: '' }, '先用幂等键', false);
  const failed = withAnswerError(half, '断了');
  // `先` is shorter than the five characters that broke off, so those stay readable. `去重` is
  // shorter too, but whole, and so replaces them.
  const again = withAnswerChunk(withManualRegenerate(failed), '先', false);
  const failedAgain = withAnswerError(again, '又断了');
  const whole = withAnswerChunk(withManualRegenerate(failedAgain), '去重', true);
  expect([half, failed, again, failedAgain, whole].map(readableAnswer)).toEqual([
    ...Array(4).fill('先用幂等键'),
    '去重',
  ]);
  // Blocked text must not stay readable.
  expect(readableAnswer(withAnswerError(half, '不合规', 'blocked'))).toBe('');
  // The broken-off text answered the old question, so a corrected one doesn't show it.
  expect(readableAnswer(withManualRegenerate(failed, '改过的问题'))).toBe('');
});

describe('knowledge patches', () => {
  const record = { qaId: 'qa', answerRevisionId: 'r1', saved: true };
  const managed: QaRound = { ...answered, ...record, knowledgeManaged: true };
  // Naming the ids with undefined makes a patch clear them, which is how a round loses its record
  // while a new answer runs.
  const open = { qaId: undefined, answerRevisionId: undefined, saved: false, question: '服务端的' };
  const PATCHES = {
    STREAMING: { ...open, answer: '新', isAnswering: true, errored: false },
    CANCELED: { ...open, answer: '已取消', isAnswering: false, errored: true },
    FAILED: { ...open, answer: '未完成', isAnswering: false, errored: true },
    COMPLETED: { ...record, answerRevisionId: 'r2', answer: '新的', isAnswering: false },
  };
  // Revisions start at 1 again in each call, so a later `play` sends lower numbers than the round
  // holds. The expectations rely on the fold applying them all the same.
  const play = (start: QaRound, ...phases: (keyof typeof PATCHES)[]) =>
    phases.reduce(
      (round, phase, index) =>
        withKnowledgePatch(round, { ...PATCHES[phase], knowledgeRevision: index + 1 }, phase),
      start,
    );

  test('never replace a question that was heard', () => {
    expect(play(withQuestionUpdate(streaming, '听到的'), 'STREAMING').question).toBe('听到的');
    expect(play(streaming, 'STREAMING').question).toBe('服务端的');
  });

  test('of an answer that broke off leave what it had said, unless that is blocked', () => {
    // The patch puts `未完成` in `answer`; the streamed `新` must survive beside it, and also through
    // a second failure without any words.
    const failed = play({ ...managed, answer: '' }, 'STREAMING', 'FAILED');
    expect([failed.answer, readableAnswer(failed)]).toEqual(['未完成', '新']);
    expect(readableAnswer(play(withManualRegenerate(failed), 'FAILED'))).toBe('新');
    const blocked = { ...PATCHES.FAILED, failureReason: 'blocked' } as const;
    expect(readableAnswer(withKnowledgePatch(failed, blocked, 'FAILED'))).toBe('');
    expect(readableAnswer(play(withManualRegenerate(failed), 'COMPLETED'))).toBe('新的');
  });

  test('of a regeneration by the core show nothing before they are complete', () => {
    // Neither the cancellation nor the new words end the wait or touch `旧`, yet the revision moves
    // on to 2.
    const waiting = play(supplemented(managed), 'CANCELED', 'STREAMING');
    expect(waiting).toMatchObject({ answer: '旧', awaitingRegen: true, knowledgeRevision: 2 });
    expect(play(waiting, 'FAILED')).toMatchObject({ ...keptOld, ...record });
    expect(play(waiting, 'COMPLETED')).toMatchObject({ answer: '新的', regenerated: true });
  });

  test('of a failed regeneration by the user bring the old answer back with its record', () => {
    const failed = play(withManualRegenerate(managed), 'STREAMING', 'FAILED');
    // The streaming patch had cleared the record, so it has to come back with the answer. The
    // revision doesn't go back with it.
    expect(failed).toMatchObject({ ...keptOld, ...record, errored: false, knowledgeRevision: 2 });
    // Patches that follow without a new request still find the old answer to return to, and a late
    // complete one wins and clears the failure.
    expect(play(failed, 'STREAMING', 'CANCELED')).toMatchObject({ ...keptOld, ...record });
    expect(play(failed, 'COMPLETED')).toMatchObject({ answer: '新的', regenerationFailed: false });
    // Once the core's version is complete, `新的` is the answer that the next failure brings back,
    // no longer `旧`.
    const more = supplemented(withManualRegenerate(managed));
    const whole = withManualRegenerate(play(more, 'CANCELED', 'COMPLETED'));
    expect(play(whole, 'FAILED')).toMatchObject({ ...keptOld, answer: '新的' });
  });
});
