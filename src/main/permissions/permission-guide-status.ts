/*
 * Collects version, permission states and install location into one snapshot for the guide. The
 * synchronous readers run through `orNull`, so one that throws leaves null or "unknown" in its own
 * field while the others are still filled in. On Windows the snapshot is then copied with the
 * consent switches and the output fields added; elsewhere it is returned as first built.
 */
import type {
  PermissionGuideStatus,
  PermissionKind,
  PermissionStatus,
} from '#shared/permissions/permission';
import { detectStaleCopy, type InstalledAt } from './app-bundle';
import { runTool } from './run-tool';
import { readWindowsMicSwitches, type WindowsMicSwitches } from './windows-mic-switches';

/** Gathers the platform facts that the step-by-step permission guide rests on. */

export interface GuideFacts extends InstalledAt {
  /** The kernel's release, as the runtime reports it. */
  release: string;
  isPackaged: boolean;
  /**
   * While this is false, a "denied" screen is reported as "not-determined".
   */
  screenAskedThisRun: boolean;
  /** "granted" for what the platform doesn't guard. */
  statusOf(kind: PermissionKind): PermissionStatus;
  isInApplicationsFolder(): boolean;
  /**
   * Called on Windows only; when it is left out, the registry is queried through `runTool`.
   */
  windowsMicSwitches?(): Promise<WindowsMicSwitches>;
}

export async function buildGuideStatus(facts: GuideFacts): Promise<PermissionGuideStatus> {
  const { platform } = facts;
  // Both install-location fields depend on this: in an unpackaged run their readers aren't called
  // at all.
  const isInstalledMac = platform === 'darwin' && facts.isPackaged;
  // A status is a string, so null can only mean that `statusOf` threw.
  const readStatus = (kind: PermissionKind) => orNull(() => facts.statusOf(kind)) ?? 'unknown';
  const status: PermissionGuideStatus = {
    platform,
    macOSMajor: macOSMajorFromDarwin(platform, facts.release),
    screen: { status: screenGuideStatus(readStatus('screen'), facts.screenAskedThisRun) },
    microphone: {
      status: readStatus('microphone'),
      inUse: null,
      hasDevice: null,
    },
    inApplications: isInstalledMac ? orNull(() => facts.isInApplicationsFolder()) : null,
    staleCopy: isInstalledMac ? await detectStaleCopy(facts) : null,
  };
  if (platform !== 'win32') return status;

  const readSwitches = facts.windowsMicSwitches ?? (() => readWindowsMicSwitches(runTool));
  // A rejection costs just the two switches; the microphone's status read above is kept.
  const switches = await readSwitches().catch(() => ({
    windowsGlobal: null,
    windowsDesktopApps: null,
  }));
  return {
    ...status,
    microphone: { ...status.microphone, ...switches },
    windowsOutput: { hasDevice: null, muted: null, volumeLow: null },
  };
}

/** macOS 11 came with kernel 20; with kernel 25 its own number jumped from 15 to 26. */
export function macOSMajorFromDarwin(platform: string, release: string): number | null {
  // `parseInt` stops at the first dot, so "24.3.0" gives 24 and then 15, while "25.0.0" gives 25
  // and then 26. Other platforms share the NaN path with a release that doesn't start with a
  // number.
  const kernel = platform === 'darwin' ? Number.parseInt(release, 10) : Number.NaN;
  if (Number.isNaN(kernel) || kernel < 20) return null;
  return kernel < 25 ? kernel - 9 : kernel + 1;
}

/** macOS says "denied" of an application that has never asked. */
function screenGuideStatus(status: PermissionStatus, askedThisRun: boolean): PermissionStatus {
  return status === 'denied' && !askedThisRun ? 'not-determined' : status;
}

/**
 * Catches only what `read` throws while it runs; a promise that rejects later would pass through,
 * so it suits synchronous readers.
 */
function orNull<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}
