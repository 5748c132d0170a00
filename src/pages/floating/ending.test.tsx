import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import type { InterviewContext } from '#shared/interview/context';
import { newCue } from '../../../stand-ins/server/steering';
import { productEvents } from '../frame/api/product-events/product-events';
import type { FakeCore } from '../frame/testing/fake-core';
import { playServer } from '../frame/testing/server';
import { button, CONTEXT, openInterview } from './testing/open-interview';

type Told = { [Name in EventName]: [Name, ...EventArgs<Name>] }[EventName];

const END = /^interview:(drain|save-rounds|end)$/;
const { interviewId } = CONTEXT;

const server = await playServer();
beforeEach(() => server.steer.always('POST /interviews/{id}/qa').answer({}));

const dialog = () => screen.queryByRole('alertdialog')?.textContent;

async function end(): Promise<void> {
  await userEvent.click(button('结束'));
  await userEvent.click(button('结束面试'));
}

/** Gives what lets the core's save fail, which takes as long as that. */
function holdHandOver(core: FakeCore): () => void {
  let fail = (): void => {};
  core.answer(
    'interview:save-rounds',
    () => new Promise<number[]>((_, reject) => (fail = () => reject(new Error('QA_SAVE_PENDING')))),
  );
  return () => fail();
}

test('the end drains, hands over what is missing, and takes along what a firewall keeps or comes meanwhile', async () => {
  const { core, ask, tell, heard } = await openInterview();
  ask(1, '一');
  tell('answer:chunk', { roundNum: 1, chunk: '半', isEnd: false });
  ask(2, '二', '二答');
  ask(3, '三');
  core.answer('interview:save-rounds', () => {
    tell('quit:end-interview');
    tell('answer:chunk', { roundNum: 3, chunk: '迟', isEnd: false });
    return [2];
  });
  await end();
  const round = (roundNum: number, question: string, answer: string) => ({
    ...{ roundNum, question, answer, sourceType: 'voice' },
  });
  const kept = round(2, '二', '二答');
  await waitFor(() =>
    expect(heard(END)).toEqual([
      ['interview:drain', { interviewId }],
      ['interview:save-rounds', { interviewId, inflight: [round(1, '一', '半'), kept] }],
      ['interview:end', { inflight: [kept, round(3, '三', '迟')] }],
    ]),
  );
});

test('an answer that can’t be saved keeps the interview open once, and goes with the next end', async () => {
  const { core, ask, heard, toast, status, pass } = await openInterview();
  server.steer.always('POST /interviews/{id}/qa').refuse(500);
  const fail = holdHandOver(core);
  ask(1, '一', '答');
  await waitFor(() => expect(server.log.at(-1)?.status).toBe(500));
  await end();
  await pass(300);
  await waitFor(() => expect(heard(/save-rounds/)).toHaveLength(1));
  fail();
  await waitFor(() => expect(toast()).toContain('面试已保留'));
  expect(status()).toBe('还没结束 · 请再点「结束」');

  await end();
  expect(status()).toBe('已生成 · Q1');
  const inflight = [{ roundNum: 1, question: '一', answer: '答', sourceType: 'voice' }];
  await waitFor(() => expect(heard(END).at(-1)).toEqual(['interview:end', { inflight }]));
  expect(heard(/save-rounds/)).toHaveLength(1);
});

test('an end that cuts off a new answer hands over the whole one before it', async () => {
  const { ask, tell, heard } = await openInterview();
  // A round that is still open keeps the one after it from being saved.
  ask(1, '一');
  ask(2, '二', '整段');
  await userEvent.click(button('重新生成（本场）'));
  tell('answer:chunk', { roundNum: 2, chunk: '半', isEnd: false });
  await end();
  await waitFor(() =>
    expect(heard(END)[1]).toMatchObject([
      'interview:save-rounds',
      { inflight: [{ roundNum: 2, answer: '整段' }] },
    ]),
  );
});

test('a quit in the answer to a corrected question hands over the half one before it', async () => {
  const { ask, tell, heard } = await openInterview();
  ask(1, '一');
  ask(2, '密等');
  tell('answer:chunk', { roundNum: 2, chunk: '半', isEnd: true });
  await userEvent.dblClick(screen.getByText('密等'));
  await userEvent.keyboard('{Control>}a{/Control}幂等{Enter}');
  tell('quit:hand-over-rounds');
  const inflight = [{ roundNum: 2, question: '密等', answer: '半', sourceType: 'voice' }];
  expect(heard(/^quit:/)).toEqual([['quit:unsaved-rounds', { interviewId, inflight }]]);
});

test('an end whose hand-over fails goes on if this window’s own save has got through meanwhile', async () => {
  const { core, ask, tell, heard, pass } = await openInterview();
  const reply = newCue();
  server.steer.next('POST /interviews/{id}/qa').until(reply).answer({});
  ask(1, '一', '答');
  tell('question:text', { roundNum: 1, text: '第一' });
  const fail = holdHandOver(core);
  await end();
  await pass(15_000);
  await userEvent.click(button('结束'));
  reply.give();
  await waitFor(() => expect(dialog()).toContain('已回答 1 题'));
  fail();
  const inflight = [{ roundNum: 1, question: '第一', answer: '答', sourceType: 'voice' }];
  await waitFor(() => expect(heard(END).at(-1)).toEqual(['interview:end', { inflight }]));
});

test('two calls for the end make one; one that isn’t ready says so, and can be tried again', async () => {
  const { core, tell, heard, toast, pass } = await openInterview();
  core.answer('interview:drain', () => false);
  tell('quit:end-interview');
  tell('quit:end-interview');
  await pass();
  expect(heard(END)).toHaveLength(1);
  expect(toast()).toBe('转写或回答尚未完成收尾，面试已保留。请稍后再次点击结束。');

  core.answer('interview:drain', () => true);
  await end();
  await waitFor(() => expect(heard(END).at(-1)).toEqual(['interview:end', { inflight: [] }]));
});

test('while an end is held up, and after it has failed, nobody hears that the interviewer is silent or recognition comes back', async () => {
  const { core, tell, pass, toast } = await openInterview();
  const advice = () => document.querySelector('.qv-transcript-silence')?.textContent;
  const fail = holdHandOver(core);
  tell('question:new', { roundNum: 1, text: '问', sourceType: 'manual' });
  tell('answer:chunk', { roundNum: 1, chunk: '半', isEnd: false });
  await pass(89_000);
  tell('stt:status', { channel: 'interviewer', status: 'reconnecting' });
  await end();
  tell('audio:interviewer-frames', { flowing: false });
  await pass(10_000);
  expect(advice()).toBeUndefined();

  tell('stt:transcript', { type: 'drain', interviewId, generation: 1, token: 1 });
  fail();
  await pass();
  expect([advice(), toast()]).toEqual([undefined, expect.stringContaining('面试已保留')]);
  expect(screen.queryByText('语音识别重新连接中')).toBeNull();
});

test.each<[string, InterviewContext | null, ...Told[]]>([
  ['before any interview', null],
  ['after its expiry', CONTEXT, ['interview:expired', { reason: 'ended' }]],
  [
    'after an end that has failed',
    CONTEXT,
    ['stt:transcript', { type: 'drain', interviewId, generation: 1, token: 1 }],
  ],
])(
  '%s nothing would answer, so what is typed and what is read stay',
  async (_, context, ...news) => {
    const { ask, tell, heard, answer } = await openInterview((core) =>
      core.answer('interview:context', () => context),
    );
    ask(1, '问', '答');
    for (const [name, ...args] of news) tell(name, ...args);
    await userEvent.type(screen.getByRole('textbox'), '又问{Enter}');
    await userEvent.click(button('重新生成（本场）'));
    expect(screen.getByRole('textbox')).toHaveProperty('value', '又问');
    expect([answer(), heard(/ask|regenerate/)]).toEqual(['答', []]);
  },
);

test('an interview without a question reports how its sound went, before its window goes', async () => {
  const { core, pass } = await openInterview();
  const story: string[] = [];
  vi.spyOn(productEvents, 'track').mockImplementation((name) => void story.push(name));
  vi.spyOn(productEvents, 'flush').mockImplementation(async () => void story.push('sent'));
  onTestFinished(() => void vi.restoreAllMocks());
  core.answer('interview:end', () => {
    story.push('ended');
    return { duration: 90 };
  });
  await pass(90_000);
  await userEvent.click(button('知道了'));
  await end();
  await waitFor(() => expect(story).toContain('ended'));
  expect(story.filter((line) => line !== 'sent')).toEqual([
    'interview.sound_precheck',
    'interview.silence_hint_shown',
    'interview.silence_hint_action',
    'interview.sound_diagnostics',
    'interview.ended_without_questions',
    'ended',
  ]);
  // The queue also sends by its own clock, at any time.
  expect(story.at(story.indexOf('ended') - 1)).toBe('sent');
});

test('the question counts the saved rounds, and Enter goes on with the interview', async () => {
  const { ask, tell, pass, heard } = await openInterview();
  ask(1, '一', '答');
  ask(2, '二');
  for (const [requestId, qaId] of [['stored', 'qa'], ['ended early']] as const) {
    const capture = { thumbnailBase64: '', knowledge: false, interviewId: '' };
    tell('screenshot:captured', { ...capture, requestId });
    tell('screenshot:done', { requestId, ...(qaId && { qaId }) });
    await pass(1);
  }
  await userEvent.click(button('结束'));
  await waitFor(() => expect(dialog()).toContain('已回答 2 题'));
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  expect([dialog(), heard(END)]).toEqual([undefined, []]);
});

test('each question of the core’s about quitting gets one answer, unless it is withdrawn', async () => {
  const { tell, heard } = await openInterview();
  tell('quit:confirm', { id: 'a' });
  tell('quit:confirm', { id: 'b' });
  tell('quit:withdraw', { id: 'a' });
  expect(dialog()).toContain('要结束这场面试吗？');
  await userEvent.keyboard('{Escape}');
  tell('quit:confirm', { id: 'c' });
  tell('quit:withdraw', { id: 'c' });
  expect(dialog()).toBeUndefined();
  tell('quit:confirm', { id: 'd' });
  tell('interview:confirm-end');
  await userEvent.click(button('结束面试'));

  const said = heard(/^quit:/).map(([name, value]) =>
    [name, ...Object.values(value ?? {})].join(' '),
  );
  expect(said).toEqual([
    'quit:confirm-shown a',
    'quit:answer a false',
    'quit:confirm-shown b',
    'quit:answer b false',
    'quit:confirm-shown c',
    'quit:confirm-shown d',
    'quit:answer d true',
  ]);
  expect(heard(END)).toEqual([]);
});

test.each([
  { expiry: { reason: 'ended' }, rounds: 1, press: '生成复盘', request: { review: true } },
  { expiry: { reason: 'ended' }, rounds: 0, press: '查看面试记录', request: {} },
  { expiry: undefined, rounds: 1, press: '结束并生成复盘', request: { review: true } },
] as const)('an expired interview ends by "$press"', async ({ expiry, rounds, press, request }) => {
  const { ask, tell, heard } = await openInterview();
  if (rounds > 0) ask(1, '问', '答');
  if (expiry) tell('interview:expired', expiry);
  else tell('interview:state', { state: 'expired' });
  expect(document.activeElement).toBe(button(press));
  await userEvent.click(button(press));
  await waitFor(() =>
    expect(heard(END).at(-1)).toEqual(['interview:end', { ...request, inflight: [] }]),
  );
});

test('no enlarged picture lies over the question whether to end, or over an expiry', async () => {
  const { tell } = await openInterview();
  const capture = { thumbnailBase64: '', knowledge: false, interviewId: '' };
  tell('screenshot:captured', { ...capture, requestId: 'a' });
  const enlarge = () => userEvent.click(screen.getByAltText(/^截图缩略图/));
  const layers = () =>
    (['dialog', 'alertdialog'] as const).filter((role) => screen.queryByRole(role));
  await enlarge();
  expect(layers()).toEqual(['dialog']);
  tell('interview:confirm-end');
  expect(layers()).toEqual(['alertdialog']);
  await userEvent.keyboard('{Escape}');
  await enlarge();
  tell('interview:state', { state: 'expired' });
  expect(layers()).toEqual(['alertdialog']);
});

test('an interview that was taken over asks nothing, hands nothing over, and lets the application quit', async () => {
  const { ask, tell, heard, pass } = await openInterview();
  ask(1, '问');
  tell('answer:chunk', { roundNum: 1, chunk: '半', isEnd: false });
  tell('interview:expired', { reason: 'taken-over', byDeviceClass: 'mobile' });
  tell('shortcut:toggle-pause');
  await userEvent.click(button('结束'));
  expect(dialog()).toBe('这场面试已结束这场面试已转到手机上继续，电脑版这边已结束。知道了');

  tell('quit:confirm', { id: 'a' });
  tell('quit:end-interview');
  await pass();
  expect(heard(/pause|quit:answer|^interview:(save-rounds|end)/)).toEqual([
    ['quit:answer', { id: 'a', end: true }],
    ['interview:end', { takenOver: true }],
  ]);
});
