/*
 * Tests the answer and expansion sessions against a played server, with no real network. The
 * helpers rounds and cards build a session from a list of replies, turn its updates into patches
 * and collect them, so the tests can assert on what would be shown as well as on the requests
 * sent. Replies are listed in the order in which the requests are expected, which makes the order
 * of calls within a test matter.
 */
import { describe, expect, test } from 'vitest';
import { KnowledgeAnswerSession } from './answer-session';
import { KnowledgeExpansionSession } from './expansion-session';
import { envelope, playedServer, refusal, streamOf } from './testing/played-server';
import { event, expansionStatus, id, OPERATION, QA, qa, REVISION, status } from './testing/records';
import { knowledgeAnswerPatch, knowledgeExpansionPatch } from './updates';

/**
 * A stream with a single state event, whose operation id is taken from the status itself so that
 * the two agree.
 */
const ended = (of: { operationId: string }) =>
  streamOf(event('state', { operationId: of.operationId, status: of }));

describe('the answers of an interview', () => {
  function rounds(...replies: Response[]) {
    const { options, sent } = playedServer(...replies);
    const patches: ReturnType<typeof knowledgeAnswerPatch>[] = [];
    const session = new KnowledgeAnswerSession({
      ...options,
      onUpdate: (update) => patches.push(knowledgeAnswerPatch(update)),
    });
    return { session, patches, requests: () => sent.map(({ request }) => request) };
  }

  test('an unconfirmed one is read again and never made twice, whatever is asked', async () => {
    const stored = status('COMPLETED', { qa: qa({ questionText: '存下的问法' }) });
    const { session, patches, requests } = rounds(refusal(502), envelope(stored));
    // Two calls for the same round overlap, and two more follow. The 502 leaves the outcome
    // unknown, so the one further request has to be a GET for the same operation and not a second
    // POST.
    await Promise.all([session.answer(1, '问', 'voice'), session.answer(1, '问', 'voice', true)]);
    await session.answer(1, '问', 'manual', true);
    await session.answer(1, '问', 'manual');
    expect(requests()).toEqual(['POST /generations', `GET /generations/${OPERATION}`]);
    // The second patch shows an error because nothing is confirmed yet; the third clears it with
    // the stored answer, whose question replaces the one that was asked.
    expect(patches).toMatchObject([
      { knowledgeRevision: 1, isAnswering: true, errored: false, answer: '' },
      { knowledgeRevision: 2, isAnswering: false, errored: true, saved: false },
      { saved: true, errored: false, qaId: QA, answerRevisionId: REVISION, question: '存下的问法' },
    ]);
  });

  test('a finished one is replaced under its first source, and is heard no more', async () => {
    const failed = status('FAILED', { operationId: id(2) });
    const { session, patches } = rounds(ended(status()), ended(failed), envelope(status()));
    await session.answer(1, '问', 'voice');
    await session.answer(1, '新问', 'manual', true);
    // Recovers the first operation after its round has moved on to the second. The last patch must
    // still be that of id(2), with the source voice although the replacement was asked for as
    // manual.
    await session.recover(OPERATION);
    expect(patches.at(-1)).toMatchObject({
      operationId: id(2),
      question: '新问',
      sourceType: 'voice',
      answer: '回答未完成，请重试',
      qaId: undefined,
    });
  });

  test('a finished one without a word has failed', async () => {
    // A zero-width space is not whitespace to JavaScript's trim, so an answer made of it has
    // length 1 even when trimmed, yet has to count as empty.
    const { session, patches } = rounds(
      ended(status('COMPLETED', { qa: qa({ aiAnswer: '\u200B' }) })),
    );
    await session.answer(1, '问', 'voice');
    expect(patches.at(-1)).toMatchObject({
      errored: true,
      saved: false,
      answer: '回答未完成，请重试',
    });
  });

  test('a request that is refused leaves its round as it was', async () => {
    const { session } = rounds(ended(status()));
    await session.answer(1, '问', 'voice');
    // Compared after both refusals, to show that neither a blank question nor round 0 has touched
    // the stored round. Its revision is 2 after one finished answer.
    const before = session.state();
    await expect(session.answer(1, ' ', 'voice', true)).rejects.toThrow(
      'KNOWLEDGE_REQUEST_INVALID',
    );
    await expect(session.answer(0, '问', 'voice')).rejects.toThrow('KNOWLEDGE_ROUND_INVALID');
    expect(session.state()).toEqual(before);
    expect(before.updates).toMatchObject([{ roundNum: 1, revision: 2, question: '问' }]);
  });
});

describe('the expansions of an interview', () => {
  const input = { parentQaId: QA, conceptText: ' 幂等 ', action: 'example' } as const;

  function cards(...replies: Response[]) {
    const played = playedServer(...replies);
    const contents: string[] = [];
    const session = new KnowledgeExpansionSession({
      ...played.options,
      onUpdate: (update) => contents.push(knowledgeExpansionPatch(update).content),
    });
    return { ...played, session, contents };
  }

  test('a card keeps its one operation, and can’t be asked for something else', async () => {
    const { session, contents, sent } = cards(ended(expansionStatus()));
    // The second, identical call resolves without a request, hence the count of 1 below. The same
    // card under another round is a conflict, and a card id with a space in it is refused.
    await session.expand('card', 1, input);
    await session.expand('card', 1, input);
    await expect(session.expand('card', 2, input)).rejects.toThrow('EXPANSION_IDENTITY_CONFLICT');
    await expect(session.expand('a card', 1, input)).rejects.toThrow('EXPANSION_CARD_INVALID');
    expect([contents, sent.length]).toEqual([['', '展开'], 1]);
  });

  test('a result for other words than those sent is not shown', async () => {
    // The input has spaces around the concept too, but a result that repeats them is rejected, so
    // the words must have been sent without them.
    const { session, contents } = cards(ended(expansionStatus({ conceptText: ' 幂等 ' })));
    await session.expand('card', 1, input);
    expect(contents).toEqual(['', '结果尚未确认，请恢复原结果']);
  });

  test('a dismissed card is gone at once, but counts until the server has confirmed its end', async () => {
    const { session, contents, replies } = cards();
    // Not awaited, since no reply is queued for them. The cards go to rounds 1 to 50, so
    // dismissing round 1 concerns card-0 alone.
    for (let n = 0; n < 50; n++) void session.expand(`card-${n}`, n + 1, input);
    replies.push(refusal(502));
    await session.dismissRound(1);
    // Dismissal removes the card from the state, 50 to 49, without a further update. The 502 left
    // its cancellation unconfirmed, so it still fills a place and one more card is over the limit.
    expect([contents.length, session.state().updates.length]).toEqual([50, 49]);
    await expect(session.expand('more', 1, input)).rejects.toThrow('EXPANSION_CARD_LIMIT');
  });

  test('a card whose finished operation has been forgotten does not block its round for ever', async () => {
    // One reply for the first card and 50 for the loop, each with its own operation id.
    const finished = Array.from({ length: 51 }, (_, n) =>
      ended(expansionStatus({ operationId: id(n + 1) })),
    );
    const { session } = cards(...finished);
    await session.expand('first', 1, input);
    for (let n = 0; n < 50; n++) {
      await session.expand('later', 2, input);
      await session.dismiss('later');
    }
    await expect(session.dismissRound(1)).resolves.toBeUndefined();
  });
});
