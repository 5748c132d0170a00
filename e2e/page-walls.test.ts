/*
 * Tries from within a page, or in the name of a frame, what none of them may do, and checks that
 * it is stopped. The first test goes by the violations that the content security policy reports,
 * the next two by the error that a request to the core ends with. The last two start a navigation
 * and see that the address stays as it was.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { askCore } from './ask-core';
import { test } from './fixture';

/** Runs code in the page as a hostile text might that found its way in; gives what stopped it. */
const stoppedBy = (page: Page, code: 'inline script' | 'stranger') =>
  page.evaluate((what) => {
    // The listener has to stand before the attempt, or the event could be missed. If nothing stops
    // the code, the promise stays open and the test runs into its time limit.
    const stopped = new Promise<string>((resolve) => {
      document.addEventListener(
        'securitypolicyviolation',
        ({ effectiveDirective }) => resolve(effectiveDirective),
        { once: true },
      );
    });
    if (what === 'stranger') {
      // The blocked request also rejects; only the event counts here.
      fetch('https://elsewhere.example/').catch(() => {});
    } else {
      const script = document.createElement('script');
      script.textContent = 'document.title = "taken over"';
      document.head.append(script);
    }
    return stopped;
  }, code);

test('a packaged page runs no script but its own, and talks to no server but ours', async ({
  loginPage: page,
}) => {
  expect(await stoppedBy(page, 'inline script')).toBe('script-src-elem');
  expect(await stoppedBy(page, 'stranger')).toBe('connect-src');
});

test('a request that the core does not offer never leaves the page', async ({
  loginPage: page,
}) => {
  // The cast gets a name past the types that they would not accept, so that the check at run time
  // has to answer.
  await expect(askCore(page, 'window:close' as 'app:version')).rejects.toThrow(
    'IPC invoke blocked: window:close',
  );
});

test('a login frame of others inside our window has no say in the core', async ({ quorvel }) => {
  const [window] = await quorvel.shell.ask('listWindows');
  const login = 'https://open.weixin.qq.com/connect/qrconnect';
  // The request names the address of the login frame as its sender, though the window around it is
  // ours.
  await expect(
    quorvel.shell.ask('requestFromFrame', window?.id ?? 0, login, 'app:quit'),
  ).rejects.toThrow(/: IPC_SENDER_FORBIDDEN$/);
});

test('a window shows no other file of the machine', async ({ loginPage: page }) => {
  const ourFile = new URL(page.url()).pathname;
  await page.evaluate(() => location.assign('file:///etc/hostname'));
  // A navigation that is refused gives nothing to wait for, so it gets half a second in which it
  // could have happened.
  await page.waitForTimeout(500);
  expect(new URL(page.url()).pathname).toBe(ourFile);
});

test('an embedded login frame goes on with its login, and nowhere else', async ({
  quorvel,
  loginPage: page,
}) => {
  const login = new URL('/api/v1/auth/wechat/callback?code=1', quorvel.server.url).href;
  await page.evaluate((address) => {
    document.body.append(Object.assign(document.createElement('iframe'), { src: address }));
  }, login);
  const frame = await quorvel.until('the login frame', async () =>
    page.frames().find((frame) => frame.url() === login),
  );

  // This address is on the same server as the login, so a check of the origin alone would let it
  // through.
  await frame.evaluate(() => location.assign('/api/v1/system/anything'));
  await page.waitForTimeout(500);
  expect(frame.url()).toBe(login);
});
