import { expect, onTestFinished, test } from 'vitest';
import { startServer } from '../stand-ins/server/server';
import { endInterview, startInterview } from './in-interview';
import { startQuorvel } from './quorvel';

/** Where people download and install a new version themselves. */
const platform = 'win32';

test('somebody looks for an update, is led to its download, and turns the checks off', async () => {
  const quorvel = await startQuorvel({ platform });
  const { server, shell } = quorvel;
  const page = await quorvel.signIn({ at: '/about' });
  await page.getByRole('listitem').getByText('模拟练习，练完给出报告').waitFor();
  await page.getByText(/^当前已是最新版/).waitFor();

  server.steer.next('GET /updates/win-latest.json').cut();
  await page.getByRole('button', { name: '检查更新' }).click();
  await page.getByText(/^检查更新失败，请稍后重试/).waitFor();

  server.areas.updates.publish('94.9.0');
  await page.getByRole('button', { name: '重新检查' }).click();
  const dialog = page.getByRole('dialog', { name: '新版 94.9.0 可用' });
  await dialog.getByRole('button', { name: '前往下载页' }).click();
  await shell.ask('pickFromTray', '前往下载 v94.9.0');
  const archive = new URL('/updates/Quorvel-94.9.0-win.zip', server.url).href;
  await expect.poll(() => shell.ask('listOpened')).toEqual([archive, archive]);

  await dialog.getByRole('button', { name: '稍后' }).click();
  await page.getByText('关闭自动检查（不推荐）').click();
  await page.getByRole('radio', { name: '关闭自动检查（不推荐）', checked: true }).waitFor();
  await page.reload();
  await page.getByRole('button', { name: '新版可用，点击查看' }).waitFor();
  expect(await dialog.count()).toBe(0);
});

test('a version that is withdrawn lets its interview end first', async () => {
  const server = await startServer({ tls: true });
  onTestFinished(() => server.close());
  server.areas.updates.withdrawBefore('95.0.0');
  const quorvel = await startQuorvel({ platform, server });
  const { main, floating } = await startInterview(quorvel);
  const overlay = main.getByRole('dialog', { name: '需要更新到新版本才能继续使用' });

  await main.getByText('面试结束后将更新到 95.0.0').waitFor();
  expect(await overlay.count()).toBe(0);
  await endInterview(quorvel, floating);

  await overlay.getByText(/连不上新的语音识别服务/).waitFor();
  for (const key of ['Space', 'Escape']) await main.keyboard.press(key);
  await overlay.getByRole('button', { name: '前往下载页' }).click();
  await expect.poll(() => quorvel.shell.ask('listOpened')).toEqual(['https://quorvel.example/']);
});
