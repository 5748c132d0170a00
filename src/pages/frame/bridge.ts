import type { AppBridge } from '#shared/bridge/app-bridge';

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
