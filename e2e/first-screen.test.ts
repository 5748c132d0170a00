import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { LOGIN } from '../stand-ins/server/state/seed';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

const HOME = '准备好下一场面试了吗？';
const SILENCE = '暂时连不上服务器，部分功能不可用，连上后会自动恢复';

/** Three seconds, on a computer that runs many tests at once. */
const SOON_MS = 6000;

async function signIn(page: Page): Promise<void> {
  await page.getByRole('button', { name: '密码登录' }).click();
  await page.getByPlaceholder('请输入手机号').fill(LOGIN.phone);
  await page.getByPlaceholder('请输入密码').fill(LOGIN.password);
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await page.getByText(HOME).waitFor();
}

test('a silent server keeps nobody waiting, and is named as what doesn’t work', async () => {
  const quorvel = await startQuorvel();
  const { server } = quorvel;
  const page = await quorvel.mainWindow();
  const startWithSilentServer = async (firstScreen: string): Promise<void> => {
    server.steer.always('*').staySilent();
    await page.reload();
    await page.getByText(firstScreen).waitFor();
    // From the first sign of life on.
    const waitedMs = await page.evaluate(() => {
      const [, drawn] = performance.getEntriesByType('paint');
      return performance.now() - (drawn?.startTime ?? 0);
    });
    expect(waitedMs).toBeLessThan(SOON_MS);
    expect(await page.getByRole('alert').textContent()).toBe(SILENCE);
  };

  await startWithSilentServer('首次使用直接登录即可，无需注册');
  server.steer.reset();
  await page.getByText(SILENCE).waitFor({ state: 'hidden' });
  await signIn(page);
  await startWithSilentServer(HOME);
});

test('who signs in on another computer is told so here, and signed out', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.mainWindow();
  await signIn(page);

  quorvel.server.steer.signInElsewhere(LOGIN.phone);
  await page.reload();
  await page.getByText('您的账号已在其他设备登录，本设备已下线').waitFor();
  await page.getByPlaceholder('请输入手机号').waitFor();
});

test('layout, unknown page and error screen can be used by everybody, in both themes', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.mainWindow();
  await signIn(page);
  // Colours on their way into the other theme would be judged, too.
  await page.emulateMedia({ reducedMotion: 'reduce' });

  const faults: string[] = [];
  const inspect = async (screen: string): Promise<void> => {
    for (const appTheme of ['dark', 'light'] as const) {
      await askCore(page, 'prefs:update', { appearance: { appTheme } });
      await page.locator(`[data-theme=${appTheme}]`).waitFor();
      faults.push(...(await faultsOf(page)).map((fault) => `${screen}, ${appTheme}: ${fault}`));
    }
  };
  await inspect('layout');
  await goTo(page, '/nowhere');
  await page.getByText('页面不存在').waitFor();
  await inspect('unknown page');

  await page.reload();
  removePage(page, 'login-page');
  await goTo(page, '/login');
  await page.getByText('页面出了点问题').waitFor();
  await inspect('error screen');
  expect(faults).toEqual([]);
});

const goTo = (page: Page, path: string): Promise<void> =>
  page.evaluate((path) => {
    location.hash = path;
  }, path);

/** Takes the code of a page out of this copy of the application. */
function removePage(page: Page, name: string): void {
  const assets = fileURLToPath(new URL('./assets', page.url().replace(/#.*/, '')));
  for (const file of readdirSync(assets)) {
    if (file.startsWith(name)) rmSync(join(assets, file));
  }
}

async function faultsOf(page: Page): Promise<string[]> {
  await page.evaluate(axe.source);
  return page.evaluate(async () => {
    const { violations } = await (window as unknown as { axe: typeof axe }).axe.run();
    return violations.map(({ id, nodes }) => `${id} at ${nodes[0]?.html}`);
  });
}
