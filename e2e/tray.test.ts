import { expect, test } from 'vitest';
import { startQuorvel } from './quorvel';

test('the tray says how well the user is protected, and quits', async () => {
  const quorvel = await startQuorvel();
  await quorvel.mainWindow();
  const tray = await quorvel.shell.ask('readTray');
  expect(tray?.tooltip).toBe('Quorvel 栖答');
  expect(tray?.menu.map(({ label, type }) => (type === 'separator' ? '—' : label))).toEqual([
    expect.stringMatching(/^状态：截屏与共享时隐藏：/),
    '—',
    '显示主窗口',
    '隐私与权限…',
    '—',
    '退出 Quorvel 栖答',
  ]);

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
