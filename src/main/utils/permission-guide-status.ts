/*
 * Builds one status object from facts that the caller supplies, so the platform can be replaced in
 * tests. Each reading is guarded by itself: one that throws turns into null or "unknown" and
 * leaves the others intact. The macOS version and the screen's status pass through small pure
 * functions, and Windows adds its consent switches at the end.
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

const STATUSES: readonly unknown[] = ['not-determined', 'denied', 'granted', 'restricted'];

export interface GuideFacts extends InstalledAt {
  /** The kernel's release, as the runtime reports it. */
  release: string;
  isPackaged: boolean;
  screenAskedThisRun: boolean;
  /**
   * Left unknown on purpose: the answer is checked against the list of statuses before it is used.
   */
  statusOf(kind: PermissionKind): unknown;
  isInApplicationsFolder(): boolean;
  windowsMicSwitches?(): Promise<WindowsMicSwitches>;
}

export async function buildGuideStatus(facts: GuideFacts): Promise<PermissionGuideStatus> {
  const { platform } = facts;
  // An unpackaged copy has no place of its own to judge, so both questions about its location stay
  // null.
  const isInstalledMac = platform === 'darwin' && facts.isPackaged;
  // Platforms other than macOS and Windows count as granted without being asked.
  const unguarded = platform !== 'darwin' && platform !== 'win32';
  const status: PermissionGuideStatus = {
    platform,
    macOSMajor: macOSMajorFromDarwin(platform, facts.release),
    screen: {
      status:
        platform === 'darwin'
          ? screenGuideStatus(readStatus(facts, 'screen'), facts.screenAskedThisRun)
          : 'granted',
    },
    microphone: {
      status: unguarded ? 'granted' : readStatus(facts, 'microphone'),
      inUse: null,
      hasDevice: null,
    },
    inApplications: isInstalledMac ? orNull(() => facts.isInApplicationsFolder()) : null,
    staleCopy: isInstalledMac ? await detectStaleCopy(facts) : null,
  };
  if (platform !== 'win32') return status;

  const readSwitches = facts.windowsMicSwitches ?? (() => readWindowsMicSwitches(runTool));
  // Switches that can't be read become null, so a failure here doesn't cost the caller the rest of
  // the status.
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
  // Parsing stops at the first dot: "24.3.0" gives 24, and so macOS 15.
  const kernel = platform === 'darwin' ? Number.parseInt(release, 10) : Number.NaN;
  if (Number.isNaN(kernel) || kernel < 20) return null;
  return kernel < 25 ? kernel - 9 : kernel + 1;
}

/** macOS says "denied" of an application that has never asked. */
export function screenGuideStatus(
  status: PermissionStatus,
  askedThisRun: boolean,
): PermissionStatus {
  return status === 'denied' && !askedThisRun ? 'not-determined' : status;
}

function readStatus(facts: GuideFacts, kind: PermissionKind): PermissionStatus {
  const status = orNull(() => facts.statusOf(kind));
  // A reading that threw is null by now, which is not in the list and so ends as "unknown" too.
  return STATUSES.includes(status) ? (status as PermissionStatus) : 'unknown';
}

function orNull<T>(read: () => T): T | null {
  try {
    return read();
  } catch {
    return null;
  }
}
