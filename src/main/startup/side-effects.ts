/*
 * Carries a change of the preferences into the running application. The shortcuts are registered
 * anew first, if the patch has any; then a table is walked, whose entries decide by the patch
 * whether they are concerned and get the merged preferences to act with. Failures are logged on
 * the spot, and only the names of shortcuts that could not be registered go back to the caller.
 */
import type { ShortcutAction, Shortcuts } from '#shared/prefs/accelerator';
import type { Prefs, PrefsPatch, PrefsWarnings } from '#shared/prefs/prefs';
import { getMainWindow } from '../bridge/open-windows';
import { setAutoLaunch } from '../config/login-item';
import { applyFloatingAppearance } from '../floating/floating-window';
import { applyMainWindowTheme } from '../main-window/main-window';
import { applyContentProtectionToAll } from '../privacy/content-protection';
import { cancelAutoTrigger } from '../screenshot/index';
import { reregisterShortcuts } from '../shortcuts/index';
import { refreshTrayMenu } from '../tray/tray';

interface SideEffect {
  /**
   * Looks at which keys the patch carries, not at whether their values differ from the old ones.
   */
  concerns(patch: PrefsPatch): boolean;
  /**
   * The second argument is complete, where the patch may lack the neighbours of a changed key.
   */
  act(patch: PrefsPatch, next: Prefs): void;
  /** What the log says when it fails. */
  failure: string;
}

/** What a change of the preferences sets in motion, in this order; one that fails stops no other. */
const SIDE_EFFECTS: readonly SideEffect[] = [
  {
    concerns: ({ appearance }) =>
      isSet(appearance?.backgroundOpacity) || isSet(appearance?.alwaysOnTop),
    act: (_patch, next) => applyFloatingAppearance(next.appearance),
    failure: '[prefs] floating side-effect failed',
  },
  {
    concerns: ({ appearance }) => isSet(appearance?.appTheme),
    act: applyMainWindowTheme,
    failure: '[prefs] main window theme side-effect failed',
  },
  {
    concerns: ({ app }) => isSet(app?.autoLaunch),
    act: (_patch, next) => setAutoLaunch(next.app.autoLaunch),
    failure: '[prefs] setLoginItemSettings failed',
  },
  {
    concerns: ({ app }) => isSet(app?.contentProtection),
    act: (_patch, next) => applyContentProtectionToAll(next.app.contentProtection),
    failure: '[prefs] content protection side-effect failed',
  },
  {
    concerns: ({ app }) => isSet(app?.mainAlwaysOnTop),
    act: (_patch, next) => getMainWindow()?.setAlwaysOnTop(next.app.mainAlwaysOnTop),
    failure: '[prefs] main window always-on-top side-effect failed',
  },
  {
    // Switching it on cancels as well as switching it off, since only the presence of the key is
    // asked.
    concerns: ({ screenshot }) => isSet(screenshot?.autoCaptureEnabled),
    act: () => cancelAutoTrigger(),
    failure: '[prefs] automatic capture side-effect failed',
  },
  {
    // Any change under app counts, so keepInTray alone refreshes the menu. Standing last, the
    // refresh comes after the other effects have acted.
    concerns: ({ app, screenshot, appearance }) =>
      isSet(app) || isSet(screenshot?.autoCaptureEnabled) || isSet(appearance?.alwaysOnTop),
    act: refreshTrayMenu,
    failure: '[prefs] tray menu side-effect failed',
  },
];

export function runSideEffects(patch: PrefsPatch, next: Prefs): PrefsWarnings {
  const failedShortcuts = patch.shortcuts ? registerAnew(next.shortcuts) : [];
  // The functions are taken off their entry here, so they can't use this.
  for (const { concerns, act, failure } of SIDE_EFFECTS) {
    if (!concerns(patch)) continue;
    // Catches what is thrown at once; a promise that an effect left behind would not be waited
    // for.
    try {
      act(patch, next);
    } catch (error) {
      console.error(failure, error);
    }
  }
  return { failedShortcuts };
}

function registerAnew(shortcuts: Shortcuts): ShortcutAction[] {
  try {
    return reregisterShortcuts(shortcuts).failed;
  } catch (error) {
    console.error('[prefs] reregisterShortcuts failed', error);
    // A throw leaves no names to report, so the warning stays empty and the log tells of it.
    return [];
  }
}

function isSet(value: unknown): boolean {
  // False and 0 count as set: switching alwaysOnTop off has to reach the window too.
  return value !== undefined && value !== null;
}
