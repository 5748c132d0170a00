import { join } from 'node:path';
import { Chromium, hasDisplay } from './chromium/chromium';
import type { Protocol } from './chromium/connection';
import { Targets } from './chromium/targets';
import { settings } from './run';

/** The Chromium of this run. It starts with the first window: a second launch never needs one. */
let chromium: Chromium | undefined;
let targets: Targets | undefined;

/** Tests never open windows on somebody's screen. */
export const headless = settings.debuggable || !hasDisplay(process.env, process.platform);

export function startedBrowser(): Chromium | undefined {
  return chromium;
}

export function pageTargets(): Targets {
  if (!targets) {
    const started = new Chromium({
      profileDir: join(settings.userDataDir, 'stand-in-shell', 'chromium'),
      headless,
      trustedKeys: settings.trustedKeys,
      debuggable: settings.debuggable,
      withoutCache: settings.withoutCache ?? false,
      microphoneFile: settings.sound?.microphone,
    });
    chromium = started;
    targets = new Targets(started.browser, headless ? undefined : () => started.openAppWindow());
  }
  return targets;
}

/** The displays that a person sees. An older browser names none. */
export async function realDisplays(): Promise<Protocol.Emulation.ScreenInfo[]> {
  pageTargets();
  const answer = await chromium?.browser.send('Emulation.getScreenInfos').catch(() => undefined);
  return answer?.screenInfos ?? [];
}

export async function closeBrowser(): Promise<void> {
  await chromium?.close();
}
