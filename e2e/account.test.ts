import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { LOGIN, SMS_CODE } from '../stand-ins/server/seed';
import { accessibilityFaults } from './accessibility';
import { test } from './fixture';

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * The button must have changed to its countdown label before the code is filled in, so the dialog
 * has reacted to the request by then.
 */
async function enterCode(page: Page): Promise<void> {
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('button', { name: '获取验证码' }).click();
  await dialog.getByRole('button', { name: /后重发$/ }).waitFor();
  await dialog.getByPlaceholder('6 位短信验证码').fill(SMS_CODE);
}

test('WeChat’s page shows in a frame that reaches nothing of ours, and a scan signs in', async ({
  loginPage: page,
}) => {
  const scan = page.frameLocator('iframe').getByRole('link', { name: '扫码并确认' });
  await press(page, '微信登录');
  // A locator's `evaluate` runs in the frame that holds its element, so `window`, `parent` and
  // `open` here are those of WeChat's page.
  const reach = await scan.evaluate(() => {
    // A refusal may throw, as `parent.document` does across origins, or give back null, as a
    // blocked `open` does. Both count as false.
    const can = (deed: () => unknown): boolean => {
      try {
        return Boolean(deed());
      } catch {
        return false;
      }
    };
    return {
      origin: location.origin,
      core: can(() => window.appBridge),
      page: can(() => parent.document),
      windows: can(() => open('https://example.com')),
    };
  });
  expect(reach).toEqual({
    origin: 'https://open.weixin.qq.com',
    core: false,
    page: false,
    windows: false,
  });

  await scan.click();
  await page.getByRole('dialog').getByText('绑定手机号后才能登录').waitFor();
  await page.getByRole('dialog').getByPlaceholder('请输入手机号').fill(LOGIN.phone);
  await enterCode(page);
  await press(page, '绑定并登录');

  // The next time the scan alone is enough.
  await press(page, '林知夏');
  await press(page, '退出登录');
  await press(page, '退出');
  await press(page, '微信登录');
  await scan.click();
  await page.getByRole('button', { name: '林知夏' }).waitFor();
});

test('Alipay is bound through the browser, unless it belongs to somebody else', async ({
  quorvel,
  page,
}) => {
  const { providers } = quorvel.server.areas;
  // The binding to another number has to exist before the scan, or the scan would simply succeed.
  providers.bind('alipay', '19900005678');
  await press(page, '林知夏');
  await page.getByText('支付宝').waitFor();
  expect(await accessibilityFaults(page, 'account')).toEqual([]);

  await page.locator('.qv-account-row', { hasText: '支付宝' }).getByRole('button').click();
  await enterCode(page);
  await press(page, '下一步');
  await page.getByRole('timer').waitFor();
  // Until an address has been opened, `at(-1)` gives undefined, which fails the match and makes
  // the poll try again.
  await expect
    .poll(async () => (await quorvel.shell.ask('listOpened')).at(-1))
    .toMatch(/^https:\/\/openauth\.alipay\.com\/oauth2\/publicAppAuthorize\.htm\?/);

  providers.scan();
  await page.getByText(/^这个支付宝已经绑定在另一个 Quorvel 账号上/).waitFor();
});
