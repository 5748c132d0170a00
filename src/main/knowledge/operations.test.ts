import { randomUUID } from 'node:crypto';
import { fsyncSync, mkdirSync, readdirSync, writeSync } from 'node:fs';
import { describe, expect, test, vi } from 'vitest';
import { bindEndpoints } from '#shared/api/call';
import { savedAnswerEndpoints } from '#shared/endpoints/answers';
import { knowledgeAnswerPatch } from '#shared/knowledge/answers/updates';
import {
  applyKnowledgeScreenshotUpdate,
  type KnowledgeScreenshotViewState,
  knowledgeScreenshotAnswerPatch,
} from '#shared/screenshot/knowledge-state';
import { newCue } from '../../../stand-ins/server/steering';
import { liveInterview, until } from './testing/live-interview';

vi.mock('electron', () => ({}));
// Spying on the whole module would also spy on the streams of every file that shares the process.
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>();
  const { fsyncSync, mkdirSync, writeSync } = fs;
  return {
    ...fs,
    fsyncSync: vi.fn(fsyncSync),
    mkdirSync: vi.fn(mkdirSync),
    writeSync: vi.fn(writeSync),
  };
});

const GENERATION = 'POST /knowledge/interviews/{id}/generations';
const question = '怎么避免重复扣款？';
const stalls = { everyMs: 0, breakOff: { after: 2, by: 'silence' } } as const;
const withKnowledge = () => liveInterview({ withKnowledge: true });

test('without knowledge there is nothing to list and nothing to act on', async () => {
  const { knowledge, requests } = await liveInterview();
  expect(knowledge.answerState()).toEqual({ pendingOperationIds: [], updates: [] });
  await expect(knowledge.recoverAnswer(randomUUID())).rejects.toThrow(
    'KNOWLEDGE_OPERATION_INVALID',
  );
  expect(requests()).toEqual([]);
});

test('an answer that outlives its context is found again, read from the server, and not made twice', async () => {
  const { knowledge, server, serverClock, heard, begin, requests } = await withKnowledge();
  server.steer.next(GENERATION).stream(stalls);
  const answering = knowledge.answers().answer(1, question, 'voice');
  await until(() => heard.length === 3);
  begin();
  await expect(answering).rejects.toThrow('KNOWLEDGE_SCOPE_CHANGED');

  const [operationId = ''] = knowledge.answerState().pendingOperationIds;
  expect(await knowledge.recoverAnswer(operationId)).toMatchObject({ phase: 'RECOVERABLE' });
  await serverClock.advance(5000);
  expect(await knowledge.recoverAnswer(operationId)).toMatchObject({
    phase: 'COMPLETED',
    status: { qa: { questionText: question } },
  });
  begin();
  expect(knowledge.answerState().pendingOperationIds).toEqual([]);
  expect(requests().filter(({ request }) => request.startsWith('POST'))).toHaveLength(1);
  expect(heard).toHaveLength(3);
});

test('an answer that never reached the server is closed there, so that it can’t begin late', async () => {
  const { knowledge, server, events } = await withKnowledge();
  server.steer.next(GENERATION).cut();
  const { operationId } = await knowledge.answers().answer(1, question, 'voice');
  await knowledge.cancelAnswer(operationId);
  expect(
    events('knowledge-answer:update').map((update) => knowledgeAnswerPatch(update).answer),
  ).toEqual(['', '结果尚未确认，请点击重试读取原结果', '', '回答已取消']);
  expect(knowledge.answerState().pendingOperationIds).toEqual([]);
});

test.each(['502', '429', 'a cut line'])(
  'a question whose first request met %s is answered at the next try',
  async (trouble) => {
    const { knowledge, server, events } = await withKnowledge();
    const first = server.steer.next(GENERATION);
    if (Number(trouble)) first.refuse(Number(trouble));
    else first.cut();
    await knowledge.answers().answer(1, question, 'voice');
    server.steer.next('*').refuse(503);
    await knowledge.answers().answer(1, question, 'manual', true);
    await knowledge.answers().answer(1, question, 'manual', true);

    const phases = events('knowledge-answer:update').map(({ snapshot }) => snapshot.phase);
    const unconfirmed = ['REQUESTING', 'RECOVERABLE', 'RECOVERABLE'];
    expect(phases.slice(0, 5)).toEqual([...unconfirmed, 'REQUESTING', 'STREAMING']);
    expect(phases.at(-1)).toBe('COMPLETED');
    expect(knowledge.answerState().pendingOperationIds).toEqual([]);
  },
);

test('a corrected question gets its own answer, whatever became of the one before', async () => {
  const { id, knowledge, server, events } = await withKnowledge();
  const corrected = '你为什么离职？';
  server.steer.next(GENERATION).stream({ everyMs: 0, breakOff: { after: 2, by: 'cut' } });
  await knowledge.answers().answer(1, question, 'voice');
  server.steer.next('*').refuse(503);
  const correct = () => knowledge.answers().answer(1, corrected, 'manual', true);
  await expect(correct()).rejects.toThrow('KNOWLEDGE_CANCELLATION_UNCONFIRMED');
  const before = events('knowledge-answer:update').length;
  await correct();

  const since = events('knowledge-answer:update').slice(before);
  expect(new Set(since.map((update) => update.question))).toEqual(new Set([corrected]));
  expect(server.areas.answers.rounds(id)).toMatchObject([
    {
      roundNumber: 1,
      questionText: corrected,
      aiAnswer: since.at(-1)?.snapshot.status?.qa?.aiAnswer,
    },
  ]);
});

test.each([
  ['make a folder for', mkdirSync],
  ['write', writeSync],
  ['flush', fsyncSync],
])(
  'a disk too full to %s its marker does not keep an answer from its question',
  async (_, call) => {
    const { knowledge, server, serverClock, root } = await withKnowledge();
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    vi.mocked(call).mockImplementationOnce((): never => {
      throw new Error('ENOSPC: no space left on device');
    });
    server.steer.next(GENERATION).dropReply();
    const { operationId } = await knowledge.answers().answer(1, question, 'voice');
    const left = readdirSync(root, { recursive: true, encoding: 'utf8' });
    expect(left.filter((name) => name.endsWith('.pending'))).toEqual([]);
    expect(warn).toHaveBeenCalledOnce();

    await serverClock.advance(5000);
    expect((await knowledge.recoverAnswer(operationId)).phase).toBe('COMPLETED');
  },
);

test('pages can read the revisions and sources of what was stored', async () => {
  const { knowledge, road, token, id } = await withKnowledge();
  const api = bindEndpoints(savedAnswerEndpoints, road.server(token));
  const first = (await knowledge.answers().answer(1, question, 'voice')).status?.qa;
  const { id: qaId = '', answerRevisionId: revisionId = '' } = first ?? {};
  const input = { parentQaId: qaId, conceptText: '幂等', action: 'example' } as const;
  const { status } = await knowledge.expansions().expand('card', 1, input);
  await knowledge.answers().answer(1, '你为什么离职？', 'voice', true);

  expect(await api.getAnswerRevision(id, qaId, revisionId)).toMatchObject({
    qa: first,
    isCurrent: false,
  });
  expect((await api.getAnswerRevisions(id, qaId, 2)).revisions).toMatchObject([{ id: revisionId }]);
  await expect(api.getAnswerRevisions(id, qaId, 0)).rejects.toThrow('ANSWER_CURSOR_INVALID');
  expect([
    await api.getAnswerSources(id, qaId, revisionId),
    await api.getAnswerSources(id, qaId, null),
    await api.getExpansionSources(id, status?.expansion?.id ?? ''),
  ]).toMatchObject([{ revisionId }, { revisionId: null }, { expansionId: status?.expansion?.id }]);
});

test('a lost login is reported with its reason', async () => {
  const { knowledge, server, heard } = await withKnowledge();
  server.steer.next(GENERATION).refuse(401, { errorCode: 'SESSION_REPLACED' });
  await knowledge.answers().answer(1, question, 'voice');
  expect(heard).toContainEqual(['login expired', 'SESSION_REPLACED']);
});

describe('a screenshot', () => {
  const UPLOAD = 'POST /knowledge/interviews/{id}/screenshots';
  const GENERATE = 'POST /knowledge/interviews/{id}/screenshots/{op}/generation';
  const FAILED = 'KNOWLEDGE_SCREENSHOT_RECOVERY_REQUIRED';
  const image = new Uint8Array([1, 2, 3]);
  const op = randomUUID();

  async function floatingWindow() {
    const run = await withKnowledge();
    const views = () => {
      let view: KnowledgeScreenshotViewState | undefined;
      return run.events('knowledge-screenshot:update').flatMap((update) => {
        view = applyKnowledgeScreenshotUpdate(view, update, run.id);
        return view ?? [];
      });
    };
    const phases = () =>
      views()
        .map(({ phase }) => phase)
        .filter((phase, at, all) => phase !== all[at - 1]);
    async function choose() {
      await run.knowledge.uploadScreenshot(op, image);
      await run.knowledge.selectScreenshot(op, 'q2');
    }
    return { ...run, views, phases, choose };
  }

  test('is chosen from and answered, and the next question does not take its round number', async () => {
    const { knowledge, live, choose, phases, views } = await floatingWindow();
    await knowledge.answers().answer(live.nextRound(), question, 'voice');
    await choose();
    expect(knowledge.screenshotState().pendingOperationIds).toEqual([op]);
    await knowledge.generateScreenshot(op);

    expect(phases()).toEqual(['SELECTING', 'READY', 'ANSWERING', 'COMPLETED']);
    const [streamed, completed] = views().slice(-2);
    expect(completed && knowledgeScreenshotAnswerPatch(completed)).toMatchObject({
      roundNum: 2,
      question: '如何保证支付接口的幂等？',
      answer: streamed?.provisionalText,
    });
    expect([live.nextRound(), knowledge.screenshotState().pendingOperationIds]).toEqual([3, []]);
  });

  test('leaves its round number alone to a question that is asked while it is answered', async () => {
    const { knowledge, live, server, serverClock, choose, phases } = await floatingWindow();
    await choose();
    server.steer.next(GENERATE).stream(stalls);
    knowledge.generateScreenshot(op).catch(() => {});
    await until(() => phases().includes('ANSWERING'));
    const asked = live.nextRound();
    await serverClock.advance(10_000);
    expect([await knowledge.recoverScreenshot(op), asked]).toMatchObject([
      { answer: { qa: { roundNumber: 1 } } },
      2,
    ]);
  });

  test('that a question overtakes on its way leaves its later number alone too', async () => {
    const { knowledge, live, server, serverClock, id, choose, phases, requests } =
      await floatingWindow();
    const ask = () => knowledge.answers().answer(live.nextRound(), question, 'voice');
    await choose();
    server.steer.next(GENERATE).after(100).stream(stalls);
    knowledge.generateScreenshot(op).catch(() => {});
    await until(() => requests().at(-1)?.request.endsWith('/generation'));
    await ask();
    await serverClock.advance(100);
    await until(() => phases().includes('ANSWERING'));
    await ask();
    await serverClock.advance(10_000);
    expect(server.areas.answers.rounds(id)).toMatchObject([
      { roundNumber: 2, sourceType: 'voice' },
      { roundNumber: 3, sourceType: 'screenshot' },
      { roundNumber: 4, sourceType: 'voice' },
    ]);
  });

  test('found again after a restart keeps its round number from the next question', async () => {
    const { knowledge, live, server, serverClock, choose, phases, begin } = await floatingWindow();
    await knowledge.answers().answer(live.nextRound(), question, 'voice');
    await choose();
    server.steer.next(GENERATE).stream(stalls);
    knowledge.generateScreenshot(op).catch(() => {});
    await until(() => phases().includes('ANSWERING'));
    live.stop({});
    begin();
    await serverClock.advance(10_000);
    expect(await knowledge.recoverScreenshot(op)).toMatchObject({
      answer: { qa: { roundNumber: 2 } },
    });
    expect(live.nextRound()).toBe(3);
  });

  test('answered again is known under its new revision only', async () => {
    const { knowledge, choose, events } = await floatingWindow();
    await choose();
    const { id: qaId = '', answerRevisionId = '' } =
      (await knowledge.generateScreenshot(op)).qa ?? {};
    expect(knowledge.screenshotAnswer(qaId, answerRevisionId)).toBeDefined();

    const input = { qaId, expectedAnswerRevisionId: answerRevisionId };
    const { status } = await knowledge.generateScreenshotRetry(input);
    await knowledge.recoverScreenshot(op);
    expect(knowledge.screenshotAnswer(qaId, answerRevisionId)).toBeUndefined();
    expect(knowledge.screenshotAnswer(qaId, status?.qa?.answerRevisionId)).toEqual(status?.qa);
    expect(events('knowledge-screenshot-retry:update').at(-1)?.snapshot.phase).toBe('COMPLETED');
  });

  test('of the wrong size is refused before anything is told; one without a question ends at once', async () => {
    const { knowledge, server, phases } = await floatingWindow();
    for (const size of [0, 5_242_881]) {
      const upload = knowledge.uploadScreenshot(op, new Uint8Array(size));
      await expect(upload).rejects.toThrow('KNOWLEDGE_UPLOAD_INVALID');
    }
    server.areas.knowledgeAnswers.recognizeNext([]);
    await knowledge.uploadScreenshot(op, image);
    expect([phases(), knowledge.screenshotState().pendingOperationIds]).toEqual([
      ['NO_QUESTION'],
      [],
    ]);
  });

  test('whose answer is blocked takes back what it had shown', async () => {
    const { knowledge, server, choose, views } = await floatingWindow();
    await choose();
    server.areas.knowledgeAnswers.blockNext();
    await expect(knowledge.generateScreenshot(op)).rejects.toThrow(FAILED);
    expect(views().slice(-2)).toMatchObject([
      { phase: 'ANSWERING', provisionalText: expect.stringContaining('关键') },
      { phase: 'RECOVERABLE', provisionalText: '' },
    ]);
  });

  test.each([
    ['arrives', 'SELECTING'],
    ['is called off', 'CANCELED'],
  ])('is waited for by whoever looks, from its capture on, until it %s', async (end, phase) => {
    const { knowledge, server, phases } = await floatingWindow();
    const [fileIsRead, arrival] = [newCue(), newCue()];
    server.steer.next(UPLOAD).until(arrival).work();
    const upload = () => knowledge.uploadScreenshot(op, image).then(() => {});
    knowledge.expectScreenshot(
      op,
      fileIsRead.given.then(upload).catch(() => {}),
    );
    const looks = [knowledge.recoverScreenshot(op)];
    fileIsRead.give();
    await until(() => knowledge.screenshotState().pendingOperationIds.length > 0);
    looks.push(knowledge.recoverScreenshot(op));

    if (end === 'is called off') await knowledge.cancelScreenshot(op);
    else arrival.give();
    await Promise.all(looks);
    expect(phases()).toEqual([phase]);
  });

  test.each(['cancelScreenshot', 'recoverScreenshot'] as const)(
    'whose upload was lost is pending until %s closes it, and gets no answer then',
    async (close) => {
      const { knowledge, server, phases } = await floatingWindow();
      server.steer.next(UPLOAD).cut();
      await expect(knowledge.uploadScreenshot(op, image)).rejects.toThrow(FAILED);
      expect(knowledge.screenshotState().pendingOperationIds).toEqual([op]);
      await knowledge[close](op);
      await expect(knowledge.generateScreenshot(op)).rejects.toThrow(FAILED);
      expect(phases()).toEqual(['RECOVERABLE', 'CANCELED']);
      expect(knowledge.screenshotState().pendingOperationIds).toEqual([]);
    },
  );

  test.each([
    ['a newer request', ['ANSWERING', 'CANCELED']],
    ['the stop of the interview', ['ANSWERING']],
    ['its time limit', ['ANSWERING', 'RECOVERABLE']],
  ])('whose stream is ended by %s goes through %j', async (by, expected) => {
    const { knowledge, server, live, clock, choose, phases } = await floatingWindow();
    await choose();
    server.steer.next(GENERATE).stream(stalls);
    const failure = expect(knowledge.generateScreenshot(op)).rejects.toThrow(FAILED);
    await until(() => phases().includes('ANSWERING'));
    if (by === 'a newer request') await knowledge.cancelScreenshot(op);
    else if (by === 'its time limit') await clock.advance(65_000);
    else live.stop({});
    await failure;
    expect(phases().slice(2)).toEqual(expected);
  });
});
