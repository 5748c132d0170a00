import { fireEvent, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import type { KnowledgeScreenshotRetryUpdate } from '#shared/knowledge/answers/screenshot-retry';
import type { KnowledgePhase } from '#shared/knowledge/answers/snapshot';
import {
  expansionStatus,
  INTERVIEW,
  id,
  OPERATION,
  proof,
  QA,
  qa,
  REVISION,
  retryStatus,
  status,
  TIME,
} from '#shared/knowledge/answers/testing/records';
import type {
  KnowledgeAnswerUpdate,
  KnowledgeExpansionUpdate,
} from '#shared/knowledge/answers/updates';
import type { KnowledgeScreenshotUpdate } from '#shared/screenshot/knowledge-protocol';
import { button, openInterview } from './testing/open-interview';

const SHOT = id(50);
const QUESTIONS = [
  { id: 'q1', text: '别的', type: 'other' },
  { id: 'q2', text: '问', type: 'other' },
];

const snapshot = (phase: KnowledgePhase, more: object = {}) => ({
  operationId: OPERATION,
  phase,
  provisionalText: '',
  status: phase === 'COMPLETED' || phase === 'FAILED' ? status(phase) : null,
  ...more,
});

const answerUpdate = (revision: number, phase: KnowledgePhase, more?: object) =>
  ({
    interviewId: INTERVIEW,
    roundNum: 1,
    revision,
    question: '问',
    sourceType: 'voice',
    snapshot: snapshot(phase, more),
  }) as KnowledgeAnswerUpdate;

const cardUpdate = (cardId: string, revision: number) =>
  ({
    interviewId: INTERVIEW,
    roundNum: 1,
    cardId,
    revision,
    input: {
      parentQaId: QA,
      parentAnswerRevisionId: REVISION,
      conceptText: cardId,
      action: 'example',
    },
    snapshot: snapshot('COMPLETED', { status: expansionStatus() }),
  }) as KnowledgeExpansionUpdate;

const shotUpdate = (revision: number, state: string, more: object = {}) =>
  ({
    interviewId: INTERVIEW,
    operationId: SHOT,
    revision,
    phase: 'STATE',
    result: {
      protocolVersion: 1,
      id: id(51),
      interviewId: INTERVIEW,
      operationId: SHOT,
      answerOperationId: OPERATION,
      state,
      expiresAt: TIME,
      recognition: { status: 'QUESTIONS', questions: QUESTIONS, requiresSelection: true },
      selectedQuestion: state === 'READY' ? QUESTIONS[1] : null,
      answer: null,
      ...more,
    },
  }) as KnowledgeScreenshotUpdate;

const answeredShot = shotUpdate(9, 'READY', {
  answer: status('COMPLETED', { qa: qa({ sourceType: 'screenshot', aiAnswer: '图答' }) }),
});

const cards = () =>
  screen.queryAllByRole('article').map((card) => /「(.*)」/.exec(card.textContent)?.[1]);
const never = () => new Promise<never>(() => {});

test('a window that was loaded again gets its answers and cards back, and older news change nothing', async () => {
  const { tell, answer } = await openInterview((core) => {
    const pendingOperationIds: string[] = [];
    const [answers, expansions] = [
      [answerUpdate(3, 'COMPLETED')],
      [cardUpdate('a', 1), cardUpdate('b', 2)],
    ];
    core.answer('knowledge-answer:state', () => ({ pendingOperationIds, updates: answers }));
    core.answer('knowledge-expansion:state', () => ({ pendingOperationIds, updates: expansions }));
  });
  tell('knowledge-answer:update', answerUpdate(2, 'STREAMING', { provisionalText: '半' }));
  tell('knowledge-answer:update', { ...answerUpdate(4, 'FAILED'), interviewId: id(7) });
  expect([answer(), cards()]).toEqual(['答', ['a', 'b']]);

  await userEvent.click(screen.getAllByRole('button', { name: '移除展开卡片' })[0] as Element);
  tell('knowledge-expansion:update', cardUpdate('a', 3));
  expect(cards()).toEqual(['b']);
  const revised = status('COMPLETED', { qa: qa({ answerRevisionId: id(8) }) });
  tell('knowledge-answer:update', answerUpdate(5, 'COMPLETED', { status: revised }));
  expect(cards()).toEqual([]);
});

test.each([
  ['FAILED', { blockedMessage: '不合规' }, '这道题没法生成回答'],
  ['FAILED', {}, '回答未完成，请重试'],
  ['CANCELED', {}, '回答已取消'],
  ['RECOVERABLE', {}, '结果尚未确认，请点击重试读取原结果'],
] as const)('an answer that ends %s %j doesn’t blame the network', async (phase, more, title) => {
  const { tell } = await openInterview();
  tell('knowledge-answer:update', answerUpdate(1, phase, more));
  expect(document.querySelector('[data-answer-failure] strong')?.textContent).toBe(title);
});

test('words can be expanded only while their answer is saved and on screen', async () => {
  const { tell, toast, heard, core } = await openInterview();
  core.answer('interview:expand', () => false);
  async function expand(meanwhile?: KnowledgeAnswerUpdate): Promise<void> {
    window.getSelection()?.selectAllChildren(screen.getByText('幂等'));
    fireEvent.mouseUp(screen.getByText('幂等'));
    if (meanwhile) tell('knowledge-answer:update', meanwhile);
    await userEvent.click(button('深入讲解'));
  }
  tell('knowledge-answer:update', answerUpdate(1, 'STREAMING', { provisionalText: '幂等' }));
  await expand();
  expect(toast()).toBe('请等待原回答完成后再展开');
  const saved = status('COMPLETED', { qa: qa({ aiAnswer: '幂等' }) });
  await expand(answerUpdate(2, 'COMPLETED', { status: saved }));
  expect([toast(), heard(/expand$/)]).toEqual(['回答版本已更新，请重新选择内容', []]);
  await expand();
  await screen.findByText('无法展开，请从已完成的原回答中选择概念后重试');
});

test('words that run into bold text are asked for as they are written, and shown as selected', async () => {
  const { tell, core } = await openInterview();
  core.answer('interview:expand', ({ expansionId, conceptText }) => {
    const update = cardUpdate(expansionId, 1);
    core.tell('knowledge-expansion:update', { ...update, input: { ...update.input, conceptText } });
    return aiAnswer.includes(conceptText);
  });
  const aiAnswer = '先用**幂等键**去重';
  const saved = status('COMPLETED', { qa: qa({ aiAnswer }) });
  tell('knowledge-answer:update', answerUpdate(1, 'COMPLETED', { status: saved }));
  const line = screen.getByText('幂等键').closest('p') as Element;
  window.getSelection()?.selectAllChildren(line);
  fireEvent.mouseUp(line);
  await userEvent.click(button('深入讲解'));
  await screen.findByRole('button', { name: '复制展开内容' });
  expect(cards()).toEqual(['先用幂等键去重']);
});

test('a screenshot’s question is chosen, its answer can be called off once, and it ends as a round', async () => {
  const { core, tell, heard, answer, questions } = await openInterview();
  core.answer('knowledge-screenshot:generate', never);
  core.answer('knowledge-screenshot:cancel', never);
  const capture = { requestId: SHOT, thumbnailBase64: 'no picture', knowledge: true };
  tell('screenshot:captured', { ...capture, interviewId: INTERVIEW });
  expect(screen.getByText(/本地预览不可用/)).toBeTruthy();
  tell('knowledge-screenshot:update', shotUpdate(1, 'AWAITING_SELECTION'));
  await userEvent.click(screen.getByLabelText('问'));
  await userEvent.click(button('确认题目'));
  tell('knowledge-screenshot:update', shotUpdate(2, 'READY'));
  await userEvent.click(button('生成回答'));
  const piece = { interviewId: INTERVIEW, operationId: SHOT, revision: 3, phase: 'DELTA' } as const;
  tell('knowledge-screenshot:update', { ...piece, text: '用**哈希表**' });
  expect(screen.getByText('哈希表').matches('strong')).toBe(true);
  await userEvent.dblClick(button('取消本次截图'));
  expect(heard(/screenshot:(select|generate|cancel)/)).toEqual([
    ['knowledge-screenshot:select', SHOT, 'q2'],
    ['knowledge-screenshot:generate', SHOT],
    ['knowledge-screenshot:cancel', SHOT],
  ]);

  tell('knowledge-screenshot:update', answeredShot);
  expect(screen.queryByRole('region', { name: '截图识题与选题' })).toBeNull();
  // The core gives its next question the number that the server gave the screenshot.
  tell('knowledge-answer:update', answerUpdate(10, 'STREAMING', { provisionalText: '口答' }));
  expect(questions().map(({ textContent }) => textContent)).toEqual([
    'Q1·截图题问截图',
    'Q2问生成中',
  ]);
  await userEvent.click(questions()[0] as Element);
  expect(answer()).toBe('图答');
});

const NOT_DONE = '刚才那一步没成功，请再点一次。';

test.each([
  ['确认题目', 'AWAITING_SELECTION', '请选择本次要回答的题目', NOT_DONE],
  ['确认题目', 'READY', '题目已确认，等待生成', undefined],
  ['生成回答', 'READY', '题目已确认，等待生成', NOT_DONE],
  ['生成回答', 'DISPATCHED', '正在生成回答', undefined],
  ['查看结果', 'DISPATCHED', '正在生成回答', undefined],
  ['取消本次截图', 'DISPATCHED', '正在生成回答', NOT_DONE],
])('after "%s", a look that finds %s says so in its row', async (step, found, phase, said) => {
  const { core, tell, pass, heard } = await openInterview();
  const operation = { interviewId: INTERVIEW, operationId: SHOT };
  tell('knowledge-screenshot:update', shotUpdate(1, 'AWAITING_SELECTION'));
  await userEvent.click(screen.getByLabelText('问'));
  if (step === '生成回答') tell('knowledge-screenshot:update', shotUpdate(2, 'READY'));
  if (step === '查看结果')
    tell('knowledge-screenshot:update', { ...operation, revision: 2, phase: 'RECOVERABLE' });
  const answer = found === 'DISPATCHED' ? status(found) : null;
  if (step === '取消本次截图')
    tell('knowledge-screenshot:update', shotUpdate(2, 'READY', { answer }));
  const update = shotUpdate(3, answer ? 'READY' : found, { answer });
  const recover = () => core.tell('knowledge-screenshot:update', update);
  core.answer('knowledge-screenshot:recover', recover as never);
  await userEvent.click(button(step));
  await pass();
  expect(heard(/screenshot:recover/)).toHaveLength(1);
  await pass(3000);

  const capture = { requestId: id(60), thumbnailBase64: '', knowledge: true };
  tell('screenshot:captured', { ...capture, interviewId: INTERVIEW });
  const [newer, older] = screen
    .getByRole('region', { name: '截图识题与选题' })
    .querySelectorAll<HTMLElement>('.qv-operation');
  expect(newer?.textContent).toMatch(/^截图 2正在识别截图/);
  expect(older?.textContent).toContain(`截图 1${phase}`);
  expect(screen.queryByRole('alert')?.textContent).toBe(said);
  if (said) expect(older?.textContent).toContain(said);
});

test('a screenshot’s answer whose reply was lost comes by itself, in place of an older question', async () => {
  const { core, tell, ask, questions, answer, pass, heard } = await openInterview();
  ask(1, '旧问', '旧答');
  ask(2, '新问', '新答');
  await userEvent.click(questions()[0] as Element);
  tell('knowledge-screenshot:update', shotUpdate(1, 'READY'));
  const lost = { interviewId: INTERVIEW, operationId: SHOT, revision: 2, phase: 'RECOVERABLE' };
  const found = [
    lost as KnowledgeScreenshotUpdate,
    shotUpdate(3, 'READY', { answer: status('DISPATCHED') }),
    answeredShot,
  ];
  core.answer('knowledge-screenshot:recover', async () => {
    const update = found.shift() ?? answeredShot;
    core.tell('knowledge-screenshot:update', update);
    if (update.phase === 'RECOVERABLE') throw new Error('no line');
    return undefined as never;
  });
  await userEvent.click(button('生成回答'));
  await screen.findByText('回答可能已经生成，请稍等结果，不要重复点。');
  await pass(3000);
  expect(screen.getByText('正在生成回答')).toBeTruthy();
  expect([answer(), screen.queryByRole('alert')]).toEqual(['新答', null]);
  await pass(60_000);
  expect([answer(), heard(/screenshot:recover/).length]).toEqual(['图答', 3]);
});

test.each([
  [undefined, '本次处理失败，可重新截图'],
  ['查看结果', '本次处理失败，可重新截图'],
  ['取消本次截图', '已取消'],
])('a screenshot that never arrived ends with "%s" as "%s"', async (step, end) => {
  const { core, tell, pass } = await openInterview();
  const update = { interviewId: INTERVIEW, operationId: SHOT } as const;
  const closing = {
    ...{ ...update, revision: 2, phase: 'STATE' },
    result: {
      ...{ ...update, protocolVersion: 1, state: 'CANCELED' },
      unacceptedCancellation: { ...proof('SCREENSHOT_UPLOAD'), operationId: SHOT },
    },
  } as KnowledgeScreenshotUpdate;
  const close = () => core.tell('knowledge-screenshot:update', closing);
  // The first look, without anybody's doing, fails too.
  tell('knowledge-screenshot:update', { ...update, revision: 1, phase: 'RECOVERABLE' });
  core.answer('knowledge-screenshot:recover', close as never);
  core.answer('knowledge-screenshot:cancel', close as never);
  if (step) await userEvent.click(button(step));
  else await pass(3000);
  await screen.findByText(end);
  expect(screen.queryByRole('alert')).toBeNull();
});

test('a screenshot is answered anew only once at a time, and keeps its answer until then', async () => {
  const { core, tell, heard, answer } = await openInterview();
  core.answer('knowledge-screenshot-retry:generate', never);
  const retry = (revision: number, phase: KnowledgePhase, more?: object) =>
    ({
      interviewId: INTERVIEW,
      revision,
      snapshot: snapshot(phase, more),
    }) as KnowledgeScreenshotRetryUpdate;
  tell('knowledge-screenshot:update', answeredShot);
  expect(screen.queryByRole('button', { name: '重新生成（本场）' })).toBeNull();
  await userEvent.click(button('用原截图重新生成'));
  await userEvent.click(button('确认生成新版本'));
  expect(heard(/retry:generate/)).toEqual([
    ['knowledge-screenshot-retry:generate', { qaId: QA, expectedAnswerRevisionId: REVISION }],
  ]);
  tell('knowledge-screenshot-retry:update', retry(1, 'STREAMING'));
  expect([answer(), button('用原截图重新生成').matches(':disabled')]).toEqual(['图答', true]);

  tell('knowledge-screenshot-retry:update', retry(2, 'COMPLETED', { status: retryStatus() }));
  tell('knowledge-screenshot:update', { ...answeredShot, revision: 11 });
  expect(answer()).toBe('新答');
  expect(screen.getByText('重新生成 1：新版本已保存')).toBeTruthy();
});
