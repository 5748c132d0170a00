import { randomUUID } from 'node:crypto';
import { describe, expect, test, vi } from 'vitest';
import type { ExpandConceptRequest } from '#shared/questions/events';
import { expansionOf } from '../../../stand-ins/server/areas/answers-model';
import { eventStream, frame, json } from '../../../stand-ins/server/replies';
import { liveInterview, until } from '../knowledge/testing/live-interview';
import { regenerateRoundAnswer } from './answers';
import { expansionPrompt } from './expansion-prompts';
import { handleExpandConcept } from './expansions';

vi.mock('electron', () => ({}));

const request: ExpandConceptRequest = {
  expansionId: 'exp-1',
  roundNum: 1,
  conceptText: '幂等',
  actionType: 'deep-dive',
};

test('the prompt has the context that there is, and the template for the person and the action', () => {
  const linesOf = (more: Partial<ExpandConceptRequest>) =>
    expansionPrompt({ ...request, ...more }).split('\n');
  expect(linesOf({ actionType: 'sing', conceptText: ' $& ' })[0]).toBe(
    '请以资深技术专家的视角，深入讲解「 $& 」。要求：',
  );
  const context = { questionContext: '问', answerContext: '答'.repeat(450) };
  const student = linesOf({ ...context, actionType: 'compare', answerDepth: 'student-intern' });
  expect([...student.slice(0, 4), student.at(-1)]).toEqual([
    '当前面试问题：问',
    `已有回答摘要：${'答'.repeat(300)}`,
    '',
    '请以在校生/应届生的视角,对比「幂等」与主要替代方案。要求:',
    '- 300-450 字',
  ]);
});

describe('a plain expansion', () => {
  test('streams into its card, and replies nothing', async () => {
    const { road, events } = await liveInterview();
    expect(await handleExpandConcept(road, request)).toBeUndefined();
    const chunks = events('expansion:chunk');
    expect(chunks.map(({ chunk }) => chunk).join('')).toBe(expansionOf('幂等'));
    expect(chunks.at(-1)).toEqual({ expansionId: 'exp-1', chunk: '', isEnd: true });
  });

  const stream = (...records: object[]) => eventStream(records.map((record) => frame(record)));
  const refusal = (status: number, message: string) => json({ message }, { status });
  const piece = (chunk: string) => ({ chunk, isEnd: false });
  const failed = (chunk: string) => ({ chunk, isEnd: true, errored: true });

  test.each([
    ['runs out after text', stream(piece('先')), [piece('先'), { chunk: '', isEnd: true }]],
    ['runs out without text', stream(), [failed('[生成失败]')]],
    [
      'ends without a word',
      stream(piece('\n'), { chunk: ' ', isEnd: true }),
      [piece('\n'), failed('[生成失败]')],
    ],
    [
      'brings only an error',
      stream({ errorCode: 'UPSTREAM', isEnd: true }),
      [failed('[生成失败]')],
    ],
    [
      'brings an error after text',
      stream(piece('先'), { errorCode: 'UPSTREAM' }, { isEnd: true }),
      [piece('先'), piece(''), failed('')],
    ],
    [
      'is blocked',
      stream(piece('先'), { errorCode: 'CONTENT_BLOCKED', message: '' }, piece('后')),
      [piece('先'), { ...failed('[该内容不符合规范，已停止生成]'), replace: true }],
    ],
    ['meets a lost login', refusal(401, '令牌无效'), [failed('[登录已过期，请重新登录]')]],
    ['meets a limit', refusal(429, 'slow down'), [failed('[操作较频繁，请稍后再试。]')]],
    ['meets a busy server', refusal(503, '正在排队'), [failed('[正在排队]')]],
    ['meets a busy server that speaks English', refusal(503, 'busy'), [failed('[生成失败]')]],
    ['is forbidden', refusal(403, '没有权限'), [failed('[生成失败]')]],
  ])('that %s ends its card as it went', async (_, reply, expected) => {
    const { server, road, events } = await liveInterview();
    server.steer.next('POST /ai/expand-concept').answer(reply, { everyMs: 0 });
    await handleExpandConcept(road, request);
    expect(events('expansion:chunk')).toEqual(
      expected.map((e) => ({ expansionId: 'exp-1', ...e })),
    );
  });

  test('that loses its connection says so', async () => {
    const { server, road, events } = await liveInterview();
    server.steer.next('POST /ai/expand-concept').cut();
    await handleExpandConcept(road, request);
    expect(events('expansion:chunk')).toMatchObject([failed('[处理失败]')]);
  });
});

describe('a knowledge expansion', () => {
  const REVISION = 'GET /knowledge/interviews/{id}/answers/{qa}/revisions/{rev}';

  async function answered() {
    const run = await liveInterview({ withKnowledge: true });
    const { status } = await run.knowledge.answers().answer(1, '怎么避免重复扣款？', 'voice');
    const parent = {
      parentQaId: status?.qa?.id,
      parentAnswerRevisionId: status?.qa?.answerRevisionId,
    };
    const expand = (more: Partial<ExpandConceptRequest> = {}) =>
      handleExpandConcept(run.road, { ...request, ...parent, ...more });
    const asked = () =>
      run.requests().map(({ request }) => /generations|expansions|revisions/.exec(request)?.[0]);
    return { ...run, expand, asked };
  }

  test('runs on the answer in hand, or on the server’s when the core has lost it', async () => {
    const { expand, begin, asked, events } = await answered();
    expect(await expand({ conceptText: ' 幂等 ' })).toBe(true);
    begin();
    expect(await expand({ expansionId: 'exp-2' })).toBe(true);
    expect(asked()).toEqual(['generations', 'expansions', 'revisions', 'expansions']);
    expect(events('knowledge-expansion:update').at(-1)).toMatchObject({
      cardId: 'exp-2',
      snapshot: { phase: 'COMPLETED', status: { conceptText: '幂等' } },
    });
  });

  test('is refused for words that the current answer does not hold, and begins nothing', async () => {
    const { expand, knowledge, asked } = await answered();
    const refused = [
      await expand({ conceptText: '区块链' }),
      await expand({ actionType: 'sing' }),
      await expand({ parentAnswerRevisionId: undefined }),
      await expand({ parentAnswerRevisionId: randomUUID() }),
    ];
    await knowledge.answers().answer(1, '怎么避免重复扣款？', 'voice', true);
    expect([...refused, await expand()]).toEqual([false, false, false, false, false]);
    expect(asked()).not.toContain('expansions');
  });

  test('is refused when its parent takes ten seconds, or its card is closed meanwhile', async () => {
    const { expand, begin, server, clock, knowledge } = await answered();
    begin();
    server.steer.always(REVISION).staySilent();
    const [closed, slow] = [expand(), expand({ expansionId: 'exp-2' })];
    await knowledge.dismissExpansion('exp-1');
    expect(await closed).toBe(false);
    await clock.advance(10_000);
    expect(await slow).toBe(false);
  });

  test('goes with its answer when that is regenerated', async () => {
    const { expand, road, knowledge, asked } = await answered();
    await expand();
    regenerateRoundAnswer(road, { roundNum: 1, question: '换个问法', sourceType: 'manual' });
    await until(() => asked().length === 3);
    expect(knowledge.expansionState().updates).toEqual([]);
  });
});
