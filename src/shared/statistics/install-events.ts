import { isRandomUuid } from '#shared/base/uuid';
import type { PermissionStatus } from '#shared/permissions/permission';
import { MINUTE_MS } from '#shared/time/local-time';

/** All that installation statistics can say: categories, never a text of anybody's own. */

export const WIN_RESULTS = ['success', 'failed_then_success'] as const;
export type WinResult = (typeof WIN_RESULTS)[number];

export type InstallKind =
  'mac_applications' | 'mac_other_location' | 'win_installer' | 'win_portable';
type PermissionResult = 'granted' | 'denied' | 'not_determined' | 'restricted';
type ReadyElapsed = 'lt1m' | '1to5m' | '5to30m' | 'gt30m';
type InstallPlatform = 'darwin' | 'win32';
export type SessionMode = 'live' | 'practice';

export interface RequiredPermission {
  readonly kind: 'mac_screen_audio' | 'mac_microphone' | 'win_microphone' | 'win_output_device';
  readonly status: PermissionStatus;
}

export type InstallEvent =
  | { event: 'install.first_launch'; installKind: InstallKind }
  | { event: 'install.win_result'; result: WinResult; failStage?: 'other' }
  | { event: 'install.permission'; kind: RequiredPermission['kind']; result: PermissionResult }
  | { event: 'install.permissions_ready'; elapsed: ReadyElapsed }
  | { event: 'install.logged_in'; account: 'new' | 'existing' }
  | { event: 'install.first_session'; mode: SessionMode };

/** What the program knows of itself and of the computer. */
export interface Installation {
  readonly platform: string;
  /** The kernel's release: "23.4.0", "10.0.22631". */
  readonly osRelease: string;
  readonly appVersion: string;
  readonly internal: boolean;
}

export type InstallEventBody = InstallEvent & {
  installId: string;
  platform: InstallPlatform;
  osMajor: number | null;
  appVersion: string;
  /** The outside source that brought this installation. */
  channel: string | null;
  internal: boolean;
};

/** Windows 11 still calls itself 10, and is told by its build. */
const FIRST_WINDOWS_11_BUILD = 22_000;
/** macOS 14 runs on Darwin 23. */
const DARWIN_AHEAD_OF_MACOS = 9;

export function isInstallId(text: string): boolean {
  return isRandomUuid(text) && text === text.toLowerCase();
}

/** Each key is delivered once for an installation. */
export function eventKey(event: InstallEvent): string {
  return event.event === 'install.permission' ? `${event.event}:${event.kind}` : event.event;
}

/** Nothing for a version with a suffix: such a build is not counted. */
export function buildInstallEvent(
  happened: InstallEvent,
  installation: Installation,
  { installId, channel }: { installId: string; channel: string | null },
): InstallEventBody | undefined {
  const { osRelease, appVersion, internal } = installation;
  if (!/^\d{1,3}\.\d{1,3}\.\d{1,3}$/.test(appVersion)) return undefined;
  const platform = installation.platform === 'darwin' ? 'darwin' : 'win32';
  const head = {
    event: happened.event,
    installId,
    platform,
    osMajor: osMajor(platform, osRelease),
    appVersion,
    channel: channel !== null && /^[a-z0-9_-]{1,32}$/.test(channel) ? channel : null,
    internal,
  } as const;
  return { ...head, ...happened };
}

export function osMajor(platform: InstallPlatform, release: string): number | null {
  const [first = Number.NaN, , build = Number.NaN] = release
    .split('.')
    .map((part) => Number.parseInt(part, 10));
  if (platform === 'darwin') {
    const major = first - DARWIN_AHEAD_OF_MACOS;
    return major > 0 && major <= 99 ? major : null;
  }
  if (first !== 10 || Number.isNaN(build)) return null;
  return build >= FIRST_WINDOWS_11_BUILD ? 11 : 10;
}

export function macInstallKind(execPath: string): InstallKind {
  const isInstalled = /^(\/Users\/[^/]+)?\/Applications\//.test(execPath);
  return isInstalled ? 'mac_applications' : 'mac_other_location';
}

export function parseWinInstallMarker(text: string): WinResult | undefined {
  const word = text.slice(0, 64).trim();
  if (word === 'success_after_failed') return 'failed_then_success';
  return word === 'success' ? word : undefined;
}

export function winResultEvent(result: WinResult): InstallEvent {
  const event = 'install.win_result';
  return result === 'success' ? { event, result } : { event, result, failStage: 'other' };
}

export function permissionEvent({ kind, status }: RequiredPermission): InstallEvent {
  const isDecided = status === 'granted' || status === 'denied' || status === 'restricted';
  return { event: 'install.permission', kind, result: isDecided ? status : 'not_determined' };
}

export function readyElapsedBucket(ms: number): ReadyElapsed {
  if (ms < MINUTE_MS) return 'lt1m';
  if (ms < 5 * MINUTE_MS) return '1to5m';
  return ms < 30 * MINUTE_MS ? '5to30m' : 'gt30m';
}

/** An event that the server refuses would be refused again, so it counts as delivered. */
export function isFinalStatus(status: number): boolean {
  return status !== 429 && status < 500;
}
