import { expect, test } from 'vitest';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

test('a build without its settings says what is missing and ends', async () => {
  const quorvel = await startQuorvel({
    config: { apiBase: 'http://x/api/v1', updateFeedUrl: undefined },
  });
  expect(await quorvel.shell.exited).toBe(1);
  expect(quorvel.log).toContain('[error dialog] Quorvel 无法启动');
  expect(quorvel.log).toContain('缺少必填字段 updateFeedUrl');
});

test('an installation that has lost its page says so and ends', async () => {
  const quorvel = await startQuorvel({ lacking: 'dist/renderer/index.html' });
  expect(await quorvel.shell.exited).toBe(1);
  expect(quorvel.log).toContain('[error dialog] Quorvel 无法启动');
  expect(quorvel.log).toContain('[startup] entry page failed');
});

test('a second launch brings the first one forward and goes', async () => {
  const first = await startQuorvel();
  const inFront = (id: number) =>
    first.until('its window in front', async () => {
      const windows = await first.shell.ask('listWindows');
      return windows.some((window) => window.id === id && window.visible && window.focused);
    });
  await inFront(1);
  await first.shell.ask('minimizeWindow', 1);

  const second = await startQuorvel({ userData: first.userData, server: first.server });

  expect(await second.shell.exited).toBe(0);
  await inFront(1);
});

test('a restart is left to the script that has started the application, if one has', async () => {
  const quorvel = await startQuorvel({ env: { QUORVEL_RESTART_EXIT_CODE: '75' } });
  const page = await quorvel.mainWindow();
  // The page may end before the answer reaches it.
  await askCore(page, 'app:relaunch').catch(() => {});
  expect(await quorvel.shell.exited).toBe(75);
});

test('two requests to quit lead to one orderly end', async () => {
  const quorvel = await startQuorvel({ listens: true });
  await quorvel.mainWindow();
  await quorvel.modelsLoaded();

  const codes = await Promise.all([quorvel.quit(), quorvel.quit()]);

  expect(codes).toEqual([0, 0]);
  expect(quorvel.log).not.toContain('[cleanup]');
});
