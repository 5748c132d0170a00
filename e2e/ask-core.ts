import type { Page } from 'playwright-core';
import type { AppBridge, RequestArgs, RequestName, RequestReply } from '#shared/bridge/app-bridge';

/** Seen from a test, a request is a name and values; `askCore` gives them back their types. */
interface LooseBridge extends Omit<AppBridge, 'invoke'> {
  invoke(name: string, ...args: readonly unknown[]): Promise<unknown>;
}

declare global {
  interface Window {
    readonly appBridge: LooseBridge;
  }
}

/** Asks the core as the code of a page does. */
export async function askCore<N extends RequestName>(
  page: Page,
  name: N,
  ...args: RequestArgs<N>
): Promise<RequestReply<N>> {
  const reply = await page.evaluate(({ name, args }) => window.appBridge.invoke(name, ...args), {
    name,
    args: [...args],
  });
  return reply as RequestReply<N>;
}
