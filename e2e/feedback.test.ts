import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { FEEDBACK_CONTENT_MAX } from '#shared/feedback/draft';
import { startServer } from '../stand-ins/server/server';
import { accessibilityFaults } from './accessibility';
import { askCore } from './ask-core';
import { endInterview, startFrom } from './in-interview';
import { compose, goTo } from './page-verbs';
import { startQuorvel } from './quorvel';
import { bePatientWithFloatingPage } from './time-limits';

/**
 * Waits for the focus to reach an element with this text, which also keeps the next key from being
 * pressed too early.
 */
const focused = (page: Page, text: string) => page.locator(':focus', { hasText: text }).waitFor();

test('a fault is reported by keyboard, and an interview closes the drawer', async () => {
  const quorvel = await startQuorvel();
  const { server } = quorvel;
  const page = await quorvel.signIn();
  await goTo(page, '/practice/report/7');
  const entry = page.getByRole('button', { name: /^意见反馈/ });
  const drawer = page.getByRole('dialog', { name: '意见反馈' });

  await entry.press('Enter');
  await focused(page, '写反馈');
  await drawer.getByRole('radio', { name: '功能异常' }).press('Space');
  const content = drawer.getByRole('textbox', { name: '具体说说' });
  // One character short of the limit, although each emoji takes two units of a string's `length`.
  // A limit that counted those units would have no room left for 前.
  const almostFull = '😀'.repeat(FEEDBACK_CONTENT_MAX - 1);
  await content.fill(almostFull);
  await content.press('Control+Home');
  await compose(page, 'qianduan', '前端');
  // The composition brings two characters where one fits. The second of them is dropped, and
  // nothing is cut from the end of the text that was there.
  expect(await content.inputValue()).toBe(`前${almostFull}`);
  // The text is exactly full now, so a typed character changes nothing.
  await page.keyboard.type('端');
  expect(await content.inputValue()).toBe(`前${almostFull}`);
  await content.fill('😀'.repeat(10));
  expect(await accessibilityFaults(page, 'writing')).toEqual([]);
  // Tab on the last control leads to the close button and Shift+Tab leads back, so the focus stays
  // inside the drawer.
  await drawer.getByRole('button', { name: '提交反馈' }).press('Tab');
  await page.locator(':focus[aria-label=关闭]').waitFor();
  await page.keyboard.press('Shift+Tab');
  await focused(page, '提交反馈');
  await page.keyboard.press('Enter');
  await drawer.getByRole('heading', { name: '😀'.repeat(10) }).waitFor();
  expect(server.log.find(({ request }) => request === 'POST /feedbacks')?.body).toMatchObject({
    module: 'review',
    page: 'practice',
    source: 'sidebar',
    osVersion: expect.any(String),
    attachErrorLogs: false,
  });

  // Sending has already moved the focus to the second tab. Three presses of the right arrow lead
  // over the third and fourth and round to the first, 写反馈.
  for (const [tab, text] of [
    ['我的反馈', '问题解决了吗？'],
    ['大家的建议', '这些改进来自用户的建议。'],
    ['联系我们', '微信扫一扫'],
  ] as const) {
    await focused(page, tab);
    await drawer.getByText(text).waitFor();
    expect(await accessibilityFaults(page, tab)).toEqual([]);
    await page.keyboard.press('ArrowRight');
  }
  await focused(page, '写反馈');
  await page.keyboard.press('Escape');
  // Escape must give the focus back to the button that opened the drawer, or a keyboard user would
  // lose their place.
  await page.locator('button:focus', { hasText: '意见反馈' }).waitFor();

  await entry.click();
  await drawer.waitFor();
  await bePatientWithFloatingPage(quorvel.shell);
  await quorvel.shell.ask('steerSound', 'play', {});
  await startFrom(page, server.url);
  await drawer.waitFor({ state: 'detached' });
});

test('an installation is counted from consent on, over a new start, until it is switched off', async () => {
  // Started here because it has to outlive the first instance. `onTestFinished` closes it even
  // when a check fails.
  const server = await startServer({ tls: true });
  onTestFinished(() => server.close());
  server.areas.statistics.countInstalls();
  const counted = () => server.areas.statistics.counted().map(({ event }) => event);
  const posts = () => server.log.filter(({ request }) => request === 'POST /install-events');

  const first = await startQuorvel({ server });
  const has = (name: string) => existsSync(join(first.userData, name));
  const login = await first.windowAt((hash) => hash.startsWith('#/login'));
  // Before consent the funnel's file exists already, but there is no id and nothing has been sent.
  expect([has('install-funnel.json'), has('install-id'), posts()]).toEqual([true, false, []]);
  // The first attempt fails, so the launch can be counted only by a later one.
  server.steer.next('POST /install-events').refuse(503);
  await login.locator('[role=dialog]:focus').waitFor();
  await login.getByRole('button', { name: '同意', exact: true }).click();
  await first.until('the refusal', async () => posts()[0]?.status === 503);
  await first.quit();

  const second = await startQuorvel({ server, userData: first.userData });
  await second.until('the launch', async () => counted().includes('install.first_launch'));
  const page = await second.signIn();
  await bePatientWithFloatingPage(second.shell);
  await second.shell.ask('steerSound', 'play', {});
  await startFrom(page, server.url);
  await endInterview(second, await second.floatingWindow());
  await second.until('the interview', async () => counted().includes('install.first_session'));
  // The header names of all posts so far are gathered, the refused one included, as none may tie
  // the count to an account or a device.
  const sent = posts().flatMap(({ headers }) => Object.keys(headers));
  expect(sent.filter((name) => /authorization|fingerprint|cookie/i.test(name))).toEqual([]);

  await askCore(page, 'statistics:switch', false);
  // Both instances use the same folder, so the first one's path still fits. The file must be gone
  // as soon as the call is answered, as nothing is polled here.
  expect(has('install-id')).toBe(false);
});
