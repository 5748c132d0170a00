import type { HelpVia } from '#shared/guides/keys';
import type { Live } from './live';

/** Settings and help share the window's right edge: one of them at a time. */

export function openSettings(live: Live, settingsTab?: 'audio'): void {
  live.set({ panel: 'settings', settingsTab });
}

export function toggleSettings(live: Live): void {
  live.set({ panel: live.get().panel === 'settings' ? undefined : 'settings' });
}

export function toggleHelp(live: Live, helpVia: HelpVia): void {
  live.set({ panel: live.get().panel === 'help' ? undefined : 'help', helpVia });
}

export function closePanel(live: Live): void {
  live.set({ panel: undefined });
}
