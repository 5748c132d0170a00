/*
 * Drives a generation client against a played server with scripted replies and a clock that the
 * test moves by hand. The helper records the requests sent and a line for each change that the
 * client publishes. The tests then compare phases, provisional text and journal entries after a
 * stream, a recovery, a cancellation or a disposal. A journal entry may go only when the outcome
 * is settled, so many cases end by looking there.
 */
import { expect, test } from 'vitest';
import { KnowledgeGenerationClient } from './clients';
import { envelope, playedServer, refusal, streamOf } from './testing/played-server';
import { event, id, OPERATION, proof, status } from './testing/records';

const accepted = event('accepted');
const delta = (sequence: number, text: string, more = {}) =>
  event('delta', { sequence, text, ...more });
const state = (...of: Parameters<typeof status>) => event('state', { status: status(...of) });
/**
 * The defaults are what the client demands of a failure it believes; a row below turns
 * `readStatus` off to break that.
 */
const failed = (more: object) =>
  event('error', { code: 'ANSWER_GENERATION_FAILED', readStatus: true, ...more });
/**
 * `canceled` follows the state unless `more` overrides it, which is how the contradictory receipt
 * is made.
 */
const receipt = (of: string, more = {}) =>
  envelope({ operationId: OPERATION, state: of, canceled: of === 'CANCELED', ...more });
/**
 * A function, because the body of a Response can be read only once and several tests need one.
 */
const closed = () => receipt('CANCELED', { unaccepted: proof('TEXT') });

function answering(...replies: Response[]) {
  const played = playedServer(...replies);
  const changes: string[] = [];
  const client = new KnowledgeGenerationClient({
    ...played.options,
    // Trimmed, so that a change without text is logged as its phase alone.
    onChange: ({ phase, provisionalText }) => changes.push(`${phase} ${provisionalText}`.trim()),
  });
  return { ...played, client, changes, ask: () => client.begin(' 问', 'voice', 4).completion };
}

test('an answer is journaled before it is asked for, streams, and leaves the journal when it is stored', async () => {
  const block = '\n\n【参考原文】\n- 「引」[K1]';
  const references = event('references', {
    sequence: 3,
    text: block,
    quotes: [{ label: 'K1', quote: '引' }],
  });
  const { ask, changes, sent, journal, clock } = answering(
    streamOf(accepted, delta(1, '甲'), delta(2, '乙'), references, state()),
  );
  expect((await ask()).status).toEqual(status());
  // The first STREAMING comes from the acceptance, before there is any text. The references add
  // their block like a piece of text, and completion empties it all.
  expect(changes).toEqual([
    'REQUESTING',
    'STREAMING',
    'STREAMING 甲',
    'STREAMING 甲乙',
    `STREAMING 甲乙${block}`,
    'COMPLETED',
  ]);
  // The operation must already be in the journal when its request goes out. The question keeps its
  // leading space, since it is sent as it was given.
  expect(sent).toMatchObject([
    {
      request: 'POST /generations',
      journaled: [OPERATION],
      init: {
        redirect: 'error',
        headers: { 'X-QV-Round': '4', 'X-Quorvel-Knowledge-Events': 'references-1' },
        body: `{"question":" 问","sourceType":"voice","operationId":"${OPERATION}"}`,
      },
    },
  ]);
  // Nothing waits on the clock any more: the two-minute timer was cleared when the stream ended.
  expect([journal.load(), clock.waiting]).toEqual([[], 0]);
});

// Each case follows an acceptance and piece 1, so the next number is 2 and a piece 3 skips one.
// Where a sound final state comes after the fault, it must not rescue the stream. The last row is
// blocked but lacks `readStatus: true`, so it isn't believed and the text stays.
test.each([
  ['ends too soon', []],
  ['is accepted twice', [accepted, state()]],
  ['skips a number', [delta(3, '乙'), state()]],
  ['brings an empty piece', [delta(2, ''), state()]],
  ['brings another generation’s text', [delta(2, '乙', { generationId: id(2) }), state()]],
  ['brings another operation’s text', [delta(2, '乙', { operationId: id(2) }), state()]],
  ['grows too long', [delta(2, '乙'.repeat(20_000)), state()]],
  ['ends with another generation', [state('COMPLETED', { generationId: id(2) })]],
  ['ends while the server still works', [state('DISPATCHED'), state()]],
  ['fails in an unknown way', [failed({ readStatus: false, errorCode: 'CONTENT_BLOCKED' })]],
])('a stream that %s leaves its text, and the operation to be recovered', async (_, rest) => {
  const { ask, journal } = answering(streamOf(accepted, delta(1, '甲'), ...rest));
  expect(await ask()).toMatchObject({ phase: 'RECOVERABLE', provisionalText: '甲' });
  expect(journal.load()).toEqual([OPERATION]);
});

// An empty message gives way to the fixed sentence, and one of 300 characters is cut to 200.
test.each([
  ['', '该内容不符合规范，已停止生成'],
  ['拒'.repeat(300), '拒'.repeat(200)],
])('a blocked answer takes its text back (%#)', async (message, blockedMessage) => {
  const { ask } = answering(
    streamOf(accepted, delta(1, '甲'), failed({ errorCode: 'CONTENT_BLOCKED', message })),
  );
  expect(await ask()).toMatchObject({ phase: 'RECOVERABLE', provisionalText: '', blockedMessage });
});

test('a stream has two minutes and a recovery ten seconds, and only one request runs at a time', async () => {
  const { ask, client, clock, changes } = answering();
  void ask();
  await clock.advance(119_999);
  // One millisecond before its limit the stream still runs, and a recovery may not push it aside.
  await expect(client.recover(OPERATION)).rejects.toThrow('KNOWLEDGE_RECOVERY_UNAVAILABLE');
  await clock.advance(1);
  void client.recover(OPERATION);
  await clock.advance(10_000);
  // A recovery doesn't announce its start, so the two RECOVERABLE entries are the two time limits
  // running out.
  expect(changes).toEqual(['REQUESTING', 'RECOVERABLE', 'RECOVERABLE']);
});

// Both rows get the same proof. It is refused in the second, because the stream had already named
// a generation.
test.each([
  ['was never accepted', refusal(502), 'CANCELED'],
  ['was seen to be accepted', streamOf(accepted), 'RECOVERABLE'],
])('the proof that it was closed, for an operation that %s', async (_, first, phase) => {
  const { ask, client } = answering(first, refusal(404), closed());
  await ask();
  expect((await client.recover(OPERATION)).phase).toBe(phase);
});

// A last POST means that the client asked the server to close the operation. The plain 404 of a
// router isn't the server's own word that the operation is unknown, so the client stops after its
// first look.
test.each([
  ['was never accepted is closed', refusal(502), refusal(404), 'POST'],
  ['was accepted is left alone', streamOf(accepted), refusal(404), 'GET'],
  [
    'a router kept from the look is left alone',
    refusal(502),
    new Response('404 page not found', { status: 404 }),
    'GET',
  ],
])('an operation that %s where a look finds nothing of it', async (_, first, look, last) => {
  const { ask, client, sent } = answering(first, look, refusal(404), closed());
  await ask();
  await client.recover(OPERATION);
  expect(sent.at(-1)?.request.split(' ')[0]).toBe(last);
});

// A receipt without a proof of non-acceptance, as for COMPLETED, makes the client fetch the status
// with a second call, hence the two replies.
test.each([
  ['comes in time', [closed()], 'CANCELED'],
  ['comes too late', [receipt('COMPLETED'), envelope(status())], 'COMPLETED'],
  [
    'gets a receipt that contradicts itself',
    [receipt('CANCELED', { canceled: false })],
    'RECOVERABLE',
  ],
])('a cancellation that %s ends the stream and has the last word', async (_, later, phase) => {
  const { ask, client, replies, changes, journal } = answering();
  const streaming = ask();
  // Added only after the stream has been asked for, so that they answer the cancellation and the
  // stream stays open until it is aborted.
  replies.push(...later);
  await client.cancel(OPERATION);
  await streaming;
  // The stream that was pushed aside adds no RECOVERABLE of its own.
  expect(changes).toEqual(['REQUESTING', 'CANCELING', phase]);
  expect(journal.load()).toEqual(phase === 'RECOVERABLE' ? [OPERATION] : []);
});

test('with fifty operations pending no other begins; a disposed client keeps them for the next', async () => {
  const { ask, client, journal, sent } = answering();
  // The handler is attached at once, since all fifty completions are going to reject when the
  // client is disposed.
  const running = Array.from({ length: 50 }, () => ask().catch((error: Error) => error.message));
  // Thrown by the call itself and not through a completion, so no fifty-first request or journal
  // entry comes of it.
  expect(ask).toThrow('KNOWLEDGE_RECOVERY_REQUIRED');
  client.dispose();
  expect(new Set(await Promise.all(running))).toEqual(new Set(['KNOWLEDGE_SCOPE_CHANGED']));
  expect(ask).toThrow('KNOWLEDGE_SCOPE_CHANGED');
  expect([sent.length, journal.load().length]).toEqual([50, 50]);
});
