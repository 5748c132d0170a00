import type { Page } from 'playwright-core';
import { LOGIN, SEED_ACCOUNT } from '../stand-ins/server/seed';
import { knownGuides } from './known-guides';

/** What the home page asks whoever has come in. */
export const HOME = '准备好下一场面试了吗？';

/** Signs in as the server's first user, by password, and waits for the home page. */
export async function signIn(page: Page): Promise<void> {
  const guides = knownGuides(SEED_ACCOUNT.profile.id);
  await page.getByPlaceholder('请输入手机号').waitFor();
  await page.evaluate((stored) => void Object.assign(localStorage, stored), guides);
  await page.getByRole('button', { name: '密码登录' }).click();
  await page.getByPlaceholder('请输入手机号').fill(LOGIN.phone);
  await page.getByPlaceholder('请输入密码').fill(LOGIN.password);
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await page.getByText(HOME).waitFor();
}
