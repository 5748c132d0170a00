/*
 * Drives the slots of the knowledge pages through a rendered page, as a user would. HTTP reads are
 * answered by one played server for the whole file, and bridge calls by a `FakeCore` that is made
 * anew for each test. Most tests set their replies first, then show the slot, act on it and look
 * for the Chinese texts on the screen. The operation tests also push live updates through `tell`,
 * whose numbers and order are the point of the check.
 */
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { KnowledgeHistoryReply } from '#shared/knowledge/answers/recovery';
import {
  INTERVIEW,
  id,
  OPERATION,
  QA,
  qa,
  REVISION,
  status,
  TIME,
} from '#shared/knowledge/answers/testing/records';
import type { KnowledgeAnswerUpdate } from '#shared/knowledge/answers/updates';
import { newCue } from '../../../../stand-ins/server/steering';
import { FakeCore } from '../../frame/testing/fake-core';
import { openPage } from '../../frame/testing/open-page';
import { playServer } from '../../frame/testing/server';
import { signIn } from '../../frame/testing/sign-in';
import {
  AnswerRevisionHistorySlot,
  AnswerText,
  KnowledgeSourcesSlot,
  OperationRecoverySlot,
} from '../index';

const REVISIONS = 'GET /knowledge/interviews/{id}/answers/{qa}/revisions';
const ANSWER = { interviewId: INTERVIEW, qaId: QA, revisionId: REVISION };

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  core = new FakeCore();
  signIn('u1');
});

const show = (element: ReactNode) => openPage([{ path: '/', element }]);
const press = (name: string | RegExp) => userEvent.click(screen.getByRole('button', { name }));
/**
 * Only a completed snapshot carries a status; for the other phases it is null.
 */
const snapshot = (phase: string) => ({
  operationId: OPERATION,
  phase,
  provisionalText: '',
  status: phase === 'COMPLETED' ? status() : null,
});

test('quotations are named by their labels when their titles can’t be read, which is tried once', async () => {
  const loadTitles = vi.fn(() => Promise.reject(new Error('offline')));
  const text = '答\n\n【参考原文】以下摘录经系统逐字核对，出自本场所选资料。\n- 「原话」[K2]';
  show(<AnswerText text={text} loadTitles={loadTitles} />);
  // Pressed several times, so that a second attempt to load the titles would show in the call
  // count below.
  for (const _ of [1, 2, 3]) await press('资料原文 · 1 条');
  expect(screen.getByRole('blockquote').textContent).toBe('原话K2');
  expect(loadTitles).toHaveBeenCalledOnce();
});

test('a stored answer keeps its tags, as the interview showed them', () => {
  // `getByText` throws when nothing matches, so these lookups are the assertions. Tags read as
  // markup would be missing from the text.
  show(<AnswerText text={'返回 List<String>，在 <template> 里\n\n<script> 会阻塞解析'} />);
  screen.getByText('返回 List<String>，在 <template> 里');
  screen.getByText('<script> 会阻塞解析');
});

test('a stored answer from the own experience has bold words in place of marks, as its quotations do', async () => {
  show(<AnswerText text={'【本人经历】\n\n我先**拆包**。\n\n简历记载：\n- **首屏**快一倍'} />);
  await press('资料原文 · 1 条');
  expect(document.body.textContent).not.toContain('**');
  // In document order: the first bold word comes from the answer itself, the second from its
  // quotation.
  const bold = [...document.querySelectorAll('strong')];
  expect(bold.map(({ textContent }) => textContent)).toEqual(['拆包', '首屏']);
});

test('sources are read when they are looked at, stay while they are checked again, and are kept for nobody else', async () => {
  const route = `${REVISIONS}/{revision}/sources` as const;
  const gone = {
    label: 'K1',
    supplied: true,
    declared: true,
    availability: 'UNAVAILABLE',
    detail: null,
  };
  // The first read is refused and the later ones get the standing answer. Its source has no
  // detail, so its heading is the label with the fallback title.
  server.steer.next(route).refuse(404);
  server.steer.always(route).answer({
    ...ANSWER,
    protocolVersion: 1,
    status: 'UNAVAILABLE',
    semanticSupport: 'NOT_EVALUATED',
    retrievalStatus: 'DISABLED',
    sources: [gone],
  });
  const source = () => screen.queryByText('K1 · 来源不可查看');
  show(<KnowledgeSourcesSlot {...ANSWER} />);
  await press('用到的资料 展开');
  await screen.findByText('暂时无法核对来源，请刷新重试。');
  await press('刷新来源');
  await screen.findByText('当时知识库查找已关闭。');

  // The cue holds the reply back, so that the checking text can be seen next to the old source.
  // The connection is then cut, which is no refusal, and so the source must stay.
  const check = newCue();
  server.steer.next(route).until(check).cut();
  fireEvent(window, new Event('focus'));
  await screen.findByText('正在核对来源…');
  expect(source()).toBeTruthy();
  check.give();
  await screen.findByText('暂时无法核对来源，请刷新重试。');
  expect(source()).toBeTruthy();

  // The getter is replaced because a test can't hide the page itself. It is restored even when an
  // assertion fails.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => hidden.mockRestore());
  fireEvent(document, new Event('visibilitychange'));
  // Hiding clears the source without a request, so nothing is awaited here. Coming back needs a
  // new read, hence the `waitFor` below.
  expect(source()).toBeNull();
  hidden.mockReturnValue(false);
  fireEvent(document, new Event('visibilitychange'));
  await waitFor(() => expect(source()).toBeTruthy());
  // Another user signs in while the source is on the screen, and it must be gone at once.
  signIn('u2');
  expect(source()).toBeNull();
});

test('earlier versions can be looked at; what fails leaves the list and the version as they were', async () => {
  // A full page of 20 names its last number as the cursor: 21 down to 2 gives 2. A shorter page
  // gives null, and `page()` serves as a base whose revisions are replaced or left out of account.
  const page = (...numbers: number[]) => ({
    ...ANSWER,
    protocolVersion: 1,
    currentAnswerRevisionId: REVISION,
    revisions: numbers.map((n) => ({ id: id(n), revisionNumber: n, createdAt: TIME })),
    nextBeforeRevision: numbers.length === 20 ? numbers.at(-1) : null,
  });
  const newest = Array.from({ length: 20 }, (_, index) => 21 - index);
  server.steer.next(REVISIONS).answer(page(...newest));
  // Revision 1 arrives under the id of revision 2, which the first page already holds. The overlap
  // makes the hook reject the whole page.
  server.steer
    .next(REVISIONS)
    .answer({ ...page(), revisions: [{ ...page(1).revisions[0], id: id(2) }] });
  server.steer.next(`${REVISIONS}/{revision}`).answer({
    ...page(),
    isCurrent: false,
    qa: qa({ answerRevisionId: id(21), questionText: '旧问', aiAnswer: '旧答' }),
  });
  async function choose(version: number): Promise<void> {
    await userEvent.click(screen.getByRole('combobox'));
    // The space after the number keeps version 2 from matching 20 or 21.
    await userEvent.click(await screen.findByTitle(new RegExp(`^版本 ${version} `)));
  }

  show(<AnswerRevisionHistorySlot {...ANSWER} question="问" answer="答" />);
  await press('回答版本 查看');
  await userEvent.click(await screen.findByRole('button', { name: '加载更早版本' }));
  await screen.findByText('版本目录读取失败，请重试。');
  await choose(21);
  await screen.findByText('正在查看：版本 21（历史版本）');
  server.steer.next(`${REVISIONS}/{revision}`).refuse(404);
  await choose(20);
  await screen.findByText(/所选版本暂不可读取/);
  // Version 20 was refused, so the texts of version 21 must still be there.
  expect([screen.getByText('这版问题：旧问'), screen.getByText('旧答')]).toHaveLength(2);
});

/**
 * `revision` numbers the update, not the answer. `act` lets React draw the result before the next
 * line looks at it.
 */
function tell(revision: number, phase: string, operationId = OPERATION): void {
  const update = {
    interviewId: INTERVIEW,
    revision,
    snapshot: { ...snapshot(phase), operationId },
  };
  act(() => core.tell('knowledge-answer:update', update as KnowledgeAnswerUpdate));
}
const phase = () => screen.queryByRole('status')?.textContent;

test('a live operation is listed once its outcome is unknown, and never goes back', async () => {
  let pendingOperationIds: string[] = [];
  core.answer('knowledge-answer:state', () => ({ pendingOperationIds, updates: [] }));
  core.answer('knowledge-expansion:state', () => ({ pendingOperationIds: [], updates: [] }));
  show(<OperationRecoverySlot interviewId={INTERVIEW} />);
  // Streaming is the ordinary course, so no row may appear.
  tell(1, 'STREAMING');
  expect(phase()).toBeUndefined();
  tell(5, 'RECOVERABLE');
  // Number 3 comes after 5 and is therefore stale, although it reports an end.
  tell(3, 'COMPLETED');
  expect(phase()).toBe('结果还在确认，请点下方按钮查看');

  tell(6, 'COMPLETED');
  // This number is newer, but an ended operation keeps its phase. The same holds when the pending
  // state names the operation again.
  tell(7, 'RECOVERABLE');
  pendingOperationIds = [OPERATION];
  await press('重新查看');
  expect(phase()).toBe('结果已保存');
  await press('收起回答结果');
  // The row was put away but is still known, so a newer update must not bring it back.
  tell(8, 'RECOVERABLE');
  expect(screen.queryByRole('region')).toBeNull();
});

test('an operation leaves the list when its question has been asked anew', async () => {
  let pendingOperationIds = [OPERATION];
  core.answer('knowledge-answer:state', () => ({ pendingOperationIds, updates: [] }));
  core.answer('knowledge-expansion:state', () => ({ pendingOperationIds: [], updates: [] }));
  show(<OperationRecoverySlot interviewId={INTERVIEW} />);
  await screen.findByText('结果还在确认，请点下方按钮查看');
  pendingOperationIds = [];
  // The update belongs to another operation. Its `REQUESTING` phase makes the panel ask for the
  // pending ones again, and the old operation is no longer among them.
  tell(2, 'REQUESTING', id(50));
  await waitFor(() => expect(screen.queryByRole('region')).toBeNull());
});

test('an outcome is shown that comes before its row has been drawn', async () => {
  show(<OperationRecoverySlot interviewId={INTERVIEW} />);
  // Both updates fall into one `act`, so the second comes before React has drawn the row of the
  // first.
  await act(async () => {
    tell(1, 'RECOVERABLE');
    tell(2, 'COMPLETED');
  });
  expect(phase()).toBe('结果已保存');
});

test('a past interview asks about all four kinds, and shows the answer that it finds', async () => {
  const asked: string[] = [];
  core.answer('knowledge-history:recover', ({ kind, action }) => {
    asked.push(`${kind} ${action}`);
    // The failed cancel must leave the row usable, since the next press asks for the result of the
    // same operation.
    if (action === 'cancel') throw new Error('KNOWLEDGE_HISTORY_BUSY');
    const pendingOperationIds = kind === 'answer' ? [OPERATION] : [];
    const reply = action === 'state' ? { pendingOperationIds, updates: [] } : snapshot('COMPLETED');
    return reply as KnowledgeHistoryReply;
  });
  show(<OperationRecoverySlot interviewId={INTERVIEW} historical />);
  await userEvent.click(await screen.findByRole('button', { name: '取消这次回答' }));
  await screen.findByText('结果还在确认，请稍后再看。');
  await press('查看回答结果');
  await screen.findByText('答');
  // Only the first four requests are the state questions; the cancel and the recovery come after
  // them.
  expect(asked.slice(0, 4)).toEqual(
    ['answer', 'expansion', 'screenshot', 'screenshotRetry'].map((kind) => `${kind} state`),
  );
});
