/*
 * Plays the server and the desktop side of an interview against the floating window and checks how
 * its rounds live. Each test opens an interview, sends events in with `ask` and `tell`, and acts
 * with clicks and keys. It then reads the screen through `answer` and `questions`, the requests
 * sent out through `heard`, and the saved rounds through `saved`. The order of events matters in
 * most tests, because a round still open holds back the saving of later ones. Saving comes some
 * time after the event, so those checks wait.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { INTERVIEW } from '#shared/knowledge/answers/testing/records';
import type { QaSavePayload } from '#shared/questions/qa-save';
import { playServer } from '../frame/testing/server';
import { button, CONTEXT, openInterview } from './testing/open-interview';

/**
 * Holds what captures have in common. Tests add a `requestId`, which ties later chunks, errors and
 * the end to their capture.
 */
const CAPTURE = { thumbnailBase64: '/9j/', knowledge: false, interviewId: INTERVIEW };

const server = await playServer();
beforeEach(() => server.steer.always('POST /interviews/{id}/qa').answer({}));

/**
 * Gives the bodies in the order of the log, so an exact comparison checks the order of saving and
 * that nothing extra was sent.
 */
const saved = () =>
  server.log.filter(({ request }) => request.endsWith('/qa')).map(({ body }) => body);
/**
 * A row's text runs together without spaces: number, question and state give 'Q1一已完成'.
 */
const texts = (rows: HTMLElement[]) => rows.map(({ textContent }) => textContent);

/**
 * Selecting by code moves no mouse, so the release of the button is sent separately, after the
 * selection is in place.
 */
function select(text: string): void {
  const element = screen.getByText(text);
  window.getSelection()?.selectAllChildren(element);
  fireEvent.mouseUp(element);
}

test('rounds are saved in their order: an open one holds the later ones back, a failed one doesn’t', async () => {
  const { ask, tell, status } = await openInterview();
  // Round 3 already has its answer, yet it must wait: round 1 is open before it. Round 2 then
  // fails without a word and is left out, so rounds 1 and 3 are saved.
  ask(1, '一');
  ask(2, '二');
  ask(3, '三', '三答');
  tell('answer:error', { roundNum: 2, reason: 'busy', message: '忙' });
  tell('answer:chunk', { roundNum: 1, chunk: '一答', isEnd: true });
  await waitFor(() =>
    expect(saved()).toEqual([
      { roundNumber: 1, questionText: '一', aiAnswer: '一答', sourceType: 'voice' },
      {
        roundNumber: 3,
        questionText: '三',
        aiAnswer: '三答',
        sourceType: 'voice',
        aiLatencyMs: 812,
      },
    ]),
  );
  // Round 1 was the last to finish, but the status still names the newest round.
  expect(status()).toBe('已生成 · Q3');
});

test('a chosen round stays on screen until the last one is chosen again', async () => {
  const { ask, answer, questions } = await openInterview();
  ask(1, '一', '一答');
  // Choosing an older round stops the window from following: the answer of round 2 arrives and
  // round 1 stays on screen.
  await userEvent.click(screen.getByText('一'));
  ask(2, '二', '二答');
  expect(answer()).toBe('一答');
  // One step down from round 1 lands on round 2, the last at that moment, so following starts
  // again and round 3 shows at once.
  await userEvent.keyboard('{ArrowDown}');
  ask(3, '三', '三答');
  expect(answer()).toBe('三答');
  expect(texts(questions())).toEqual(['Q1一', 'Q2二', 'Q3三已完成']);
});

test('a double click on the newest question goes on following, also where it can’t be edited; on an older one it stays', async () => {
  const { ask, tell, answer, heard } = await openInterview();
  ask(1, '密等怎么做');
  // The question has no answer yet, so no field opens. The two clicks must not pin the round
  // either, or round 2 would stay off screen.
  await userEvent.dblClick(screen.getByText('密等怎么做'));
  expect(screen.queryByDisplayValue('密等怎么做')).toBeNull();
  ask(2, '所引怎么建', '旧答');
  expect(answer()).toBe('旧答');
  await userEvent.dblClick(screen.getByText('所引怎么建'));
  // Selecting everything first replaces the old words; typing alone would add to them.
  await userEvent.keyboard('{Control>}a{/Control}索引{Enter}');
  expect(heard(/regenerate/)).toHaveLength(1);
  tell('answer:chunk', { roundNum: 2, chunk: '新答', isEnd: true });
  ask(3, '三', '三答');
  expect(answer()).toBe('三答');

  // Round 3 is the newest by now, so this double click pins round 2. Escape closes the field but
  // leaves the round chosen, and round 4 doesn't take its place.
  await userEvent.dblClick(screen.getByText('索引'));
  await userEvent.keyboard('{Escape}');
  ask(4, '四', '四答');
  expect(answer()).toBe('新答');
});

test('a skipped question leaves the list and says why; a repeated one shows the answer before', async () => {
  const { ask, tell, answer, questions } = await openInterview();
  ask(1, '一', '一答');
  ask(2, '那么');
  // The message is blank, so the window shows a sentence of its own.
  tell('answer:skipped', { roundNum: 2, kind: 'incomplete', message: ' ' });
  expect(screen.getByText('面试官好像还没说完，说完再给参考回答')).toBeTruthy();
  ask(3, '一？');
  ask(4, '四');
  // Round 3 leaves the list after round 4 has come. The numbers on screen count the rows that are
  // left, so round 4 reads Q2, and the answer shown is the earlier one that was repeated.
  tell('answer:skipped', { roundNum: 3, kind: 'duplicate', message: '' });
  expect(texts(questions())).toEqual(['Q1一已完成', 'Q2四生成中']);
  expect(answer()).toBe('一答');
  expect(screen.getByText('和上一题的参考回答相同，见上一条')).toBeTruthy();
});

test('a question that was skipped unfinished comes back when the interviewer goes on', async () => {
  const { ask, tell, answer, questions } = await openInterview();
  const text = '你为什么离开上一家公司去创业？';
  ask(1, '你为什么离开');
  // The mark is set before the question is first skipped, and must still be there after it has
  // left and come back twice.
  tell('shortcut:mark-question');
  // Goes through it twice, since a question that came back can be skipped as unfinished again.
  for (const _pause of ['first', 'second']) {
    tell('answer:skipped', { roundNum: 1, kind: 'incomplete', message: '' });
    expect(screen.queryByRole('option')).toBeNull();
    // The same round number comes with the longer text. That brings the row back and takes away
    // the notice that the interviewer hadn't finished.
    tell('question:text', { roundNum: 1, text });
    tell('question:round-state', { roundNum: 1, state: 'regenerated', text });
    expect(screen.queryByText(/还没说完/)).toBeNull();
  }
  tell('answer:chunk', { roundNum: 1, chunk: '因为', isEnd: true });
  expect([answer(), ...texts(questions())]).toEqual(['因为', `Q1${text}已完成`]);
  expect(screen.getByLabelText('标记问题')).toBeTruthy();
});

const TYPED = { roundNum: 1, text: '你为什么', sourceType: 'manual' } as const;

// Both ways of beginning make the question one that the user asked for. A heard question would
// leave the list when skipped as 'incomplete'; these stay as failed and can be retried.
test.each<[string, (interview: Awaited<ReturnType<typeof openInterview>>) => Promise<void> | void]>(
  [
    ['typed', ({ tell }) => tell('question:new', TYPED)],
    [
      'retried by hand',
      async ({ ask, tell }) => {
        ask(1, '你为什么');
        // The retry button needs a failed round, so the first attempt has to break off.
        tell('answer:error', { roundNum: 1, reason: 'busy', message: '' });
        await userEvent.click(button('重试生成'));
      },
    ],
  ],
)('an unfinished question that was %s stays, with a retry', async (_, begin) => {
  const interview = await openInterview();
  const { tell, heard, questions } = interview;
  await begin(interview);
  tell('answer:skipped', { roundNum: 1, kind: 'incomplete', message: '面试官好像还没说完' });
  expect(texts(questions())).toEqual(['Q1你为什么失败']);
  expect(document.body.textContent).not.toContain('面试官好像');
  await userEvent.click(button('重试生成'));
  const request = ['interview:regenerate', { roundNum: 1, questionText: '你为什么' }];
  // Looks at the last request only: the case retried by hand has already sent one before this
  // click.
  expect(heard(/regenerate/).at(-1)).toEqual(request);
});

test('the newest question is shown when the one on screen leaves, and when one was typed', async () => {
  const { ask, tell, answer } = await openInterview();
  ask(1, '一', '一答');
  ask(2, '二');
  ask(3, '三', '三答');
  // Round 2 is pinned and then skipped. The window goes to the newest round, 3, and not to its
  // neighbour 1.
  await userEvent.click(screen.getByText('二'));
  tell('answer:skipped', { roundNum: 2, kind: 'incomplete', message: '' });
  expect(answer()).toBe('三答');
  await userEvent.click(screen.getByText('一'));
  // Round 1 is chosen, which would hold a heard question back. A typed one takes the screen all
  // the same.
  tell('question:new', { ...TYPED, roundNum: 4 });
  tell('answer:chunk', { roundNum: 4, chunk: '四答', isEnd: true });
  expect(answer()).toBe('四答');
});

test('a correction that is still open is what is asked, and a second one doesn’t drop it', async () => {
  const { ask, tell, heard, questions } = await openInterview();
  ask(1, '密等', '一答');
  ask(2, '二', '二答');
  await userEvent.dblClick(screen.getByText('二'));
  // The field opens with the cursor at its end, so one character turns 二 into 二次.
  await userEvent.keyboard('次');
  // Opens a second field while the first was never ended with Enter. Both corrections must go out,
  // that of round 2 first, and the button must ask with the words still in the field.
  await userEvent.dblClick(screen.getByText('密等'));
  await userEvent.keyboard('{Control>}a{/Control}幂等');
  await userEvent.click(button('重新生成（本场）'));
  expect(heard(/regenerate/)).toEqual([
    ['interview:regenerate', { roundNum: 2, questionText: '二次' }],
    ['interview:regenerate', { roundNum: 1, questionText: '幂等' }],
  ]);
  expect(texts(questions())).toEqual(['Q1幂等生成中', 'Q2二次生成中']);

  tell('answer:chunk', { roundNum: 1, chunk: '答', isEnd: true });
  await userEvent.dblClick(screen.getByText('幂等'));
  await userEvent.keyboard('性');
  // After this event Enter doesn't end the edit: the field stays open with the typed words in it,
  // so they aren't lost.
  tell('stt:transcript', { type: 'drain', interviewId: INTERVIEW, generation: 1, token: 1 });
  await userEvent.keyboard('{Enter}');
  expect(screen.getByDisplayValue('幂等性')).toBeTruthy();
});

test('a corrected question whose new answer is skipped is saved as it was answered', async () => {
  const { ask, tell, answer } = await openInterview();
  // Round 1 stays open on purpose. It keeps round 2 from being saved until the correction has been
  // made and skipped.
  ask(1, '一');
  ask(2, '旧问', '旧答');
  await userEvent.dblClick(screen.getByText('旧问'));
  await userEvent.keyboard('题{Enter}');
  tell('answer:skipped', { roundNum: 2, kind: 'duplicate', message: '' });
  // The row keeps the corrected words beside the old answer, with a notice that the update wasn't
  // completed.
  expect([answer(), screen.getByText('旧问题')]).toEqual(['旧答', expect.anything()]);
  expect(screen.getByText('更新未完成 · 保留上一版')).toBeTruthy();
  tell('answer:chunk', { roundNum: 1, chunk: '一答', isEnd: true });
  // What is saved pairs the old answer with the question it was given to, 旧问, and not with the
  // corrected words on screen.
  await waitFor(() =>
    expect(saved()).toContainEqual(
      expect.objectContaining({ questionText: '旧问', aiAnswer: '旧答' }),
    ),
  );
});

test('a corrected question is answered anew, and gets its old answer back when that stalls and then fails', async () => {
  const { ask, tell, pass, answer, heard, questions } = await openInterview();
  ask(1, '问', '旧答');
  await userEvent.dblClick(screen.getByText('问'));
  // The first Enter ends an edit that changed nothing and sends no request. F2 then works only if
  // the focus went back to the row. The space at the end is trimmed, so 问题 is asked once.
  await userEvent.keyboard('{Enter}{F2}题 {Enter}');
  expect(heard(/regenerate/)).toEqual([
    ['interview:regenerate', { roundNum: 1, questionText: '问题' }],
  ]);
  expect([answer(), ...texts(questions())]).toEqual([undefined, 'Q1问题生成中']);
  // The new answer has sent nothing for so long that it counts as stalled, which lets the button
  // be used again.
  await pass(6000);
  await userEvent.click(button('重新生成（本场）'));
  tell('answer:error', { roundNum: 1, reason: 'network', message: '断了' });
  // Two attempts were made without a word arriving. The old answer has to outlast both, not just
  // the first.
  expect(answer()).toBe('旧答');
  expect(screen.getByText('更新未完成 · 保留上一版')).toBeTruthy();
});

test('the server gets the question and the answer that are shown last, and hears of nothing else', async () => {
  const { ask, tell } = await openInterview();
  // Hides the outer `texts` inside this test: it joins question and answer of the saved rounds,
  // such as '密等：旧答'.
  const texts = () =>
    saved().map((round) => {
      const { questionText, aiAnswer } = round as QaSavePayload;
      return `${questionText}：${aiAnswer}`;
    });
  // Spreading `false` adds nothing, so only the last piece carries a `latencyMs`.
  const piece = (chunk: string, isEnd = false) =>
    tell('answer:chunk', { roundNum: 1, chunk, isEnd, ...(isEnd && { latencyMs: 900 }) });
  ask(1, '密等', '旧答');
  await waitFor(() => expect(texts()).toEqual(['密等：旧答']));
  // A mark alone must not save the round again; an extra entry would shift the lists compared
  // below.
  tell('shortcut:mark-question');
  await userEvent.dblClick(screen.getByText('密等'));
  await userEvent.keyboard('{Control>}a{/Control}幂等{Enter}');
  piece('新');
  // An answer that is made anew holds no other back.
  ask(2, '二', '二答');
  await waitFor(() => expect(texts()).toEqual(['密等：旧答', '二：二答']));
  piece('答', true);
  // Skips the two rounds saved before. Round 1 is sent a second time, now with the corrected
  // question and the whole new answer, and nothing for the half answer 新.
  await waitFor(() => expect(texts().slice(2)).toEqual(['幂等：新答']));

  // New words for a question already saved send its round again, with the answer unchanged.
  tell('question:text', { roundNum: 2, text: '第二' });
  await waitFor(() => expect(texts().slice(3)).toEqual(['第二：二答']));
  tell('question:round-state', { roundNum: 2, state: 'regenerated', text: '第二，还有呢' });
  // This end has no `latencyMs`, unlike that of round 1 above, and nothing is saved for it. Round
  // 3 proves it: saved in order, the answer 都 would have come before 三答.
  tell('answer:chunk', { roundNum: 2, chunk: '都', isEnd: true });
  ask(3, '三', '三答');
  await waitFor(() => expect(texts().slice(4)).toEqual(['三：三答']));
});

test('an answer that breaks off can still be read, above its retry, and is saved until a whole one is', async () => {
  const { ask, tell, answer } = await openInterview();
  const piece = (chunk: string) => tell('answer:chunk', { roundNum: 1, chunk, isEnd: false });
  const breakOff = () => tell('answer:error', { roundNum: 1, reason: 'network', message: '断了' });
  // Reads both together, since the broken answer and the alert with its retry have to be on screen
  // at once.
  const read = () => [answer(), screen.getByRole('alert').textContent?.includes('重试生成')];
  ask(1, '一');
  piece('先用幂等键');
  breakOff();
  expect(read()).toEqual(['先用幂等键', true]);
  await userEvent.click(button('重试生成'));
  // The second attempt gets only one character far. The longer text of the first, 先用幂等键, must not
  // give way to it.
  piece('先');
  breakOff();
  expect(read()).toEqual(['先用幂等键', true]);

  ask(2, '二', '二答');
  const answers = () => saved().map((round) => (round as QaSavePayload).aiAnswer);
  await waitFor(() => expect(answers()).toEqual(['先用幂等键', '二答']));
  // Round 2 took the screen when it came, so round 1 has to be chosen before its retry can be
  // clicked.
  await userEvent.click(screen.getByText('一'));
  await userEvent.click(button('重试生成'));
  // This one is whole, so it replaces the broken answer on screen and on the server, although it
  // is shorter.
  tell('answer:chunk', { roundNum: 1, chunk: '先去重', isEnd: true, latencyMs: 900 });
  await waitFor(() => expect(answers().at(-1)).toBe('先去重'));
  expect(answer()).toBe('先去重');
});

test('an answer without a word has failed: it can be asked for again, and is never saved', async () => {
  const { ask, tell, heard } = await openInterview();
  ask(1, '一');
  tell('answer:chunk', { roundNum: 1, chunk: '\n', isEnd: false });
  tell('answer:error', { roundNum: 1, reason: 'network', message: '断了' });
  // The zero-width space isn't whitespace to `trim`, so an answer of these characters looks empty
  // but is not an empty string once trimmed. It ends without an error and still has to count as
  // failed.
  ask(2, '二', ' \n\u200B');
  expect(screen.getByRole('alert').textContent).toBe('[AI 暂不可用]重试生成');
  await userEvent.click(button('重试生成'));
  expect(heard(/regenerate/)).toHaveLength(1);
  tell('answer:chunk', { roundNum: 2, chunk: '', isEnd: true });
  ask(3, '三', '三答');
  // An array pattern also checks the length, so this says that rounds 1 and 2 were never sent,
  // though both came before round 3.
  await waitFor(() => expect(saved()).toMatchObject([{ roundNumber: 3 }]));
});

// With a question there is something to ask again. Without one only a new screenshot helps, so the
// card offers that instead.
test.each([
  ['哪个对？', '[AI 暂不可用]重试生成'],
  [undefined, /^截图识别失败.+重新截图$/],
])('a screenshot with the question %j and no answer has failed', async (questionText, card) => {
  const { tell } = await openInterview();
  const requestId = 'a';
  tell('screenshot:captured', { ...CAPTURE, requestId });
  if (questionText) {
    const data = { questionText, questionType: 'other' };
    tell('screenshot:chunk', { requestId, type: 'question-identified', data });
  }
  // The end comes without an error. The missing answer alone makes the round a failed one.
  tell('screenshot:done', { requestId, qaId: 'qa' });
  expect(screen.getByRole('alert').textContent).toMatch(card);
});

// Lists the reason, the whole text of the card and the channel its button uses. The server's own
// words appear, trimmed, for 'server' and 'quota' only; the other two have fixed advice.
test.each([
  ['network', '没连上网络问题已保留，网络恢复后点重试。重试生成', 'interview:regenerate'],
  ['server', '服务端的话重试生成', 'interview:regenerate'],
  ['auth', '登录已过期重新登录后再继续这场面试。重新登录', 'app:open-route'],
  ['quota', '今天的次数用完了服务端的话', undefined],
] as const)('an answer that failed for "%s" says what to do', async (reason, text, request) => {
  const { ask, tell, heard } = await openInterview();
  ask(1, '问');
  tell('answer:error', { roundNum: 1, reason, message: ' 服务端的话 ' });
  const card = screen.getByRole('alert');
  expect(card.textContent).toBe(text);
  // The 'quota' card has no button. Nothing is clicked then, `heard` stays empty and the
  // comparison is with `undefined`.
  card.querySelector('button')?.click();
  expect(heard(/regenerate|open-route/)[0]?.[0]).toBe(request);
});

test('a screenshot is a round that is numbered like any other, and never saved from here', async () => {
  const { ask, tell, pass, answer, questions, toast, heard } = await openInterview();
  const found = { questionText: '哪个对？', questionType: 'other', choice: { multiple: true } };
  tell('screenshot:captured', { ...CAPTURE, requestId: 'a' });
  tell('screenshot:chunk', { requestId: 'a', type: 'question-identified', data: found });
  // The lead-in 答案： and the dash don't reach the screen; the label 选择题 · 多选 comes from `choice` in
  // the question.
  tell('screenshot:chunk', { requestId: 'a', type: 'answer', data: { chunk: '答案：A、C——都对' } });
  tell('screenshot:done', { requestId: 'a' });
  expect(answer()).toBe('选择题 · 多选A、C都对');

  // Moves the clock on, so the second capture isn't taken at the same instant as the first.
  await pass(1);
  tell('screenshot:captured', { ...CAPTURE, requestId: 'b' });
  // Names no request. The error has to land on capture b, which is still open, and leave the
  // finished a alone.
  tell('screenshot:error', { code: 'PERMISSION_DENIED', message: '' });
  expect(texts(questions())).toEqual([
    'Q1·截图题哪个对？改字截图',
    'Q2·截图题屏幕录制权限未授予失败',
  ]);
  expect(toast()).toContain('请在系统设置里允许');
  await userEvent.click(button('重新截图'));
  // The space would press the button again if it had kept the focus. One request to select a
  // region is expected, so typing must not take a second screenshot.
  await userEvent.keyboard('int a');
  expect(heard(/open-settings|select-region/)).toEqual([
    ['permission:open-settings', 'screen'],
    ['screenshot:select-region'],
  ]);

  // Rounds are saved in order, so the screenshots would have come before this one.
  ask(9, '问', '答');
  await waitFor(() => expect(saved()).toContainEqual(expect.objectContaining({ roundNumber: 9 })));
  // Searches the whole text of the saved bodies, so the question would be found in whichever field
  // it stood.
  expect(JSON.stringify(saved())).not.toContain('哪个对');
});

test('a screenshot whose answer is blocked keeps its question, and doesn’t blame the network', async () => {
  const { tell, questions } = await openInterview();
  const found = { questionText: '哪个对？', questionType: 'other' };
  tell('screenshot:captured', { ...CAPTURE, requestId: 'a' });
  tell('screenshot:chunk', { requestId: 'a', type: 'question-identified', data: found });
  tell('screenshot:error', { requestId: 'a', code: 'CONTENT_BLOCKED', message: '' });
  expect(texts(questions())).toEqual(['Q1·截图题哪个对？改字失败']);
  expect(screen.getByRole('alert').textContent).toContain('这道题没法生成回答');
  await userEvent.click(button('手动输入'));
  expect(document.activeElement).toBe(screen.getByRole('textbox'));
});

test('selected words get a card of their own, which goes with their answer', async () => {
  const { ask, tell, heard, core } = await openInterview();
  // Gives the request an empty reply, so the explanation comes only from the chunks sent below.
  core.answer('interview:expand', () => undefined);
  ask(1, '问', '**一**和**幂等**');
  // Bold words are elements of their own, which lets `select` find them. One character, 一, brings
  // up no toolbar; the two of 幂等 do.
  select('一');
  expect(screen.queryByRole('toolbar')).toBeNull();
  select('幂等');
  await userEvent.click(button('举例说明'));
  const [[, request] = []] = heard(/expand$/) as [string, { expansionId: string }][];
  expect(request).toMatchObject({
    conceptText: '幂等',
    actionType: 'example',
    answerDepth: 'senior',
  });

  // The window makes up the id when it asks, so the chunks must carry the one read from its
  // request.
  const chunk = { expansionId: request?.expansionId ?? '', isEnd: false };
  tell('expansion:chunk', { ...chunk, chunk: '比如' });
  tell('expansion:chunk', { ...chunk, chunk: '支付', isEnd: true });
  expect(screen.getByRole('article').textContent).toContain('「幂等」比如支付');
  const cards = () => screen.queryAllByRole('article').length;
  await userEvent.click(button('重新生成（本场）'));
  // The failed attempt brings the old answer back, and the card belongs to that answer, so it
  // stays. Only a new answer removes it.
  tell('answer:error', { roundNum: 1, reason: 'network', message: '断了' });
  expect(cards()).toBe(1);
  await userEvent.click(button('重新生成（本场）'));
  tell('answer:chunk', { roundNum: 1, chunk: '新答', isEnd: true, latencyMs: 900 });
  expect(cards()).toBe(0);
});

test('an answer that has stalled can be asked for again, and its question corrected', async () => {
  const { ask, tell, pass, heard, answer } = await openInterview();
  const retry = () => screen.queryByRole('button', { name: '重新生成（本场）' });
  ask(1, '问');
  // After 5000 there is no button yet; after 10000 in all there is one.
  await pass(5000);
  expect(retry()).toBeNull();
  await pass(5000);
  await userEvent.click(retry() as HTMLElement);
  // A piece of the answer starts the wait anew. 5000 later the button is still disabled and a
  // double click opens no field; after another 5000 both work.
  tell('answer:chunk', { roundNum: 1, chunk: '先用', isEnd: false });
  await pass(5000);
  await userEvent.dblClick(screen.getByText('问'));
  expect([retry()?.matches(':disabled'), screen.queryByDisplayValue('问')]).toEqual([true, null]);

  await pass(5000);
  await userEvent.dblClick(screen.getByText('问'));
  await userEvent.keyboard('题{Enter}');
  expect(heard(/regenerate/).map(([, request]) => request)).toEqual([
    { roundNum: 1, questionText: '问' },
    { roundNum: 1, questionText: '问题' },
  ]);
  tell('answer:chunk', { roundNum: 1, chunk: '新答', isEnd: true, latencyMs: 900 });
  expect(answer()).toBe('新答');
});

// The two ways an analysis can stop halfway: an error, or an end that brings no `qaId`. Both leave
// the piece 先看 behind.
test.each<[string, (screenshot: Awaited<ReturnType<typeof openInterview>>) => void]>([
  ['breaks off', ({ tell }) => tell('screenshot:error', { requestId: 'a', message: '断了' })],
  ['ends early', ({ tell }) => tell('screenshot:done', { requestId: 'a' })],
])(
  'a screenshot whose analysis %s is answered anew, and saved, as a typed question',
  async (_, end) => {
    const opened = await openInterview();
    const { ask, tell, heard, answer, questions } = opened;
    tell('screenshot:captured', { ...CAPTURE, requestId: 'a' });
    const found = { questionText: '哪个对？', questionType: 'other' };
    tell('screenshot:chunk', { requestId: 'a', type: 'question-identified', data: found });
    tell('screenshot:chunk', { requestId: 'a', type: 'answer', data: { chunk: '先看' } });
    end(opened);
    ask(1, '问', '答');
    // The question heard in between has taken the screen, so the screenshot has to be chosen
    // again.
    await userEvent.click(screen.getByText('哪个对？'));
    expect(answer()).toBe('先看');

    await userEvent.click(button(/重试生成|重新生成/));
    // The retry goes out as a new question with `interview:ask`, not as a regeneration of a round.
    expect(heard(/ask|regenerate/)).toEqual([['interview:ask', '哪个对？']]);
    // The screenshot's row takes over this round instead of a third row being added. It stays Q1
    // on screen while it is saved under the number 2.
    tell('question:new', { roundNum: 2, text: '哪个对？', sourceType: 'manual' });
    tell('answer:chunk', { roundNum: 2, chunk: '都对', isEnd: true, latencyMs: 900 });
    expect([answer(), ...texts(questions())]).toEqual(['都对', 'Q1哪个对？已完成', 'Q2问已完成']);
    const round = {
      roundNumber: 2,
      questionText: '哪个对？',
      aiAnswer: '都对',
      sourceType: 'manual',
    };
    await waitFor(() => expect(saved()).toContainEqual(expect.objectContaining(round)));
  },
);

test('a screenshot’s corrected question is saved as a typed one, once it has an answer of its own', async () => {
  const { ask, tell, heard, answer, questions } = await openInterview();
  // Sent twice: first as the screenshot's answer, later as a straggler that must not fill the
  // corrected question.
  const piece = { requestId: 'a', type: 'answer', data: { chunk: '旧答' } };
  // The line break at the end doesn't count when the words are compared or asked again; the
  // request carries 两数之和.
  const found = { questionText: '两数之和\n', questionType: 'other' };
  tell('screenshot:captured', { ...CAPTURE, requestId: 'a' });
  tell('screenshot:chunk', { requestId: 'a', type: 'question-identified', data: found });
  tell('screenshot:chunk', piece);
  tell('screenshot:done', { requestId: 'a', qaId: 'qa' });
  // The same words again are no new question.
  await userEvent.click(screen.getByText('改字'));
  await userEvent.keyboard('{Enter}');
  await userEvent.click(button('重新生成（本场）'));
  tell('answer:error', {
    roundNum: Number(questions()[0]?.dataset.round),
    reason: 'network',
    message: '',
  });

  await userEvent.click(screen.getByText('改字'));
  await userEvent.keyboard('{End}，要 O(n){Enter}');
  const text = '两数之和，要 O(n)';
  // Answers the `interview:ask` that the correction sent. From here on the row goes by round 1,
  // and later requests are regenerations of it.
  tell('question:new', { roundNum: 1, text, sourceType: 'manual' });
  tell('screenshot:chunk', piece);
  // No answer shows although the late piece has arrived, and the focus is back on the row after
  // the edit.
  expect([answer(), document.activeElement]).toEqual([undefined, questions()[0]]);
  // Skipped before it had an answer of its own, the question shows the screenshot's old one again,
  // which must not be saved under the new words.
  tell('answer:skipped', { roundNum: 1, kind: 'duplicate', message: '' });
  expect(answer()).toBe('旧答');
  // Rounds are saved in order, so the old answer would have come before this one.
  ask(2, '二', '二答');
  await waitFor(() => expect(saved()).toMatchObject([{ roundNumber: 2 }]));

  await userEvent.click(screen.getByText(text));
  await userEvent.click(button('重新生成（本场）'));
  // Ends without a `latencyMs`. It is saved, but when the next attempt fails the screen goes back
  // to 旧答 and not to 新.
  tell('answer:chunk', { roundNum: 1, chunk: '新', isEnd: true });
  const round = { roundNumber: 1, questionText: text, aiAnswer: '新', sourceType: 'manual' };
  await waitFor(() => expect(saved().slice(1)).toEqual([round]));
  await userEvent.click(button('重新生成（本场）'));
  tell('answer:error', { roundNum: 1, reason: 'network', message: '' });
  expect(answer()).toBe('旧答');
  await userEvent.click(button('重新生成（本场）'));
  tell('answer:chunk', { roundNum: 1, chunk: '新答', isEnd: true, latencyMs: 900 });
  const whole = { ...round, aiAnswer: '新答', aiLatencyMs: 900 };
  // The whole answer is sent as a second save of the same round, after the earlier one.
  await waitFor(() => expect(saved().slice(1)).toEqual([round, whole]));
  const again = ['interview:regenerate', { roundNum: 1, questionText: text }];
  expect(heard(/ask|regenerate/)).toEqual([
    ['interview:regenerate', { roundNum: expect.any(Number), questionText: '两数之和' }],
    ['interview:ask', text],
    ...[again, again, again],
  ]);
});

test('a selection holds its answer still, but not against the next question', async () => {
  const { ask, tell, answer } = await openInterview();
  ask(1, '问');
  tell('answer:chunk', { roundNum: 1, chunk: '幂等', isEnd: false });
  select('幂等');
  // The rest has arrived, but changing the text would destroy the selection, so the screen stays
  // at 幂等.
  tell('answer:chunk', { roundNum: 1, chunk: '是指', isEnd: true });
  expect(answer()).toBe('幂等');
  ask(2, '又问', '又答');
  expect([answer(), screen.queryByRole('toolbar')]).toEqual(['又答', null]);

  // The button is pressed and not released, as at the start of a selection. That must not keep the
  // next question away either.
  fireEvent.mouseDown(screen.getByText('又答'));
  ask(3, '再问', '再答');
  expect(answer()).toBe('再答');
});

test('an answer goes on for whoever has selected in it and turned to another program', async () => {
  const { ask, tell, answer } = await openInterview();
  ask(1, '问');
  tell('answer:chunk', { roundNum: 1, chunk: '幂等', isEnd: false });
  select('幂等');
  // Leaving the window gives up the hold: the next piece is shown and the toolbar goes.
  fireEvent.blur(window);
  tell('answer:chunk', { roundNum: 1, chunk: '是指', isEnd: false });
  expect([answer(), screen.queryByRole('toolbar')]).toEqual(['幂等是指', null]);
});

test('a copied answer says that a machine wrote it, and has no marks of bold words', async () => {
  // `setup` puts a clipboard of its own in place, which the test can read back.
  const user = userEvent.setup();
  const { ask, toast, pass } = await openInterview();
  ask(1, '问', '先**拆包**');
  await user.click(button('复制回答'));
  expect(await navigator.clipboard.readText()).toBe('先拆包\n\n（以上内容由 AI 生成）');
  await waitFor(() => expect(toast()).toBe('已复制回答'));
  await pass(1800);
  expect(toast()).toBeUndefined();
});

test('an answer from the own experience keeps its bold words when it is whole, and is copied without marks', async () => {
  const user = userEvent.setup();
  const { ask, tell, answer } = await openInterview();
  const bold = () => texts([...document.querySelectorAll<HTMLElement>('.qv-answer-body strong')]);
  ask(1, '问');
  tell('answer:chunk', { roundNum: 1, chunk: '【本人经历】\n\n我先**拆包**', isEnd: false });
  expect(bold()).toEqual(['拆包']);
  // The four asterisks of the hidden digits are no bold marks: they stay as text and 拆包 remains
  // the only bold word.
  tell('answer:chunk', { roundNum: 1, chunk: '，138****0000。', isEnd: true });
  expect([answer(), bold()]).toEqual(['【你的经历】我先拆包，138****0000。', ['拆包']]);
  await user.click(button('复制回答'));
  // A string given to `toMatch` only has to occur in the text. The copy keeps the heading 【本人经历】,
  // which the screen words as 【你的经历】.
  expect(await navigator.clipboard.readText()).toMatch('【本人经历】\n\n我先拆包，138****0000。\n');
});

test('another interview begins without rounds; the same one again keeps them', async () => {
  const { ask, tell, answer } = await openInterview();
  ask(1, '问', '答');
  tell('interview:context-changed', CONTEXT);
  // An empty id is not another interview: the new 三面 reaches the title and the rounds stay. Only a
  // different id clears them.
  tell('interview:context-changed', { ...CONTEXT, interviewId: '', round: '三面' });
  expect([answer(), screen.getByTitle(/前端/).textContent]).toEqual([
    '答',
    '前端开发工程师 · 三面',
  ]);
  tell('interview:context-changed', { ...CONTEXT, interviewId: 'another' });
  expect(answer()).toBeUndefined();
});
