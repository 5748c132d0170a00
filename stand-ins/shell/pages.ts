import { type Browser, chromium, type Page } from 'playwright-core';
import type { Shell } from './launch';

/** The pages of a running application, for a test to use as a person does. */
export class ShellPages {
  readonly #shell: Shell;
  #browser: Promise<Browser> | undefined;

  constructor(shell: Shell) {
    this.#shell = shell;
  }

  /** The page in a window, once the test can reach it. */
  async find(windowId: number): Promise<Page | undefined> {
    const wanted = await this.#shell.ask('pageOfWindow', windowId);
    if (!wanted) return undefined;
    this.#browser ??= this.#connect();
    const contexts = (await this.#browser).contexts();
    for (const page of contexts.flatMap((context) => context.pages())) {
      // Another page may close just now.
      if ((await targetIdOf(page).catch(() => undefined)) === wanted) return page;
    }
    return undefined;
  }

  async #connect(): Promise<Browser> {
    const address = await this.#shell.ask('debuggingAddress');
    if (!address) throw new Error('The application has opened no window yet');
    return chromium.connectOverCDP(address, { noDefaults: true });
  }

  /** Lets go of all pages. They can be found anew. */
  async close(): Promise<void> {
    const browser = this.#browser;
    this.#browser = undefined;
    await (await browser?.catch(() => undefined))?.close();
  }
}

async function targetIdOf(page: Page): Promise<string> {
  const session = await page.context().newCDPSession(page);
  const { targetInfo } = await session.send('Target.getTargetInfo');
  await session.detach();
  return targetInfo.targetId;
}
