import { uptime } from 'node:os';
import { app } from 'electron';
import { isDeepLinkArgument } from '#shared/attribution/link-attribution';

/** Tells a start by the operating system from one by the user. */
const HIDDEN_AT_LOGIN_ARG = '--hidden-at-login';

/** macOS doesn't always mark a start at login. So soon after the system's own, it was one. */
const MAC_LOGIN_UPTIME_FALLBACK_S = 180;

export interface LoginFacts {
  readonly platform: string;
  readonly argv: readonly string[];
  /** macOS: the system's own mark of a start at login. */
  readonly wasOpenedAtLogin?: boolean;
  readonly openAtLogin?: boolean;
  readonly uptimeSeconds?: number;
}

/**
 * Whether the operating system holds the truth about starting at login. On Windows people have no
 * setting of it that they would find, so there the preference counts.
 */
function osOwnsAutoLaunch(platform: string): boolean {
  return platform !== 'win32';
}

export function isLaunchedAtLogin(facts: LoginFacts): boolean {
  if (facts.platform === 'win32') return facts.argv.includes(HIDDEN_AT_LOGIN_ARG);
  if (facts.platform !== 'darwin') return false;
  if (facts.wasOpenedAtLogin) return true;
  const uptimeSeconds = facts.uptimeSeconds ?? Number.POSITIVE_INFINITY;
  return facts.openAtLogin === true && uptimeSeconds < MAC_LOGIN_UPTIME_FALLBACK_S;
}

/** Whether this run was started by the login, and not by the user. */
export function launchedAtLogin(platform: string = process.platform): boolean {
  const facts = { platform, argv: process.argv };
  if (platform !== 'darwin') return isLaunchedAtLogin(facts);
  try {
    const { wasOpenedAtLogin, openAtLogin } = app.getLoginItemSettings();
    return isLaunchedAtLogin({ ...facts, wasOpenedAtLogin, openAtLogin, uptimeSeconds: uptime() });
  } catch {
    return false;
  }
}

/**
 * Quits and starts anew: in front of the user even when the login had started this run hidden, and
 * without following the link that had started it once more.
 */
export function startAgain(argv: readonly string[] = process.argv): void {
  const args = argv
    .slice(1)
    .filter((arg) => arg !== HIDDEN_AT_LOGIN_ARG && !isDeepLinkArgument(arg));
  // The script behind `npm start` has server and pages for the next run only if it starts that itself.
  const { QUORVEL_RESTART_EXIT_CODE: exitCode } = process.env;
  if (exitCode) process.exitCode = Number(exitCode);
  else app.relaunch({ args });
  app.quit();
}

export function setAutoLaunch(enabled: boolean, platform: string = process.platform): void {
  try {
    app.setLoginItemSettings(
      platform === 'win32'
        ? {
            openAtLogin: enabled,
            path: process.execPath,
            args: enabled ? [HIDDEN_AT_LOGIN_ARG] : [],
          }
        : { openAtLogin: enabled },
    );
  } catch (error) {
    console.error('[auto-launch] setLoginItemSettings failed', error);
  }
}

/** What the operating system says; nothing where the preference holds the truth. */
export function queryOsAutoLaunch(platform: string = process.platform): boolean | undefined {
  if (!osOwnsAutoLaunch(platform)) return undefined;
  try {
    return app.getLoginItemSettings().openAtLogin;
  } catch {
    return undefined;
  }
}

/** After an update or a move, the login item of Windows still names the old program. */
export function syncAutoLaunchPath(desired: boolean, platform: string = process.platform): void {
  if (!osOwnsAutoLaunch(platform)) setAutoLaunch(desired, platform);
}
