/*
 * Plays logins at other providers in the rendered page, against a played server and a fake core.
 * `openLogin` sets up the page with hurried polls and no remembered binding, and the helpers after
 * it walk through the steps that several tests share. The tests then look at the screen, the auth
 * store, the server's log and the addresses the core was asked to open.
 */
import { screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { Link } from 'react-router-dom';
import { expect, onTestFinished, test } from 'vitest';
import type { OAuthTicket, WechatTicket } from '#shared/api/session';
import { LOGIN, SMS_CODE } from '../../../../stand-ins/server/seed';
import { api } from '../../frame/api/api';
import { startServerData } from '../../frame/query/server-data';
import { useAuthStore } from '../../frame/session/auth-store';
import { playBrowser } from '../../frame/testing/browser';
import { FakeCore } from '../../frame/testing/fake-core';
import { serverIsBack } from '../../frame/testing/on-the-server';
import { openPage } from '../../frame/testing/open-page';
import { press } from '../../frame/testing/press';
import { playServer } from '../../frame/testing/server';
import { stopTime } from '../../frame/testing/stop-time';
import { LoginForm } from '../login-form';
import { enterCode, hurryPolls } from '../testing/verbs';
import { pendingBinding } from './provider-flow';
import { ProviderLogins } from './provider-logins';

const server = await playServer();

function openLogin(form = <ProviderLogins />) {
  playBrowser();
  hurryPolls();
  // It lives at module level, so a binding left by an earlier test would bring the phone form at
  // once instead of a new ticket.
  pendingBinding.clear();
  const core = new FakeCore();
  openPage(
    [
      { path: '/login', element: form },
      { path: '/', element: <Link to="/login">home</Link> },
    ],
    '/login',
  );
  const opened = () =>
    core.heard.filter(([name]) => name === 'app:open-link').map(([, url]) => url);
  return { core, opened };
}

/**
 * Finds requests by a part of their text. `/tickets/` with its closing slash matches the polls,
 * whose path goes on with an id, but not the creation of a ticket, whose path ends in `tickets`.
 */
const asked = (part: string) => server.log.filter(({ request }) => request.includes(part));

async function comeToThePhone(): Promise<void> {
  await press('抖音登录');
  // The timer shows that the flow is waiting for an outcome. Only then is there a ticket to scan,
  // and a later poll brings the phone step.
  await screen.findByRole('timer');
  server.areas.providers.scan();
  await screen.findByText('绑定手机号后才能登录');
}

async function namePhone(): Promise<void> {
  await userEvent.type(await screen.findByPlaceholderText('请输入手机号'), '19900005678');
  await enterCode(SMS_CODE);
  await press('绑定并登录');
}

test('the other ways to sign in come once the server answers', async () => {
  onTestFinished(startServerData());
  server.steer.always('GET /auth/providers').refuse(429);
  openLogin();
  // Waits for the refusal first. If the server worked before that, the providers could come with
  // the first request, and the recovery would go untested.
  await waitFor(() => expect(asked('providers')[0]?.status).toBe(429));
  server.steer.always('GET /auth/providers').work();
  serverIsBack();
  await screen.findByRole('button', { name: '微信登录' });
});

test('somebody new names a phone, also after having left the form once', async () => {
  const { core, opened } = openLogin();
  const attribution = { source: 'campus', medium: 'poster', campaign: 'autumn' };
  core.answer('attribution:take', () => attribution);
  await comeToThePhone();
  await press('取消登录');
  await press('抖音登录');
  await namePhone();

  await screen.findByText('home');
  expect(useAuthStore.getState().user).toMatchObject({ phone: '19900005678', douyinBound: true });
  expect(asked('phone-binding')[0]?.body).toMatchObject({ attribution });
  // The login button was pressed twice, but one address was opened: the second press took up the
  // remembered token instead of creating a ticket.
  expect(opened()).toHaveLength(1);
});

test('who has signed in without that phone leaves their scan to nobody', async () => {
  openLogin(<LoginForm />);
  await comeToThePhone();
  await press('取消登录');
  await userEvent.type(screen.getByPlaceholderText('请输入手机号'), LOGIN.phone);
  await press('密码登录');
  await userEvent.type(screen.getByPlaceholderText('请输入密码'), LOGIN.password);
  await press('登录');
  await press('home', 'link');

  await press('抖音登录');
  // The timer, not the phone form, shows that the binding left behind is no longer taken up after
  // the password login.
  await screen.findByRole('timer');
});

test('a binding that has expired is begun anew, and a server that fails is tried again', async () => {
  const { opened } = openLogin();
  await comeToThePhone();
  // The 404 counts as a missing binding, so the flow forgets the token and the restart below has
  // to create a new ticket.
  server.steer.next('POST /auth/oauth/phone-binding').refuse(404);
  await namePhone();
  await screen.findByText('绑定已过期，请重新发起');

  server.steer.always('GET /auth/oauth/tickets/{id}').refuse(502);
  await press('重新发起');
  await screen.findByText('网络异常，请检查网络后重试');
  expect(screen.getByRole('button', { name: '重试' })).toBeTruthy();
  // Two different addresses, one for each ticket: the restart didn't open the first one again.
  expect(new Set(opened()).size).toBe(2);
});

test('a page that would report to somebody else is neither framed nor opened', async () => {
  const { opened } = openLogin();
  // Asked for directly, so that the altered replies below are proper tickets in everything but
  // their address.
  const wechat: WechatTicket = await api.createWechatLoginTicket();
  const alipay: OAuthTicket = await api.createOauthLoginTicket('alipay');
  server.steer
    .next('POST /auth/wechat/tickets')
    .answer({ ...wechat, qrUrl: wechat.qrUrl.replace('callback', 'callback%3Fnext%3D1') });
  server.steer
    .next('POST /auth/oauth/alipay/tickets')
    .answer({ ...alipay, authorizeUrl: alipay.authorizeUrl.replace('%2Falipay', '%2Fdouyin') });

  await press('微信登录');
  await screen.findByText('二维码加载失败，请稍后重试');
  expect(document.querySelector('iframe')).toBeNull();
  await press('关闭');
  await press('支付宝登录');
  await screen.findByText('支付宝授权未完成，请重试');
  // Neither an opened address nor a poll: the flow ended at the check of the address, which comes
  // before both.
  expect([opened(), asked('/tickets/')]).toEqual([[], []]);
});

test('the wait for the browser counts down from the ticket’s five minutes', async () => {
  openLogin();
  const pass = stopTime();
  await press('支付宝登录');
  const timer = await screen.findByRole('timer');
  // Five minutes are 300 seconds, shown as 5:00; one second later 299 are left, shown as 4:59.
  expect(timer.textContent).toBe('5:00 后过期');
  // Its first poll must not reach the server during the next test.
  await waitFor(() => expect(asked('/tickets/')).toHaveLength(1));
  await pass(1000);
  expect(timer.textContent).toBe('4:59 后过期');
});

test('a login that arrives after the dialog was closed signs nobody in', async () => {
  openLogin();
  const late = { status: 'SUCCESS', ...server.steer.signIn(LOGIN.phone, 'this computer') };
  // The reply is held back for 60,000 ms, so the dialog closes while the first poll is still
  // waiting. Letting that time pass delivers the success to an attempt that is already cancelled.
  server.steer.next('GET /auth/oauth/tickets/{id}').after(60_000).answer(late);
  await press('支付宝登录');
  await waitFor(() => expect(asked('/tickets/')).toHaveLength(1));
  await press('取消');
  server.steer.passTime(60_000);

  await press('抖音登录');
  // At least four polls in the log, where the closed login had made one: the second login is
  // polling by then, and the late reply has had its time to do harm.
  await waitFor(() => expect(asked('/tickets/').length).toBeGreaterThan(3));
  expect(useAuthStore.getState().isLoggedIn).toBe(false);
});
