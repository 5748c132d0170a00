/*
 * Takes six screenshots of the about page in each theme, as it goes through the states of an
 * update, and compares them with nothing. The states are made by sending update events to the page
 * through the shell, and build on each other, so their order decides what each picture shows.
 */
import { test } from 'vitest';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

test('shots', async () => {
  const q = await startQuorvel();
  for (const theme of ['light', 'dark'] as const) {
    const page = await q.signIn({ at: '/about' });
    await page.emulateMedia({ colorScheme: theme });
    // A refused change of the preference is ignored, and the pictures are taken all the same.
    await askCore(page, 'prefs:update', { appearance: { appTheme: theme } } as never).catch(
      () => {},
    );
    const { id } = await q.windowOf(page);
    const tell = (name: string, payload: unknown) =>
      q.shell.ask('tellPage', id, [[name, payload]] as never);
    const shot = async (n: string) => {
      // The pause gives animations time to end.
      await page.waitForTimeout(600);
      await page.screenshot({ path: `/tmp/shots/updates/${theme}-${n}.png` });
    };
    // The page has to show its own result first, before made-up news follows.
    await page.getByText(/^当前已是最新版/).waitFor();
    const info = {
      version: '4.9.0',
      releaseNotes:
        '## 本版更新内容\n- 回答太长时，先给一句话版本\n- 日程里可以直接看到下一场面试还有多久',
    };
    await tell('update:available', { ...info, manualDownloadUrl: 'https://a.example' });
    await shot('1');
    await tell('update:available', info);
    // The figures agree: 88 of 142 million bytes are 62 percent.
    await tell('update:progress', {
      percent: 62,
      transferred: 88e6,
      total: 142e6,
      bytesPerSecond: 3e6,
    });
    await shot('2');
    await page.keyboard.press('Escape');
    await tell('update:error', { message: 'x', stage: 'download' });
    await shot('3');
    await tell('update:downloaded', info);
    await shot('4');
    await tell('update:available', { ...info, version: '5.0.0' });
    await tell('update:progress', {
      percent: 62,
      transferred: 88e6,
      total: 142e6,
      bytesPerSecond: 3e6,
    });
    await tell('update:forced', {
      version: '5.0.0',
      minVersion: '5.0.0',
      reason: '',
      cta: '立即升级',
      source: 'a',
    });
    await tell('update:forced-failed', { kind: 'stalled' });
    await shot('5');
    await tell('update:downloaded', { ...info, version: '5.0.0' });
    await shot('6');
  }
});
