import { describe, expect, test, vi } from 'vitest';
import { answerTo } from '../../../stand-ins/server/areas/answers-model';
import { eventStream, frame, json, raw } from '../../../stand-ins/server/replies';
import { type LiveInterview, liveInterview, until } from '../knowledge/testing/live-interview';
import {
  type AskedRound,
  generateAIAnswer,
  handleManualQuestion,
  regenerateRoundAnswer,
} from './answers';
import { detectVoiceQuestion } from './detect';

vi.mock('electron', () => ({}));

const ANSWER = 'POST /ai/generate-answer';
const GENERATION = 'POST /knowledge/interviews/{id}/generations';
const question = '那怎么保证同一个订单不会重复扣款？';
const round: AskedRound = { roundNum: 1, question, sourceType: 'voice' };
const stallsAfter = (after: number) =>
  ({ everyMs: 0, breakOff: { after, by: 'silence' } }) as const;

const chunk = (text: string, isEnd = false) => [
  'answer:chunk',
  { roundNum: 1, chunk: text, isEnd },
];
const error = (reason: string, message: string) => [
  'answer:error',
  { roundNum: 1, reason, message },
];
const shownText = ({ events }: LiveInterview) =>
  events('answer:chunk')
    .map((event) => event.chunk)
    .join('');
const hooksOf = ({ heard }: LiveInterview) => ({
  onRequest: () => heard.push(['hook', 'request']),
  onFirstChunk: () => heard.push(['hook', 'first chunk']),
  onSkipped: (kind: string) => heard.push(['hook', kind]),
});

describe('a plain answer', () => {
  test('arrives whole, even with its characters split, and ends with the time that it took', async () => {
    const run = await liveInterview();
    run.server.steer.next(ANSWER).stream({ everyMs: 0, splitCharacters: true });
    const answered = generateAIAnswer(run.road, { ...round, hooks: hooksOf(run) });
    await Promise.all([run.clock.advance(900), answered]);

    expect(shownText(run)).toBe(answerTo(question));
    expect(run.heard.slice(0, 3).map(([name]) => name)).toEqual(['hook', 'hook', 'answer:chunk']);
    expect(run.heard.filter(([name]) => name === 'hook')).toHaveLength(2);
    expect(run.heard.at(-1)?.[1]).toEqual({ roundNum: 1, chunk: '', isEnd: true, latencyMs: 900 });
    expect(run.requests()).toMatchObject([
      { headers: { 'x-qv-round': '1' }, body: { interviewId: run.id, questionText: question } },
    ]);
    expect([run.live.answerAborts.size, run.clock.waiting]).toEqual([0, 0]);
  });

  const said = frame({ chunk: '先' });
  const failing = (errorCode: string, message = '') =>
    eventStream([frame({ chunk: '不显示', errorCode, message }), said]);

  test.each([
    ['is blocked', failing('CONTENT_BLOCKED'), [error('blocked', '该内容不符合规范，已停止生成')]],
    ['fails', failing('UPSTREAM', '模型超时'), [error('server', '模型超时')]],
    [
      'is skipped',
      failing('ANSWER_DUPLICATE', '重'.repeat(100)),
      [['answer:skipped', { roundNum: 1, kind: 'duplicate', message: '重'.repeat(60) }]],
    ],
    [
      'runs out after some text',
      eventStream([said, 'data:{"chunk":"甲"}\ndata: [1]\ndata: {"chunk":"乙"}']),
      [chunk('先'), chunk('', true)],
    ],
    [
      'is a portal’s page',
      raw('text/html', '<h1>请登录</h1>'),
      [error('network', '[AI 暂不可用]')],
    ],
    ['is empty', raw('text/event-stream', ''), [error('network', '[AI 暂不可用]')]],
  ])('that %s ends with one event', async (_, reply, expected) => {
    const { server, road, heard } = await liveInterview();
    server.steer.next(ANSWER).answer(reply, { everyMs: 0 });
    await generateAIAnswer(road, round);
    expect(heard).toEqual(expected);
  });

  test.each([
    [401, 'SESSION_REPLACED', '已在别处登录', error('replaced', '已在别处登录')],
    [401, 'SESSION_REPLACED', 'replaced', error('replaced', '登录已过期')],
    [401, undefined, '令牌无效', error('auth', '登录已过期，请重新登录')],
    [429, undefined, 'slow down', error('busy', '操作较频繁，请稍后再试。')],
    [429, undefined, '今天用完了', error('quota', '今天用完了')],
    [429, 'ANSWER_LIMIT', 'used up', error('quota', '操作较频繁，请稍后再试。')],
    [503, 'CONTENT_BLOCKED', '正在排队', error('busy', '正在排队')],
    [400, 'CONTENT_BLOCKED', '不能回答', error('blocked', '不能回答')],
    [403, 'FORBIDDEN', '没有权限', error('network', '[AI 暂不可用]')],
  ])('that is refused with %i %s %s says why', async (status, errorCode, message, expected) => {
    const { server, road, heard } = await liveInterview();
    server.steer.next(ANSWER).answer(json({ errorCode, message }, { status }));
    await generateAIAnswer(road, round);
    expect(heard).toEqual(status === 401 ? [['login expired', errorCode], expected] : [expected]);
  });

  test('that falls silent for a minute fails, so that later rounds can be saved', async () => {
    const { server, road, heard, clock } = await liveInterview();
    server.steer.next(ANSWER).stream(stallsAfter(1));
    const answered = generateAIAnswer(road, round);
    await until(() => heard.length === 1);
    await Promise.all([clock.advance(60_000), answered]);
    expect(heard.at(-1)).toEqual(error('network', '[网络异常，参考回答生成失败]'));
  });

  test('that is skipped is told to the window first, which may get its round back at once', async () => {
    const run = await liveInterview();
    run.server.steer.next(ANSWER).answer(failing('QUESTION_INCOMPLETE'), { everyMs: 0 });
    await generateAIAnswer(run.road, { ...round, hooks: hooksOf(run) });
    expect(run.heard.slice(1)).toEqual([
      ['answer:skipped', { roundNum: 1, kind: 'incomplete', message: '' }],
      ['hook', 'incomplete'],
    ]);
  });

  test('stops without a word for a newer one of its round, and when the interview stops', async () => {
    const run = await liveInterview();
    run.server.steer.always(ANSWER).stream(stallsAfter(1));
    const first = generateAIAnswer(run.road, round);
    await until(() => run.heard.length === 1);
    regenerateRoundAnswer(run.road, { ...round, question: ' ' });
    regenerateRoundAnswer(run.road, { ...round, question: ' 你为什么离职？' });
    await first;
    await until(() => run.heard.length === 2);
    run.live.stop({});
    await until(() => run.requests().every(({ calledOff }) => calledOff));
    expect(run.heard).toEqual([chunk('关键'), chunk('现在')]);
  });

  test('to a typed question takes the next round; a blank one takes none', async () => {
    const { road, live, heard, events } = await liveInterview();
    live.nextRound();
    handleManualQuestion(road, '  ');
    handleManualQuestion(road, ` ${question} `);
    await until(() => events('answer:chunk').at(-1)?.isEnd);
    expect(heard[0]).toEqual([
      'question:new',
      { text: question, roundNum: 2, sourceType: 'manual' },
    ]);
  });
});

describe('a knowledge answer', () => {
  const phases = ({ events }: LiveInterview) => [
    ...new Set(
      events('knowledge-answer:update').map(
        ({ question, snapshot }) => `${question} ${snapshot.phase}`,
      ),
    ),
  ];

  test('streams as updates, and is stored by the server under the core’s round', async () => {
    const run = await liveInterview({ withKnowledge: true });
    await generateAIAnswer(run.road, { ...round, roundNum: 7, hooks: hooksOf(run) });

    const update = 'knowledge-answer:update';
    const order = ['hook', update, update, 'hook', update];
    expect(run.heard.slice(0, 5).map(([name]) => name)).toEqual(order);
    expect(run.server.areas.answers.rounds(run.id)).toMatchObject([
      { ...run.events(update).at(-1)?.snapshot.status?.qa, roundNumber: 7 },
    ]);
  });

  test('that runs is left alone by a regeneration, but cancelled when the question has changed', async () => {
    const run = await liveInterview({ withKnowledge: true });
    run.server.steer.next(GENERATION).stream(stallsAfter(2));
    void generateAIAnswer(run.road, { ...round, question: '甲' });
    await until(() => run.heard.length === 3);
    regenerateRoundAnswer(run.road, { ...round, question: '乙' });
    regenerateRoundAnswer(run.road, { ...round, question: '丙' }, { cancelInflight: true });
    await until(() => phases(run).includes('丙 COMPLETED'));
    expect(phases(run)).toEqual([
      ...['REQUESTING', 'STREAMING', 'CANCELING', 'CANCELED'].map((phase) => `甲 ${phase}`),
      ...['REQUESTING', 'STREAMING', 'COMPLETED'].map((phase) => `丙 ${phase}`),
    ]);
  });

  test('that can’t begin is an error of its round, but not once the interview is over', async () => {
    const { road, live, heard } = await liveInterview({ withKnowledge: true });
    await generateAIAnswer(road, { ...round, question: '长'.repeat(2001) });
    const late = generateAIAnswer(road, round);
    live.stop({});
    await late;
    expect(heard.filter(([name]) => name === 'answer:error')).toEqual([
      error('server', '知识库回答暂不可用，请稍后重试'),
    ]);
  });
});

describe('the question check', () => {
  const CHECK = 'POST /ai/detect-question';
  const skipped = { isQuestion: false, skipped: true };

  test.each([
    [json({ data: { isQuestion: true, refinedQuestion: null } }), { isQuestion: true }],
    [
      json({ isQuestion: true, refinedQuestion: '问' }),
      { isQuestion: true, refinedQuestion: '问' },
    ],
    [json({ isQuestion: 'yes' }), undefined],
    [json({ isQuestion: true }, { status: 403 }), undefined],
    [json({}, { status: 401 }), skipped],
  ])('reads reply %#', async (reply, verdict) => {
    const { server, road, heard, requests } = await liveInterview();
    server.steer.next(CHECK).answer(reply);
    expect(await detectVoiceQuestion(road, `先说${'问'.repeat(1000)} `)).toEqual(verdict);
    expect(requests()).toMatchObject([{ body: { text: '问'.repeat(1000) } }]);
    expect(heard).toEqual(reply.status === 401 ? [['login expired', undefined]] : []);
  });

  test('gives up after 2000 ms, and is skipped when another interview has begun', async () => {
    const { server, road, clock, begin } = await liveInterview();
    const outdated = detectVoiceQuestion(road, question);
    begin();
    expect(await outdated).toEqual(skipped);

    server.steer.next(CHECK).staySilent();
    const slow = detectVoiceQuestion(road, question);
    await clock.advance(2000);
    expect(await slow).toBeUndefined();
  });
});
