import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { setTheme } from './page-verbs';

/** What keeps some people from using the page as it stands, in either theme. */
export async function accessibilityFaults(page: Page, screen: string): Promise<string[]> {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  if (await page.evaluate(() => !('axe' in window))) await page.evaluate(axe.source);
  const faults: string[] = [];
  for (const appTheme of ['dark', 'light'] as const) {
    await setTheme(page, appTheme);
    const found = await page.evaluate(async () => {
      const checker = (window as unknown as { axe: typeof axe }).axe;
      // All rules run either way; describing each element that passes takes much of the time.
      const { violations } = await checker.run({ resultTypes: ['violations'] });
      return violations.map(({ id, nodes }) => `${id} at ${nodes[0]?.html}`);
    });
    faults.push(...found.map((fault) => `${screen}, ${appTheme}: ${fault}`));
  }
  return faults;
}
