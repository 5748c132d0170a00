import type { AccountConfig, GlobalConfig } from '#shared/remote-config/persisted';

/** Longer than this nobody waits for a first screen, whatever the server does. */
export const BOOT_MAX_WAIT_MS = 3000;
/** A start that is quicker shows no spinner at all. */
export const BOOT_SPINNER_DELAY_MS = 300;
export const BOOT_FADE_MS = 120;

export const BOOT_MAX_ATTEMPTS = 4;
export const BOOT_RETRY_GAP_MS = 250;

/** Whether the first screen would still be drawn without knowing what it may offer. */
export function bootNeedsWait(known: {
  loggedIn: boolean;
  global: GlobalConfig | undefined;
  account: AccountConfig | undefined;
}): boolean {
  return !known.global || (known.loggedIn && !known.account);
}
