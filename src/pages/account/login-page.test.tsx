/*
 * Drives the login page as a person would, by labels, keys and clicks, against a played server and
 * a fake core, and checks the texts, the focus and the buttons that result. Each test opens the
 * login page anew, with the captcha's dialog host beside it. A fault is planted on the server just
 * before the step that is to meet it, so the order of planting and pressing matters.
 */
import { act, cleanup, configure, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { FakeClock } from '#shared/time/testing/fake-clock';
import { LOGIN, SMS_CODE } from '../../../stand-ins/server/seed';
import { useAuthStore } from '../frame/session/auth-store';
import { playBrowser } from '../frame/testing/browser';
import { FakeCore } from '../frame/testing/fake-core';
import { holdReply } from '../frame/testing/on-the-server';
import { openPage } from '../frame/testing/open-page';
import { playServer } from '../frame/testing/server';
import { pageClock } from '../frame/time/page-clock';
import { CaptchaModalHost } from './captcha/captcha-modal-host';
import { useSmsCaptchaStore } from './captcha/sms-captcha';
import { LoginPage } from './login-page';

/** With all tests running at once, a second passes quickly. */
configure({ asyncUtilTimeout: 4000 });

const SEND = 'POST /auth/sms/send';
const CAPTCHA = 'GET /auth/sms/captcha';

const server = await playServer();
/**
 * Made anew for each test, so that what it heard comes from that test alone.
 */
let core: FakeCore;
beforeEach(() => {
  playBrowser();
  core = new FakeCore();
  // The start page is a bare text: seeing it proves that the login led away from the form.
  openPage(
    [
      { path: '/', element: '首页' },
      {
        path: '/login',
        element: (
          <>
            <CaptchaModalHost />
            <LoginPage />
          </>
        ),
      },
    ],
    '/login',
  );
});
afterEach(async () => {
  // The store outlives the page. A request left in it would show a picture in the next test, and
  // its promise would stay open.
  useSmsCaptchaStore.getState().pending?.resolve(false);
  cleanup();
  // The session is kept in a store as well, so a person signed in by one test would still be so in
  // the next.
  await act(() => useAuthStore.getState().logout());
  vi.restoreAllMocks();
});

const user = userEvent.setup();
/**
 * A name given as a string must match in full: "登录" doesn't find "密码登录". When nothing matches this
 * throws, so pressing a button also checks that it is there.
 */
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
const field = (name: string) => screen.getByLabelText<HTMLInputElement>(name);
const press = (name: string) => user.click(button(name));
const says = (text: string) => screen.findByText(text);

/**
 * Types sign by sign, so a phone passes through the form's clean-up at each key.
 */
async function enter(name: string, text: string): Promise<void> {
  await user.clear(field(name));
  await user.type(field(name), text);
}

/** Asks for a code for a phone from which the server wants a picture read first. */
async function meetCaptcha(phone = LOGIN.phone): Promise<void> {
  // Refuses one send only; the one that carries the picture's answer is treated normally.
  server.steer.next(SEND).refuse(400, { errorCode: 'CAPTCHA_REQUIRED' });
  await enter('请输入手机号', phone);
  await press('获取验证码');
  await screen.findByAltText('图形验证码');
}

/**
 * The server's text is read at the moment of the call, so the picture to be answered must have
 * been drawn before.
 */
const readPicture = () => user.type(field('图中的字符'), `${server.captchaText}{Enter}`);

const isCaptchaShown = () => screen.queryByText('请先完成图形验证') !== null;

/** Lets each second of the countdown be drawn, as in life. */
async function watchSeconds(clock: FakeClock, seconds: number): Promise<void> {
  for (let second = 0; second < seconds; second++) await act(() => clock.advance(1000));
}

test('a person signs in by password without touching the mouse', async () => {
  // Nothing is clicked first: the phone field has the focus from the start and takes the paste,
  // cut down to eleven digits.
  await user.paste('+86 199 0000 1234');
  await says('首次使用直接登录即可，无需注册');
  button('密码登录').focus();
  await user.keyboard('{Enter}');
  await says('首次使用请用验证码登录，无需注册');
  // From the tab button the first Tab leads to the phone, the second to the password, the third to
  // the eye, which the space presses. Braces and square brackets name keys here, so the password
  // must have none.
  await user.keyboard(`{Tab}{Tab}${LOGIN.password}{Tab} `);
  expect(field('请输入密码').type).toBe('text');
  await user.keyboard('{Tab}{Enter}');

  await says('首页');
  await says('登录成功，欢迎回来');
  expect(useAuthStore.getState()).toMatchObject({ isLoggedIn: true, user: { nickname: '林知夏' } });
});

test('a person signs in by SMS after reading a picture', async () => {
  await meetCaptcha();
  // Typed without a click, which works only if the picture's field has taken the focus.
  await user.keyboard('????{Enter}');
  await says('图形验证码不对，请重新输入');
  await enter('请输入验证码', SMS_CODE);
  // The phone and the code are both filled in, yet no login is possible while the picture is
  // unread.
  expect(button('登录').disabled).toBe(true);

  // The wrong answer made the flow fetch another picture, and the right text must be read for that
  // one.
  await waitFor(() => screen.getByAltText('图形验证码'));
  await readPicture();
  await says('验证码已发送');
  expect(isCaptchaShown()).toBe(false);
  expect(document.activeElement).toBe(field('请输入验证码'));
  await press('登录');
  await says('首页');
});

test('a person can ask for another code after a minute', async () => {
  const clock = new FakeClock();
  // Only the page's clock is replaced; the waiting done by the testing library goes on in real
  // time.
  vi.spyOn(pageClock, 'setTimeout').mockImplementation((run, ms) => clock.setTimeout(run, ms));
  await enter('请输入手机号', LOGIN.phone);
  await press('获取验证码');
  await says('60s 后重新获取');
  // Checks both sides of the limit: after 59 of the 60 seconds the button still counts, and one
  // more frees it.
  await watchSeconds(clock, 59);
  expect(button('1s 后重新获取').disabled).toBe(true);
  await watchSeconds(clock, 1);
  expect(button('获取验证码').disabled).toBe(false);
});

describe('a login that fails says why, and keeps what was typed', () => {
  const login = 'POST /auth/password/login';
  // The faults are functions, run inside each test. Planted while the table is built, they would
  // all be in place before the first test.
  test.each([
    ['the server refuses it', () => server.steer.next(login).refuse(400), '手机号或密码错误'],
    [
      'the server explains more than strangers should know',
      () => server.steer.next(login).refuse(404, { message: '该手机号未注册' }),
      '手机号或密码错误',
    ],
    ['there is no connection', () => server.steer.next(login).cut(), '网络异常，请检查网络后重试'],
    [
      'it is one of too many',
      () => server.steer.next(login).refuse(429),
      '操作较频繁，请稍后再试。',
    ],
    [
      'the server says how long to wait after too many tries',
      () => server.steer.next(login).refuse(429, { message: '尝试次数过多，请 15 分钟后再试' }),
      '尝试次数过多，请 15 分钟后再试',
    ],
    [
      'the server is being maintained',
      () => server.steer.next(login).refuse(503, { message: '系统维护中，预计 8 点恢复' }),
      '系统维护中，预计 8 点恢复',
    ],
    [
      'the server is too busy',
      () => server.steer.next(login).refuse(500, { message: '系统繁忙，请稍后再试' }),
      '系统繁忙，请稍后再试',
    ],
    ['the server is in trouble', () => server.steer.next(login).refuse(502), /^服务暂时出了点问题/],
  ])('%s', async (_, prepare, text) => {
    prepare();
    await enter('请输入手机号', LOGIN.phone);
    await press('密码登录');
    await enter('请输入密码', LOGIN.password);
    await press('登录');
    await screen.findByText(text);
    // Neither field is emptied, and the button works again, so a person can correct one of them
    // and retry.
    expect([field('请输入手机号').value, field('请输入密码').value]).toEqual([
      LOGIN.phone,
      LOGIN.password,
    ]);
    expect(button('登录').disabled).toBe(false);
  });
});

test.each([
  [429, '暂时无法验证，请稍后重新获取'],
  [503, '暂时无法验证，请稍后重新获取'],
  [400, '登录失败，请检查手机号和验证码'],
])('a code that is refused with %i is answered with "%s"', async (status, text) => {
  // The same message comes with each status. It is shown for 429 and 503, but a 400 is a refusal
  // of the code and gets the general text.
  const message = '暂时无法验证，请稍后重新获取';
  server.steer.next('POST /auth/sms/login').refuse(status, { message });
  await enter('请输入手机号', LOGIN.phone);
  await enter('请输入验证码', SMS_CODE);
  await press('登录');
  await says(text);
});

test('screen readers hear that a phone number is wrong, and why', async () => {
  await enter('请输入手机号', '129');
  // Found by its description, so the test fails if the hint is on the page but not tied to the
  // field.
  const phone = screen.getByRole('textbox', { description: /手机号格式不对/ });
  expect(phone.getAttribute('aria-invalid')).toBe('true');
  await enter('请输入手机号', LOGIN.phone);
  // The same element is asked again, so the field must be kept and not replaced when the number
  // becomes right.
  expect(phone.getAttribute('aria-invalid')).toBe('false');
});

describe('a request for a code that waits for a picture', () => {
  test('is given up without a word', async () => {
    await meetCaptcha();
    await press('取消');
    await waitFor(() => expect(isCaptchaShown()).toBe(false));
    expect(button('获取验证码').disabled).toBe(false);
    // Cancelling resolves the request with false instead of rejecting it, so there is no failure
    // to report.
    expect(screen.queryByRole('alert')).toBeNull();
  });

  test('goes on in a dialog when its form has gone', async () => {
    await meetCaptcha();
    // Leaving the code tab removes the form's place for the picture, while the request stays in
    // the store for the dialog to take up.
    await press('密码登录');
    const dialog = within(await screen.findByRole('dialog'));
    // The dialog draws a picture of its own, so its arrival has to be awaited before the answer is
    // read from the server.
    await dialog.findByAltText('图形验证码');
    await readPicture();
    await says('验证码已发送');
    expect(screen.queryByRole('dialog')).toBeNull();
  });

  test('ends when a code for another phone needs no picture', async () => {
    await meetCaptcha('13800000001');
    await enter('请输入手机号', '13800000002');
    await press('获取验证码');
    await says('验证码已发送');
    expect(isCaptchaShown()).toBe(false);
  });

  test('outlasts a code that comes late for the number before', async () => {
    const late = holdReply('sendSms');
    await enter('请输入手机号', '13800000001');
    await press('获取验证码');
    // The first send must have had its answer before a refusal is planted, or the refusal would
    // fall to it and not to the second.
    await late.answered;
    await meetCaptcha();
    await late.deliver();
    // A late success must not clear the store: the entry in it belongs to the newer number.
    expect(isCaptchaShown()).toBe(true);
  });

  test('ends when the number is corrected, which gets a code of its own', async () => {
    await meetCaptcha('13800000001');
    await enter('请输入手机号', LOGIN.phone);
    await waitFor(() => expect(isCaptchaShown()).toBe(false));
    await press('获取验证码');
    await says('60s 后重新获取');
    // The countdown for the number before is still running, but another number can be asked for at
    // once.
    await enter('请输入手机号', '13800000002');
    await press('获取验证码');
    // The lists must also be equally long, so a send too many fails as well as one that is
    // missing.
    await waitFor(() =>
      expect(
        server.log.filter(({ request }) => request === SEND).map(({ body }) => body),
      ).toMatchObject([{ phone: '13800000001' }, { phone: LOGIN.phone }, { phone: '13800000002' }]),
    );
  });

  test('gets another picture when the first does not come', async () => {
    // Cuts the request for the picture, which is made only after the send has been refused.
    server.steer.next(CAPTCHA).cut();
    server.steer.next(SEND).refuse(400, { errorCode: 'CAPTCHA_REQUIRED' });
    await enter('请输入手机号', LOGIN.phone);
    await press('获取验证码');
    await says('图形验证码加载失败，请点「换一张」重试');
    await press('换一张');
    await screen.findByAltText('图形验证码');
    expect(screen.queryByRole('alert')).toBeNull();
  });

  test('fails with the words of the server', async () => {
    await meetCaptcha();
    // Planted once the picture is there, so it meets the send with the answer. A 403 is no
    // complaint about the picture and goes to the form.
    server.steer.next(SEND).refuse(403, { message: '该号码暂时无法接收短信' });
    await readPicture();
    await says('该号码暂时无法接收短信');
    expect(isCaptchaShown()).toBe(false);
  });
});

test('the agreements open in the browser', async () => {
  await user.click(screen.getByText('《用户协议》'));
  await user.click(screen.getByText('《隐私政策》'));
  // The links reach the core as messages, in the order of the clicks, and nothing else may have
  // been sent to it.
  expect(core.heard).toEqual([
    ['app:open-link', 'https://quorvel.example/terms'],
    ['app:open-link', 'https://quorvel.example/privacy'],
  ]);
});
