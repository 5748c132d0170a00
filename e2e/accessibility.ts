import axe from 'axe-core';
import type { Page } from 'playwright-core';
import { setTheme } from './page-verbs';

/** What keeps some people from using the page as it stands, in either theme. */
export async function accessibilityFaults(page: Page, screen: string): Promise<string[]> {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.evaluate(axe.source);
  const faults: string[] = [];
  for (const appTheme of ['dark', 'light'] as const) {
    await setTheme(page, appTheme);
    const found = await page.evaluate(async () => {
      const { violations } = await (window as unknown as { axe: typeof axe }).axe.run();
      return violations.map(({ id, nodes }) => `${id} at ${nodes[0]?.html}`);
    });
    faults.push(...found.map((fault) => `${screen}, ${appTheme}: ${fault}`));
  }
  return faults;
}
