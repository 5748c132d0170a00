import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { askCore } from './ask-core';
import { startQuorvel } from './quorvel';

/** Runs code in the page as a hostile text might that found its way in; gives what stopped it. */
const stoppedBy = (page: Page, code: 'inline script' | 'stranger') =>
  page.evaluate((what) => {
    const stopped = new Promise<string>((resolve) => {
      document.addEventListener(
        'securitypolicyviolation',
        ({ effectiveDirective }) => resolve(effectiveDirective),
        { once: true },
      );
    });
    if (what === 'stranger') {
      fetch('https://elsewhere.example/').catch(() => {});
    } else {
      const script = document.createElement('script');
      script.textContent = 'document.title = "taken over"';
      document.head.append(script);
    }
    return stopped;
  }, code);

test('a packaged page keeps to its own scripts, server, requests and address', async () => {
  const quorvel = await startQuorvel();
  const page = await quorvel.mainWindow();
  const ourFile = new URL(page.url()).pathname;

  expect(await stoppedBy(page, 'inline script')).toBe('script-src-elem');
  expect(await stoppedBy(page, 'stranger')).toBe('connect-src');
  await expect(askCore(page, 'window:close' as 'app:version')).rejects.toThrow(
    'IPC invoke blocked: window:close',
  );

  await page.evaluate(() => location.assign('file:///etc/hostname'));
  await page.waitForTimeout(500);
  expect(new URL(page.url()).pathname).toBe(ourFile);
});

test('a login frame of others inside our window has no say in the core', async () => {
  const quorvel = await startQuorvel();
  await quorvel.mainWindow();
  const [window] = await quorvel.shell.ask('listWindows');

  const login = 'https://open.weixin.qq.com/connect/qrconnect';
  const request = quorvel.shell.ask('requestFromFrame', window?.id ?? 0, login, 'app:quit');

  await expect(request).rejects.toThrow(/: IPC_SENDER_FORBIDDEN$/);
});
