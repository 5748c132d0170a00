/*
 * Tests the feedback drawer, the hosts around it and the plain form page against a played server
 * and a fake core. Each test begins with a reset store, forgotten forms and a new sign-in. The
 * server is steered before the action it concerns: next() is for one coming request, always()
 * holds until it is changed, and until(cue) keeps a reply back until the cue is given. The checks
 * read the page, the server's log of requests, and whether the core would ask before quitting.
 */
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { newCue } from '../../../stand-ins/server/steering';
import { api } from '../frame/api/api';
import { startServerData } from '../frame/query/server-data';
import { forgetForms } from '../frame/session/kept-forms';
import { FakeCore } from '../frame/testing/fake-core';
import { serverIsBack, signInOn } from '../frame/testing/on-the-server';
import { openRoutedPage } from '../frame/testing/open-page';
import { playServer } from '../frame/testing/server';
import { stopTime } from '../frame/testing/stop-time';
import { FeedbackDrawerHost } from './drawer-host';
import { type FeedbackPreset, useFeedbackDrawerStore } from './drawer-store';
import { ErrorScreenFeedback } from './error-screen-feedback';
import { FeedbackFormPage } from './feedback-form-page';
import { PostInterviewFeedbackHint } from './post-interview-hint';
import { SidebarFeedback } from './sidebar-feedback';

const CAPABILITIES = 'GET /feedbacks/capabilities';
const WORDS = '复盘里第六题只有前半句回答';

const server = await playServer();
let core: FakeCore;
beforeEach(() => {
  core = new FakeCore();
  // The store lives as long as its module, so without this an open drawer or a raised count would
  // reach the next test.
  useFeedbackDrawerStore.setState(useFeedbackDrawerStore.getInitialState());
  forgetForms();
  signInOn(server);
});

const click = async (text: string) => userEvent.click(await screen.findByText(text));
/**
 * Compares the whole name of a request, method and path, so 'GET /feedbacks' doesn't match the
 * capabilities or the showcase.
 */
const bodiesOf = (wanted: string) =>
  server.log.filter(({ request }) => request === wanted).map(({ body }) => body);
const drawer = () => document.querySelector('[role=dialog]');
const written = () => document.querySelector('textarea')?.value;

async function write(placeholder: RegExp, text: string): Promise<void> {
  // Pasting hands over the whole text at once instead of key by key, which the limit on a long
  // text needs to be tried in one step.
  await userEvent.click(await screen.findByPlaceholderText(placeholder));
  await userEvent.paste(text);
}

/**
 * Resolves only once the sidebar's entry is there, and that depends on the server's answer about
 * capabilities.
 */
async function openLayout() {
  const element = (
    <>
      <SidebarFeedback />
      <PostInterviewFeedbackHint />
      <FeedbackDrawerHost />
    </>
  );
  const router = openRoutedPage([{ path: '*', element }], '/history');
  await screen.findByTitle('意见反馈');
  return router;
}

async function openDrawer(preset: Partial<FeedbackPreset> = {}) {
  const router = await openLayout();
  // The store is changed from outside React here, so act() makes sure that the drawer is rendered
  // before the test goes on.
  act(() => useFeedbackDrawerStore.getState().openDrawer(preset));
  return router;
}

test('a feedback that fails to go stays as written, and is listed once it has gone', async () => {
  await openDrawer({ type: 'BUG' });
  // The capitals in the name check that the picture's type is found whatever the case: it must
  // become image/jpeg below.
  const file = { fileName: 'SHOT.JPG', filePath: '', fileSize: 1, fileBase64: 'AA==' };
  core.answer('file:open', () => ({ error: '文件大小超过 5MB 限制' }));
  await click('上传');
  await screen.findByText('文件大小超过 5MB 限制');
  core.answer('file:open', () => file);
  // Three pictures reach the limit, at which the upload button goes away; removing the second then
  // leaves two to be sent.
  for (let shots = 0; shots < 3; shots++) await click('上传');
  await waitFor(() => expect(screen.queryByText('上传')).toBeNull());
  await userEvent.click(screen.getByLabelText('删除截图2'));
  await write(/^遇到了什么情况/, WORDS);

  server.steer.next('POST /feedbacks').refuse(429, { message: '今天提交得太多了' });
  await click('提交反馈');
  await screen.findByText('今天提交得太多了');
  await click('提交反馈');
  await screen.findByText(WORDS, { selector: 'h3' });
  const picture = 'data:image/jpeg;base64,AA==';
  // Index 1 is the second attempt. The first was refused with 429, and the pictures must have
  // survived that.
  expect(bodiesOf('POST /feedbacks')[1]).toMatchObject({ screenshots: [picture, picture] });
});

test('a faulty link blocks at once, and its field says so when it is left', async () => {
  await openDrawer({ type: 'COMPETITOR', content: WORDS });
  await write(/自动生成复盘/, '复盘');
  await write(/^或贴上/, 'example.com');
  const complaints = () => screen.getAllByText('链接要以 http:// 或 https:// 开头');
  expect(complaints()).toHaveLength(1);
  // A click on other text takes the focus out of the link field, which brings the second
  // complaint, beside the one that was there at once.
  await click('截图或链接');
  expect(complaints()).toHaveLength(2);
  expect(screen.getByText('提交反馈').closest('button')?.disabled).toBe(true);

  // The faulty link belongs to the type chosen before, so another type lifts the block and keeps
  // the words.
  await click('功能异常');
  expect(written()).toBe(WORDS);
  expect(screen.getByText('提交反馈').closest('button')?.disabled).toBe(false);
});

test('a new token leaves the writer alone; going elsewhere closes, and the next opening goes on', async () => {
  const router = await openDrawer();
  await write(/^遇到了什么情况/, WORDS);
  server.steer.passTime(2000);
  signInOn(server);
  fireEvent.focus(window);
  // Waiting for the second request matters: only then has the page dealt with the new sign-in, and
  // only then does the check of the words prove anything.
  await waitFor(() => expect(bodiesOf(CAPABILITIES)).toHaveLength(2));
  expect(written()).toBe(WORDS);

  await act(() => router.navigate('/resume'));
  // Nobody sees the draft now, but quitting would lose it.
  expect([drawer(), core.asksBeforeQuit]).toEqual([null, true]);
  await userEvent.click(screen.getByTitle('意见反馈'));
  expect(written()).toBe(WORDS);
  // Changing tabs unmounts the form, so the words that are back afterwards come from the kept
  // draft and not from the text field.
  await click('我的反馈');
  await click('写反馈');
  expect(written()).toBe(WORDS);

  // A report that comes with its log keeps the words, and gets the log.
  act(() => useFeedbackDrawerStore.getState().openDrawer({ type: 'BUG', attachErrorLogs: true }));
  expect(written()).toBe(WORDS);
  await click('提交反馈');
  await screen.findByText(WORDS, { selector: 'h3' });
  expect(bodiesOf('POST /feedbacks')).toMatchObject([{ type: 'BUG', attachErrorLogs: true }]);
  await click('写反馈');
  expect([written(), core.asksBeforeQuit]).toEqual(['', false]);
});

test('the way to give feedback is there once the server answers, until it says that it has none', async () => {
  onTestFinished(startServerData());
  // The opening leaves two refused requests in the log and the later focus two more, hence 2 and
  // then 4. Waiting for the count keeps the server from being steered anew too early.
  const hasFailed = (times: number) =>
    waitFor(() => expect(server.log.filter(({ status }) => status === 502)).toHaveLength(times));
  server.steer.always(CAPABILITIES).refuse(502);
  // Not awaited yet: openLayout waits for the sidebar's entry, which can't appear while the
  // capabilities are refused.
  const isThere = openLayout();
  await hasFailed(2);
  server.steer.always(CAPABILITIES).work();
  serverIsBack();
  await isThere;

  server.steer.always(CAPABILITIES).refuse(502);
  fireEvent.focus(window);
  await hasFailed(4);
  // After an earlier success a 502 doesn't take the entry away; only the 404 below does.
  expect(screen.queryByTitle('意见反馈')).not.toBeNull();
  server.steer.always(CAPABILITIES).refuse(404);
  fireEvent.focus(window);
  await waitFor(() => expect(screen.queryByTitle('意见反馈')).toBeNull());
});

test('two replies are read by being shown, and both dots go with one reload', async () => {
  server.areas.feedback.reply('已经排进计划了。');
  await openDrawer();
  // One of the two dots is in the label of the drawer's own tab.
  expect(await screen.findAllByLabelText('有新回复')).toHaveLength(2);
  await click('我的反馈');
  await waitFor(() => expect(screen.queryAllByLabelText('有新回复')).toEqual([]));
  // The replies in the list keep their mark for this showing, although the dots are already gone.
  expect(screen.getAllByText('新回复')).toHaveLength(2);
  // One request from the opening and one reload for both replies together, not one for each.
  expect(bodiesOf(CAPABILITIES)).toHaveLength(2);
});

test('what was sent with the drawer closed is there again when it was refused, and gone when not', async () => {
  await openDrawer({ type: 'BUG' });
  await write(/^遇到了什么情况/, WORDS);
  // Both rounds use the same words: the refusal in the first has to bring them back, or the second
  // would have nothing to send.
  for (const isRefused of [true, false]) {
    const reply = newCue();
    const answer = server.steer.next('POST /feedbacks').until(reply);
    if (isRefused) answer.refuse(500);
    else answer.work();
    await click('提交反馈');
    await userEvent.click(screen.getByLabelText('关闭'));
    act(() => useFeedbackDrawerStore.getState().openDrawer());
    // With the reply still held back, the reopened drawer shows the words but no button that could
    // send them a second time.
    expect([written(), screen.queryByText('提交反馈')]).toEqual([WORDS, null]);
    reply.give();
    await screen.findByText(isRefused ? /^反馈提交失败|^服务/ : /^感谢你的反馈/);
    await waitFor(() => expect(written()).toBe(isRefused ? WORDS : ''));
  }
});

test.each([
  ['', false],
  [', not even when only the next try can tell', true],
])('a feedback whose reply was lost isn’t sent twice%s', async (_, isListMissing) => {
  await openDrawer({ type: 'BUG', content: WORDS });
  server.steer.next('POST /feedbacks').dropReply();
  // With the list refused as well, the first press can only end in a network error. The second
  // press must then find the feedback in the list instead of posting it again.
  if (isListMissing) {
    server.steer.next('GET /feedbacks').refuse(500);
    await click('提交反馈');
    await screen.findByText('网络异常，请检查网络后重试');
  }
  await click('提交反馈');
  await screen.findByText(WORDS, { selector: 'h3' });
  expect(bodiesOf('POST /feedbacks')).toHaveLength(1);
});

test('a feedback with large pictures may take as long as a slow line needs for them', async () => {
  const pass = stopTime();
  const reply = newCue();
  server.steer.next('POST /feedbacks').until(reply).answer(null);
  // Together the three make 9,000,000 characters.
  const screenshots = Array(3).fill('x'.repeat(3_000_000));
  const sent = api.createFeedback({ type: 'BUG', content: WORDS, screenshots });
  await pass(300_000);
  reply.give();
  // There is no expect because none is needed: had the request been given up while the time
  // passed, this would throw.
  await sent;
});

test('an answer and a choice of name show only once the server has them', async () => {
  // The first load of the list fails, so the test also goes through the retry button.
  server.steer.next('GET /feedbacks').refuse(500);
  await openDrawer({ tab: 'mine' });
  await click('重试');
  await click('还没有');
  await screen.findByText(/^收到，我们会再看看/);

  const nickname = screen.getByLabelText('在「大家的建议」里显示我的昵称');
  server.steer.next('PUT /feedbacks/{id}/showcase-name').refuse(409, { message: '稍后再改' });
  await userEvent.click(nickname);
  await screen.findByText('稍后再改');
  // The switch must still be off after the refusal, and it goes on only with the second, accepted
  // try.
  expect(nickname.getAttribute('aria-checked')).toBe('false');
  await userEvent.click(nickname);
  await screen.findByText(/^现在显示你的昵称/);
  await click('大家的建议');
  await screen.findByText(/^林知夏 · /);
});

test('a feedback that can’t be shown costs only itself', async () => {
  const readable = { id: 'f1', type: 'BUG', content: WORDS, status: 'PENDING' };
  // Of three entries, one is null and one has nothing but an id; only the complete one may become
  // an article.
  server.steer.next('GET /feedbacks').answer([null, { id: 'f2' }, readable]);
  await openDrawer({ tab: 'mine' });
  await screen.findByText(WORDS);
  expect(screen.getAllByRole('article')).toHaveLength(1);
});

test('a showcase that the server doesn’t know is empty, and one that is off is no tab', async () => {
  server.steer.next('GET /feedbacks/showcase').refuse(404);
  await openDrawer({ tab: 'showcase' });
  await screen.findByText('还没有公开的建议');

  server.areas.feedback.offer({ showcase: false });
  fireEvent.focus(window);
  // The tab that was open no longer exists, so the drawer falls back to the form, recognised here
  // by its field for the type.
  await screen.findByText('反馈类型');
  expect(screen.queryByText('大家的建议')).toBeNull();
});

test('the error screen takes a report without anything around it', async () => {
  // Rendered without router, layout or drawer host, so the drawer and the toast can only come from
  // the component itself.
  render(<ErrorScreenFeedback />);
  await click('反馈这个问题');
  await write(/^遇到了什么情况/, WORDS);
  await click('提交反馈');
  await screen.findByText(/^感谢你的反馈/);
  expect(bodiesOf('POST /feedbacks')).toMatchObject([
    { type: 'BUG', source: 'error', attachErrorLogs: true },
  ]);
});

test.for([false, true])('the hint after an interview shows in a v5 build: %s', async (isV5) => {
  // The mark has to be set before rendering, because the hint looks for it in an effect that
  // doesn't run again when the mark changes.
  document.documentElement.toggleAttribute('data-ui-v5', isV5);
  onTestFinished(() => document.documentElement.removeAttribute('data-ui-v5'));
  await openLayout();
  if (!isV5) return expect(screen.queryByText('写意见')).toBeNull();
  await click('写意见');
  await screen.findByText('面试实时提示');
  expect(screen.queryByText('写意见')).toBeNull();
});

const PLAIN_ROUTES = [
  { path: '/feedback', element: <FeedbackFormPage /> },
  { path: '*', element: '别处' },
];

test('the plain form sends what was typed as it is, without half an emoji, and leads home', async () => {
  const router = openRoutedPage(PLAIN_ROUTES, '/feedback');
  // One space and 400 emoji make 1 + 400 × 2 = 801 units. What is kept is 1 + 249 × 2 = 499, since
  // another whole emoji would make 501, which is over the limit, and half of one mustn't be sent.
  await write(/^请详细描述/, ` ${'😀'.repeat(400)}`);
  expect(screen.getByText('提交反馈').closest('button')?.disabled).toBe(true);
  await click('账号问题');
  await click('提交反馈');
  await screen.findByText('别处');
  // The leading space is still there, and the untouched screenshots and contact don't appear in
  // the body.
  expect([router.state.location.pathname, bodiesOf('POST /feedbacks')]).toEqual([
    '/',
    [{ type: 'ACCOUNT', content: ` ${'😀'.repeat(249)}` }],
  ]);
});

test('whoever leaves the plain form while it is sent is thanked, and stays where they went', async () => {
  const router = openRoutedPage(PLAIN_ROUTES, '/feedback');
  const reply = newCue();
  server.steer.next('POST /feedbacks').until(reply).work();
  await write(/^请详细描述/, WORDS);
  await click('其他');
  await click('提交反馈');
  // The page is left while the reply is held back, so the success arrives when the form is no
  // longer mounted.
  await act(() => router.navigate('/practice'));
  reply.give();
  await screen.findByText(/^感谢你的反馈/);
  expect(router.state.location.pathname).toBe('/practice');
});

test('what was begun in the plain form stands in the drawer once there is one, until it is sent', async () => {
  const router = openRoutedPage(PLAIN_ROUTES, '/feedback');
  await write(/^请详细描述/, WORDS);
  await act(() => router.navigate('/'));
  // Unmounts everything, so what the drawer shows next can only come from the draft kept outside
  // the components.
  cleanup();
  await openDrawer();
  expect([written(), core.asksBeforeQuit]).toEqual([WORDS, true]);

  cleanup();
  openRoutedPage(PLAIN_ROUTES, '/feedback');
  // Only the type is picked: the words are already there from before, and sending them here must
  // empty the drawer's form too.
  await click('其他');
  await click('提交反馈');
  await screen.findByText('别处');
  expect(core.asksBeforeQuit).toBe(false);
  cleanup();
  await openDrawer();
  expect(written()).toBe('');
});
