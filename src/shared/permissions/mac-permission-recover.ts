import type { PermissionStatus } from '#shared/permissions/permission';
import type { Clock } from '#shared/time/clock';

/**
 * macOS asks for a permission once, in a prompt that is easy to miss, and gives access to the
 * screen only after a restart. These rules say when the user needs a hand with that.
 */

/** An unanswered prompt is probably hidden behind something. */
const PROMPT_PENDING_MS = 3000;
/** Counted from then on: the prompt wasn't found at all. */
const PROMPT_TIMEOUT_MS = 7000;
/** Longer after a visit to the settings, coming back has nothing to do with them. */
export const RELAUNCH_HINT_WINDOW_MS = 30 * 60_000;

/** Whether the application still has to make itself appear in the system's list. */
export function shouldRegisterScreen(status: PermissionStatus): boolean {
  return status !== 'granted' && status !== 'restricted';
}

export function shouldOfferRelaunch(facts: {
  platform: string;
  /** The permission to record the screen. */
  status: PermissionStatus;
  settingsOpenedAt: number | null | undefined;
  now: number;
}): boolean {
  if (facts.platform !== 'darwin' || !shouldRegisterScreen(facts.status)) return false;
  if (facts.settingsOpenedAt === null || facts.settingsOpenedAt === undefined) return false;
  const sinceMs = facts.now - facts.settingsOpenedAt;
  return sinceMs >= 0 && sinceMs <= RELAUNCH_HINT_WINDOW_MS;
}

interface PromptHooks {
  onPending(): void;
  onTimeout(): void;
}

/** Waits for a system prompt and says meanwhile when its answer is overdue. */
export async function watchSystemPrompt<T>(
  prompt: Promise<T>,
  hooks: PromptHooks,
  clock: Clock,
  pendingMs = PROMPT_PENDING_MS,
  timeoutMs = PROMPT_TIMEOUT_MS,
): Promise<T> {
  const timers = [
    clock.setTimeout(() => hooks.onPending(), pendingMs),
    clock.setTimeout(() => hooks.onTimeout(), pendingMs + timeoutMs),
  ];
  try {
    return await prompt;
  } finally {
    for (const timer of timers) clock.clearTimeout(timer);
  }
}
