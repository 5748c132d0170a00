import { BrowserWindow, nativeTheme } from 'electron';
import type { Appearance } from '#shared/prefs/appearance';
import { floatingTransparencyMode, windowOpacityFor } from '#shared/prefs/floating-transparency';
import { resolveFloatingThemeMode } from '#shared/prefs/theme-mode';
import { floatingWindowBackground } from '#shared/prefs/window-theme';
import { isAppQuitting } from '../activity/quitting';
import { answer } from '../bridge/answer';
import { getFloatingWindow, noteFloatingWindow } from '../bridge/open-windows';
import { uiV5Build } from '../config/ui-v5-build';
import { getPrefs } from '../prefs/prefs-bridge';
import { applyContentProtection } from '../privacy/content-protection';
import { watchWindowForStorageBackup } from '../storage-backup/index';
import { systemClock } from '../time/system-clock';
import { hardenWindow } from '../windows/harden-window';
import { keepInReach } from '../windows/keep-in-reach';
import {
  APP_PAGE_PREFERENCES,
  loadAppPage,
  openNewWindowsInBrowser,
} from '../windows/load-app-page';
import { OVER_FULL_SCREEN, setOverFullScreen } from '../windows/over-full-screen';
import { showInFront, tellPageItsVisibility } from '../windows/window-visibility';
import { askBeforeClosing } from './floating-close';
import { attachFloatingDiagnostics, warnIfContentProtectionDegraded } from './floating-diagnostics';
import { reviveDeadPage } from './floating-page';
import { initialFloatingBounds, rememberPlacement } from './floating-placement';
import { listenForQuitAnswers } from './floating-quit-question';

/** Below this, question and answer no longer fit side by side. */
const MIN_WIDTH = 600;
const MIN_HEIGHT = 400;

const transparency = floatingTransparencyMode(process.platform, process.env);

/** Shows the window, making it first where there is none. None once the application is quitting. */
export function createFloatingWindow(): BrowserWindow | undefined {
  const { appearance } = getPrefs();
  const open = getFloatingWindow();
  if (open) {
    applyFloatingAppearance(appearance);
    open.show();
    return open;
  }
  if (isAppQuitting()) return undefined;

  const window = makeWindow(appearance);
  noteFloatingWindow(window);
  // A screen may be shared at this very moment: the window is protected before anybody sees it.
  applyContentProtection(window);
  applyFloatingAppearance(appearance);
  window.show();
  warnIfContentProtectionDegraded();
  watchWindowForStorageBackup(window);
  hardenWindow(window);
  openNewWindowsInBrowser(window);
  attachFloatingDiagnostics(window);
  reviveDeadPage(window, systemClock);
  rememberPlacement(window, systemClock);
  keepInReach(window);
  tellPageItsVisibility(window);
  askBeforeClosing(window);
  loadAppPage(window, `/floating?bg=${transparency}`);
  return window;
}

function showFloatingWindow(): void {
  const window = getFloatingWindow();
  // Whoever calls it up is typing or speaking somewhere else.
  if (window) showInFront(window);
  else createFloatingWindow();
}

function hideFloatingWindow(): void {
  getFloatingWindow()?.hide();
}

export function toggleFloatingWindow(): void {
  if (getFloatingWindow()?.isVisible()) hideFloatingWindow();
  else showFloatingWindow();
}

/** Applies opacity and staying on top to the open window; nothing without one. */
export function applyFloatingAppearance({ alwaysOnTop, backgroundOpacity }: Appearance): void {
  const window = getFloatingWindow();
  if (!window) return;
  window.setOpacity(windowOpacityFor(transparency, backgroundOpacity));
  window.setAlwaysOnTop(alwaysOnTop, 'screen-saver');
  setOverFullScreen(window, alwaysOnTop);
}

/** What pages ask of the floating window. */
export function registerFloatingIPC(): void {
  answer('floating:show', () => getFloatingWindow()?.show());
  answer('floating:hide', hideFloatingWindow);
  answer('floating:is-protected', () => getFloatingWindow()?.isContentProtected() ?? false);
  answer('floating:position', () => {
    const [x = 0, y = 0] = getFloatingWindow()?.getPosition() ?? [];
    return { x, y };
  });
  listenForQuitAnswers();
}

function makeWindow(appearance: Appearance): BrowserWindow {
  const bounds = initialFloatingBounds();
  const seeThrough = transparency === 'background';
  const theme = resolveFloatingThemeMode(appearance, nativeTheme.shouldUseDarkColors);
  return new BrowserWindow({
    ...OVER_FULL_SCREEN,
    ...bounds,
    show: false,
    minWidth: Math.min(MIN_WIDTH, bounds.width),
    minHeight: Math.min(MIN_HEIGHT, bounds.height),
    frame: false,
    transparent: seeThrough,
    backgroundColor: seeThrough ? '#00000000' : floatingWindowBackground(theme, uiV5Build()),
    alwaysOnTop: appearance.alwaysOnTop,
    skipTaskbar: true,
    resizable: true,
    maximizable: false,
    hasShadow: true,
    roundedCorners: true,
    webPreferences: APP_PAGE_PREFERENCES,
  });
}
