import { expect } from 'vitest';
import { test } from './fixture';
import { startQuorvel } from './quorvel';

test('the tray says how well the user is protected', async ({ quorvel }) => {
  const tray = await quorvel.until('its tray', () => quorvel.shell.ask('readTray'));
  expect(tray.tooltip).toBe('Quorvel 栖答');
  expect(tray.menu[0]).toMatchObject({
    label: expect.stringMatching(/^状态：截屏与共享时隐藏：/),
    enabled: false,
  });
});

test.for(['显示主窗口', '隐私与权限…'])(
  '"%s" brings the main window back',
  async (entry, { quorvel, page }) => {
    const isVisible = async () => (await quorvel.windowOf(page)).visible;
    await quorvel.until('its window', isVisible);
    await quorvel.shell.ask('closeWindow', (await quorvel.windowOf(page)).id);
    expect(await isVisible()).toBe(false);

    await quorvel.shell.ask('pickFromTray', entry);

    expect(await isVisible()).toBe(true);
  },
);

test('on a Mac, the main window comes in front of another program, as does its question before a quit', async () => {
  const quorvel = await startQuorvel({ platform: 'darwin' });
  const { shell } = quorvel;
  const page = await quorvel.signIn({ at: '/knowledge' });
  await page.getByRole('button', { name: '新建知识库' }).click();
  await page.getByLabel('知识库名称').pressSequentially('后端');
  const isInFront = async () => (await quorvel.windowOf(page)).focused;

  for (const entry of ['显示主窗口', '退出 Quorvel 栖答', '隐私与权限…']) {
    await shell.ask('goToOtherProgram');
    expect(await isInFront()).toBe(false);
    await shell.ask('pickFromTray', entry);
    await quorvel.until(entry, isInFront);
  }
  expect(await shell.ask('listDialogs')).toMatchObject([{ message: '还有填写的内容没保存' }]);
});

test('"退出 Quorvel 栖答" quits', async () => {
  const quorvel = await startQuorvel();
  await quorvel.mainWindow();
  await quorvel.shell.ask('pickFromTray', '退出 Quorvel 栖答');
  expect(await quorvel.shell.exited).toBe(0);
});

test('no window opens while the application is quitting', async () => {
  const quorvel = await startQuorvel();
  await quorvel.mainWindow();
  const { shell } = quorvel;
  const [, heard, windows] = await Promise.all([
    shell.ask('quit'),
    shell.ask('pressShortcut', 'Control+Alt+H'),
    shell.ask('listWindows'),
  ]);
  expect(heard).toBe(true);
  expect(windows).toHaveLength(1);
  expect(await shell.exited).toBe(0);
});
