import type { AppBridge, RequestArgs, RequestName, RequestReply } from '#shared/bridge/app-bridge';

declare global {
  interface Window {
    /** Published by the bridge script before any code of the page runs. */
    readonly appBridge: AppBridge;
  }
}

/** The pages' only road to the core. */
export function core(): AppBridge {
  return window.appBridge;
}

export function onMac(): boolean {
  return core().platform === 'darwin';
}

/** Asks for something that the page can do without: a request that fails gives `undefined`. */
export async function tryCore<N extends RequestName>(
  name: N,
  ...args: RequestArgs<N>
): Promise<RequestReply<N> | undefined> {
  try {
    return await core().invoke(name, ...args);
  } catch {
    return undefined;
  }
}
