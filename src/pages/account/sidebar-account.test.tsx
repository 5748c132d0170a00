/*
 * Works the sidebar's account panel as a person would, by the names and texts on the page, against
 * a played server. The tests open the panel through openPanel, press through its dialogs, and
 * judge by the message shown, the session store and the server's log. A reply steered with next
 * meets the next matching request, so it matters whether it is set before or after the panel
 * opens. Many cases are about replies that are lost, late or refused, and what people may be told
 * then.
 */
import { act, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test } from 'vitest';
import { guideKey } from '#shared/guides/store';
import { LOGIN, SMS_CODE } from '../../../stand-ins/server/seed';
import { newCue } from '../../../stand-ins/server/steering';
import { useAuthStore } from '../frame/session/auth-store';
import { formKey, keepForm } from '../frame/session/kept-forms';
import { playBrowser } from '../frame/testing/browser';
import { FakeCore } from '../frame/testing/fake-core';
import { holdReply } from '../frame/testing/on-the-server';
import { openPage } from '../frame/testing/open-page';
import { press } from '../frame/testing/press';
import { playServer } from '../frame/testing/server';
import { SidebarAccount } from './sidebar-account';
import { enterCode, hurryPolls } from './testing/verbs';

/**
 * Shared by the tests below: steer scripts replies, areas.providers plays the providers' side, and
 * log lists the requests with their status.
 */
const server = await playServer();

async function openPanel() {
  playBrowser();
  const core = new FakeCore('win32');
  // Signs in at the server directly, without the login form. The clone keeps the session store
  // from sharing objects with what signIn returned.
  const { token, user } = structuredClone(server.steer.signIn(LOGIN.phone, 'this computer'));
  useAuthStore.setState({ token, user, isLoggedIn: true });
  // The login page is a mere paragraph here; expectSignedOut looks for its text.
  openPage([
    { path: '/', element: <SidebarAccount /> },
    { path: '/login', element: <p>login page</p> },
  ]);
  await press('林知夏');
  return { core, user };
}

/**
 * Finds the button by its accessible description, such as the provider's name, and not by its own
 * label.
 */
const pressBeside = async (description: string) =>
  userEvent.click(await screen.findByRole('button', { description }));
const asked = (request: string) => server.log.filter((one) => one.request === request);

/**
 * Waits for the page first: the store is logged out before the navigation, so its state can then
 * be checked without waiting.
 */
async function expectSignedOut(): Promise<void> {
  await screen.findByText('login page');
  expect(useAuthStore.getState().isLoggedIn).toBe(false);
}

test('people see whose account it is, and can sign out of it', async () => {
  await openPanel();
  const row = screen.getByRole('button', { name: '林知夏' });
  expect(await screen.findAllByText('199****1234')).toHaveLength(2);
  // Closing by keyboard runs changeOpen(false), which gives the focus back to the row.
  await userEvent.keyboard('{Escape}');
  expect(document.activeElement).toBe(row);

  await userEvent.click(row);
  await press('退出登录');
  await press('退出');
  await expectSignedOut();
});

test('the question before a logout says that an unsaved form would be lost', async () => {
  const { user } = await openPanel();
  const key = formKey('draft', user.id);
  // The second round keeps a form under the same key with nothing unsaved, so the warning has to
  // go again.
  for (const holdsUnsaved of [true, false]) {
    keepForm(key, { state: '', since: 'visit elsewhere', holdsUnsaved });
    await press('退出登录');
    // The question must be there before the warning is looked for, or its absence would prove
    // nothing.
    await screen.findByText(/^退出后需重新/);
    expect(screen.queryByText(/^还有填写的内容没保存/) !== null).toBe(holdsUnsaved);
    await press('取消');
    // Choosing a task closed the panel, so the next round has to open it again.
    await userEvent.click(screen.getByRole('button', { name: '林知夏' }));
  }
});

test('a nickname is saved trimmed; a blank or refused one stays to be mended', async () => {
  await openPanel();
  await press('编辑');
  const input = screen.getByRole('textbox', { name: '昵称' });
  await userEvent.clear(input);
  // Two blanks trim to an empty name, which rename turns down before it sends a request.
  await userEvent.type(input, '  {Enter}');
  await screen.findByText('昵称不能为空');
  expect(asked('PUT /user/profile')).toEqual([]);

  server.steer.next('PUT /user/profile').cut();
  // The two blanks are still in the field, so it now holds "  小夏 ", which is saved as "小夏".
  await userEvent.type(input, '小夏 {Enter}');
  await screen.findByText('昵称没改成功，请检查网络后再试');
  server.steer.next('PUT /user/profile').refuse(400, { message: '昵称含有不能使用的词' });
  await press('保存');
  await screen.findByText('昵称含有不能使用的词');
  await press('保存');
  await screen.findByText('昵称已更新');
  expect(useAuthStore.getState().user?.nickname).toBe('小夏');
});

test('a new nickname stays, though an earlier read is slow and the next one fails', async () => {
  const { user } = await openPanel();
  const late = newCue();
  // This read takes the first steered reply, with the old nickname, and stays open until the cue
  // is given.
  server.steer.next('GET /user/profile').until(late).answer(user);
  const earlier = useAuthStore.getState().refreshProfile();
  // Meets the read that follows the rename, so the new name can come only from what rename passes
  // to refreshProfile.
  server.steer.next('GET /user/profile').refuse(500);
  await press('编辑');
  await userEvent.type(screen.getByRole('textbox', { name: '昵称' }), '小{Enter}');
  await screen.findByText('昵称已更新');
  // The old profile arrives only now, after the rename, and mustn't put the old name back.
  late.give();
  await earlier;
  expect(useAuthStore.getState().user?.nickname).toBe('林知夏小');
});

test('what is bound can be unbound though it is offered no longer, also when the profile fails', async () => {
  // Neither value is the boolean true, and no unbound provider may be offered because of them.
  server.steer.always('GET /auth/providers').answer({ wechatLogin: 'true', alipayLogin: 1 });
  server.areas.providers.bind('douyin', LOGIN.phone);
  await openPanel();
  // Until this reply is in, a missing offer could just mean that nothing has been read yet.
  await waitFor(() => expect(asked('GET /auth/providers')[0]?.status).toBe(200));
  await pressBeside('抖音');
  await screen.findByText(/仍可用手机号 199\*\*\*\*1234 登录/);
  expect(screen.queryByText('未绑定')).toBeNull();

  server.steer.next('GET /user/profile').refuse(500);
  await press('解除绑定');
  await screen.findByText('已解除抖音绑定');
  expect(asked('DELETE /user/oauth/douyin')[0]?.status).toBe(200);
});

test('what was unbound by a request whose reply was lost is said to be', async () => {
  server.areas.providers.bind('douyin', LOGIN.phone);
  await openPanel();
  await pressBeside('抖音');
  // The server does the unbinding, but the page sees a failure; unbind then reads the profile,
  // which no longer has the provider bound.
  server.steer.next('DELETE /user/oauth/douyin').dropReply();
  await press('解除绑定');
  await screen.findByText('已解除抖音绑定');
});

test('binding asks for the own phone’s code first, and again when that was wrong', async () => {
  // Has to come before the polling starts, as it replaces the timer that the polls wait on.
  hurryPolls();
  await openPanel();
  await pressBeside('微信');
  await enterCode('111111');
  await press('下一步');
  await screen.findByText('验证码不正确');
  // The countdown goes on after a wrong code, as the code already sent can be typed again.
  expect(screen.getByRole('button', { name: /后重发$/ })).toBeTruthy();

  // Typed without clearing, so this works only if the wrong code has been taken out of the field.
  await userEvent.type(screen.getByRole('textbox'), SMS_CODE);
  await press('下一步');
  await screen.findByText('请使用要绑定的微信扫码');
  server.areas.providers.scan();
  await screen.findByText('微信绑定成功');
  // The message comes before the profile is refreshed, so the store may follow a little later.
  await waitFor(() => expect(useAuthStore.getState().user?.wechatBound).toBe(true));
});

// Without a message from the server, the dialog explains the conflict itself; with one, it shows
// that message under the ordinary title.
test.each([
  [{}, '该支付宝已绑定其他账号', /^这个支付宝已经绑定在另一个 Quorvel 账号上/],
  [{ message: '这个支付宝已被冻结' }, '绑定支付宝', /^这个支付宝已被冻结$/],
])('a conflict with %j is explained under “%s”', async (said, title, text) => {
  hurryPolls();
  await openPanel();
  await pressBeside('支付宝');
  await enterCode(SMS_CODE);
  await press('下一步');
  await screen.findByRole('timer');
  server.areas.providers.settle({ status: 'CONFLICT', ...said });

  const dialog = within((await screen.findByText(text)).closest('[role=dialog]') as HTMLElement);
  expect(dialog.getByText(title)).toBeTruthy();
  expect(dialog.getByRole('button', { name: '知道了' })).toBeTruthy();
});

test('a new phone takes the account along, and has to sign in', async () => {
  const { user } = await openPanel();
  await press('更换');
  await userEvent.type(screen.getByRole('textbox', { name: '新手机号' }), '19900005678');
  await enterCode('000000', '发送验证码');
  await press('确认更换');
  await screen.findByText('验证码不正确');

  const code = screen.getByPlaceholderText('6 位短信验证码');
  // Cleared first, or the right digits would follow the wrong ones.
  await userEvent.clear(code);
  await userEvent.type(code, SMS_CODE);
  await press('确认更换');
  await expectSignedOut();
  // The same id under the new number shows that the account has moved and no new one was opened.
  expect(server.steer.signIn('19900005678', 'this computer').user.id).toBe(user.id);
});

// The browser repeats some requests by itself, after the session has ended with the first one.
test.each([
  ['is lost', () => server.steer.next('*').dropReply()],
  ['comes too late for the session', () => server.steer.always('*').refuse(401)],
])(
  'a change of phone whose reply %s may have worked, and says which number to try',
  async (_, lose) => {
    await openPanel();
    await press('更换');
    await userEvent.type(screen.getByRole('textbox', { name: '新手机号' }), '19900005678');
    await enterCode(SMS_CODE, '发送验证码');
    // Only now, since '*' matches any request and would otherwise hit the one that sends the code.
    lose();
    await press('确认更换');
    await screen.findByText(/可能已经换好了。如果需要重新登录，请先用新号 19900005678 登录/);
  },
);

/**
 * Gives a function, so that nothing is steered before the test runs. The first try gets no reply
 * and the repeated one gets the status; deleteAccount remembers the lost reply, so the later
 * refusal doesn't count as a plain failure.
 */
const refuseAfterLostReply = (status: number) => () => {
  server.steer.next('DELETE /user/account').cut();
  server.steer.next('DELETE /user/account').refuse(status);
};

test.each([
  ['the session gone', () => server.steer.always('*').refuse(401)],
  ['no account after a lost reply', refuseAfterLostReply(404)],
  ['no reason given after a lost reply', refuseAfterLostReply(409)],
])('a deletion that finds %s may have worked before, and says so', async (_, prepare) => {
  await openPanel();
  await press('注销账号');
  prepare();
  await press('确认注销');
  await screen.findByText(/账号可能已经注销/);
});

// No reply was lost here, so a 404 counts as a failure: the profile still has the provider bound,
// and the deletion isn't unclear.
test('what the server doesn’t offer is not said to be done', async () => {
  server.areas.providers.bind('douyin', LOGIN.phone);
  server.steer.next('DELETE /user/oauth/douyin').refuse(404);
  server.steer.next('DELETE /user/account').refuse(404);
  await openPanel();
  await pressBeside('抖音');
  await press('解除绑定');
  await screen.findByText('解除失败，请稍后重试');

  await press('林知夏');
  await press('注销账号');
  await press('确认注销');
  await screen.findByText('注销失败，请稍后重试');
  expect(useAuthStore.getState().isLoggedIn).toBe(true);
});

test('a refused unbinding isn’t said to be done where the session ends before the profile tells', async () => {
  server.areas.providers.bind('douyin', LOGIN.phone);
  server.steer.next('DELETE /user/oauth/douyin').refuse(500);
  await openPanel();
  await pressBeside('抖音');
  // Held only after the panel is open, so that it catches the read that unbind makes after the
  // refusal.
  const profile = holdReply('getProfile');
  await press('解除绑定');
  await profile.answered;
  // Ends the session between the server's answer and its delivery. Without a user nothing looks
  // bound, so unbind would report success if it didn't check again whose session it is.
  act(() => useAuthStore.getState().handleUnauthorized());
  await profile.deliver();
  expect(screen.queryByText('已解除抖音绑定')).toBeNull();
});

test('an account is deleted with its guide records, unless the server refuses', async () => {
  const { user } = await openPanel();
  const guideKeys = [user.id, 'somebody-else'].map((id) => guideKey('setup', id));
  for (const key of guideKeys) localStorage.setItem(key, '{}');
  const kept = () => guideKeys.map((key) => localStorage.getItem(key) !== null);
  const confirm = async () => {
    await press('注销账号');
    await press('确认注销');
  };

  // The server's message is shown for 409 and 503 only; with 500 the same message gives way to the
  // general text.
  for (const [status, shown] of [
    [409, '还有面试没有结束'],
    [503, '还有面试没有结束'],
    [500, '注销失败，请稍后重试'],
  ] as const) {
    server.steer.next('DELETE /user/account').refuse(status, { message: '还有面试没有结束' });
    await confirm();
    await screen.findByText(shown);
    await press('林知夏');
  }
  expect(kept()).toEqual([true, true]);

  await confirm();
  await expectSignedOut();
  // Only the deleted account's record goes; the other person's stays in the same storage.
  expect(kept()).toEqual([false, true]);
});

test('a panel whose session ends leads to the login', async () => {
  await openPanel();
  // The panel stays open without a user and offers the way to the login instead of closing under
  // the person's hands.
  act(() => useAuthStore.getState().logout());
  await press('去登录');
  await expectSignedOut();
});
