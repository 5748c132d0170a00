import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { describe, expect } from 'vitest';
import { LOGIN, SMS_CODE } from '../stand-ins/server/seed';
import { accessibilityFaults } from './accessibility';
import { askCore } from './ask-core';
import { test } from './fixture';
import { startQuorvel } from './quorvel';
import { HOME, signIn } from './sign-in';

const NEW_PHONE = '13800001111';

test('who has signed in stays so after a restart, and no file tells the tokens', async () => {
  const first = await startQuorvel();
  const page = await first.mainWindow();
  await signIn(page);
  await page.reload();
  await page.getByText(HOME).waitFor();
  const tokens = await tokensOf(page);
  await first.quit();

  const second = await startQuorvel({ userData: first.userData, server: first.server });
  await (await second.mainWindow()).getByText(HOME).waitFor();
  await second.quit();

  expect(filesWith(first.userData, 'sealed:v1:')).not.toEqual([]);
  expect(tokens.flatMap((token) => filesWith(first.userData, token))).toEqual([]);
  expect(tokens.filter((token) => (first.log + second.log).includes(token))).toEqual([]);
});

describe('on the login page', () => {
  test('a new phone signs in by SMS, also when the server wants a picture read', async ({
    quorvel,
    loginPage: page,
  }) => {
    const { server } = quorvel;
    server.steer.next('POST /auth/sms/send').refuse(400, { errorCode: 'CAPTCHA_REQUIRED' });
    await page.getByPlaceholder('请输入手机号').fill(NEW_PHONE);
    await page.getByRole('button', { name: '获取验证码' }).click();
    const picture = page.getByAltText('图形验证码');
    await picture.waitFor();
    expect(await picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(120);
    expect(await accessibilityFaults(page, 'captcha')).toEqual([]);

    await page.keyboard.type(`${server.captchaText}`);
    await page.keyboard.press('Enter');
    await page.getByText('验证码已发送').waitFor();
    await page.keyboard.type(SMS_CODE);
    await page.getByRole('button', { name: '登录', exact: true }).click();
    await page.getByText(/^第 1 步 \/ 共/).waitFor();
  });

  test('who has mistyped the password can try again at once', async ({ loginPage: page }) => {
    await page.getByRole('button', { name: '密码登录' }).click();
    await page.getByPlaceholder('请输入手机号').fill(LOGIN.phone);
    await page.getByPlaceholder('请输入密码').fill('xianyu');
    await page.getByRole('button', { name: '登录', exact: true }).click();
    await page.getByText('手机号或密码错误').waitFor();
    await signIn(page);
  });

  test('everybody can use the login page, in both themes', async ({ loginPage: page }) => {
    await page.getByPlaceholder('请输入手机号').fill('1');
    const faults = await accessibilityFaults(page, 'by code');
    await page.getByPlaceholder('请输入手机号').fill('129');
    await page.getByRole('button', { name: '密码登录' }).click();
    faults.push(...(await accessibilityFaults(page, 'by password, with a hint')));
    expect(faults).toEqual([]);
  });
});

/** The session's tokens as the pages use them. */
async function tokensOf(page: Page): Promise<string[]> {
  const record = await page.evaluate(() => localStorage.getItem('quorvel-auth'));
  const { token, refreshToken } = JSON.parse(record ?? '').state;
  const opened = [token, refreshToken].map((sealed) => askCore(page, 'secret:open', sealed));
  return (await Promise.all(opened)).map((secret) => {
    expect(secret).toMatch(/^[\w.-]{20,}$/);
    return `${secret}`;
  });
}

/** The files below a folder that hold a text, in either of the forms in which Chromium writes it. */
function filesWith(folder: string, text: string): string[] {
  const forms = [Buffer.from(text), Buffer.from(text, 'utf16le')];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => {
      const content = readFileSync(path);
      return forms.some((form) => content.includes(form));
    });
}
