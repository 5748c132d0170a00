import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { askCore } from './ask-core';

/** What keeps some people from using the page as it stands, in either theme. */
export async function accessibilityFaults(page: Page, screen: string): Promise<string[]> {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.evaluate(axe.source);
  const faults: string[] = [];
  for (const appTheme of ['dark', 'light'] as const) {
    await askCore(page, 'prefs:update', { appearance: { appTheme } });
    await page.locator(`[data-theme=${appTheme}]`).waitFor();
    // Colours on their way into the other theme would be judged, too.
    await page.waitForFunction(() =>
      document.getAnimations().every(({ playState }) => playState === 'finished'),
    );
    const found = await page.evaluate(async () => {
      const { violations } = await (window as unknown as { axe: typeof axe }).axe.run();
      return violations.map(({ id, nodes }) => `${id} at ${nodes[0]?.html}`);
    });
    faults.push(...found.map((fault) => `${screen}, ${appTheme}: ${fault}`));
  }
  return faults;
}
