import type { Page, Request } from 'playwright-core';
import { askCore } from './ask-core';

/** Longer than the gap between a reply and the drawing that follows from it. */
const QUIET_MS = 150;
/** A clock that ticks or a server that stays silent never lets a page come to rest. */
const SETTLE_LIMIT_MS = 5000;

/**
 * What is still opening takes no press, also after a reload. The kit's dialogs and menus stand still
 * for a moment before they grow, and a press that begins then would end beside its button.
 */
export async function pressOnlyWhatIsOpen(page: Page): Promise<void> {
  await page.addInitScript(keepPressesFromWhatOpens);
  await page.evaluate(keepPressesFromWhatOpens);
}

/** Runs in the page. */
function keepPressesFromWhatOpens(): void {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(`:is([class*="-appear-"], [class*="-enter-"]) {
    &, & * { pointer-events: none !important }
  }`);
  document.adoptedStyleSheets = [sheet];
}

/** Goes to an address of the application, and waits until its page has come to rest. */
export function goTo(page: Page, path: string): Promise<void> {
  return settle(page, () =>
    page.evaluate((hash) => {
      location.hash = hash;
    }, path),
  );
}

export async function setTheme(page: Page, appTheme: 'light' | 'dark'): Promise<void> {
  const floating = page.url().includes('#/floating') && { floatingTheme: appTheme };
  await askCore(page, 'prefs:update', { appearance: { appTheme, ...floating } });
  await page.locator(`[data-theme=${appTheme}]`).first().waitFor();
  await animationsEnded(page);
}

/**
 * Writes a word with an input method. Its letters stand in the focused field until the word is
 * chosen.
 */
export async function compose(page: Page, letters: string, word: string): Promise<void> {
  const browser = await page.context().newCDPSession(page);
  for (let at = 1; at <= letters.length; at++) {
    const text = letters.slice(0, at);
    await browser.send('Input.imeSetComposition', { text, selectionStart: at, selectionEnd: at });
  }
  await browser.send('Input.insertText', { text: word });
  await browser.detach();
}

/**
 * Does something, and waits until what it has asked for is there and drawn. That is for looking at
 * a whole page; a test that expects something on it waits for that.
 */
export async function settle(page: Page, act: () => Promise<unknown>): Promise<void> {
  const open = new Set<Request>();
  const begin = (request: Request): void => void open.add(request);
  const end = (request: Request): void => void open.delete(request);
  page.on('request', begin).on('requestfinished', end).on('requestfailed', end);
  try {
    await act();
    const deadline = performance.now() + SETTLE_LIMIT_MS;
    while (performance.now() < deadline) {
      const wasWaiting = open.size > 0;
      if ((await staysUnchanged(page)) && !wasWaiting && open.size === 0) break;
    }
    await animationsEnded(page);
  } finally {
    page.off('request', begin).off('requestfinished', end).off('requestfailed', end);
  }
}

async function staysUnchanged(page: Page): Promise<boolean> {
  const text = () => page.evaluate(() => document.body.textContent);
  const before = await text();
  await page.waitForTimeout(QUIET_MS);
  return before !== '' && before === (await text());
}

async function animationsEnded(page: Page): Promise<void> {
  await page.waitForFunction(
    () =>
      document.fonts.status === 'loaded' &&
      document.getAnimations().every(({ playState, effect, timeline }) => {
        const followsScrolling = timeline !== document.timeline;
        const isEndless = followsScrolling || effect?.getTiming().iterations === Infinity;
        return playState !== 'running' || isEndless;
      }),
  );
}
