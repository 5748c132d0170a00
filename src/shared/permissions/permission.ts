export type PermissionKind = 'screen' | 'microphone' | 'camera';

export type PermissionStatus = 'not-determined' | 'granted' | 'denied' | 'restricted' | 'unknown';

export interface PermissionCheckResult {
  granted: boolean;
  status: PermissionStatus;
  message?: string;
  /** The feature that needs the permission cannot work and must stop. */
  shouldBlock?: boolean;
}

/** The platform facts behind the step-by-step permission guide; null is what nobody can tell. */
export interface PermissionGuideStatus {
  platform: string;
  macOSMajor: number | null;
  screen: { status: PermissionStatus };
  microphone: {
    status: PermissionStatus;
    inUse: boolean | null;
    hasDevice: boolean | null;
    windowsGlobal?: boolean | null;
    windowsDesktopApps?: boolean | null;
  };
  inApplications: boolean | null;
  staleCopy: boolean | null;
  windowsOutput?: Record<'hasDevice' | 'muted' | 'volumeLow', boolean | null>;
  /** Made by a page from two plain checks, because the core gave no status. */
  fromChecks?: boolean;
}

/** Why the application may not start anew just now. */
export type RelaunchRefusal =
  | 'no-window'
  | 'sender-mismatch'
  | 'frame-gone'
  | 'frame-mismatch'
  | 'interview-active'
  | 'practice-active';
