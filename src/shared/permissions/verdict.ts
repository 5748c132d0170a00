/*
 * Turns the raw status of a permission into a result that says whether it is granted, whether the
 * feature must stop, and what the user reads. The labels serve both as words in those messages and
 * as the list of valid kinds. The verdict doesn't look at which permissions a system guards, so a
 * caller who cares about that has to ask the guard check separately.
 */
import type {
  PermissionCheckResult,
  PermissionKind,
  PermissionStatus,
} from '#shared/permissions/permission';
import { APP_DISPLAY_NAME } from '#shared/text/app-display-name';
import { t } from '#shared/text/i18n';

/**
 * The texts are looked up once, when the module loads; a later change of language doesn't reach
 * them.
 */
const LABELS: Record<PermissionKind, string> = {
  screen: t('system.permission.screen'),
  microphone: t('system.permission.microphone'),
  camera: t('system.permission.camera'),
};

/** Which permissions each system guards; what it doesn't guard is always granted. */
const GUARDED: Readonly<Record<string, readonly PermissionKind[]>> = {
  darwin: ['screen', 'microphone', 'camera'],
  win32: ['microphone', 'camera'],
};

/**
 * Every granted verdict returns this same object, so a caller that changed it would change it for
 * all the others.
 */
export const GRANTED: PermissionCheckResult = {
  granted: true,
  status: 'granted',
  shouldBlock: false,
};

export function isPermissionKind(value: unknown): value is PermissionKind {
  // Inherited names such as "toString" don't pass, because only own keys count.
  return typeof value === 'string' && Object.hasOwn(LABELS, value);
}

export function isGuarded(platform: string, kind: PermissionKind): boolean {
  // A system without an entry, such as "linux", guards nothing and gives false.
  return GUARDED[platform]?.includes(kind) ?? false;
}

/** What a status means for the feature that needs the permission, and what to tell the user. */
export function permissionVerdict(
  platform: string,
  kind: PermissionKind,
  status: PermissionStatus,
): PermissionCheckResult {
  if (status === 'granted') return GRANTED;
  const label = LABELS[kind];

  if (platform === 'win32') {
    // Here only a denial blocks and has a message; 'restricted' blocks on other platforms, but not
    // on this one.
    if (status !== 'denied') return { granted: false, status, shouldBlock: false };
    const message = t('system.permission.disabledWin', { label });
    return { granted: false, status, message, shouldBlock: true };
  }
  // Every platform other than win32 gets here, not just darwin.
  switch (status) {
    case 'denied': {
      const message = t('system.permission.deniedMac', { label, appName: APP_DISPLAY_NAME });
      return { granted: false, status, message, shouldBlock: true };
    }
    case 'restricted': {
      const message = t('system.permission.restricted', { label });
      return { granted: false, status, message, shouldBlock: true };
    }
    case 'not-determined': {
      const message = t('system.permission.notDetermined', { label });
      return { granted: false, status, message, shouldBlock: false };
    }
    default: {
      const message = t('system.permission.unknown', { label, appName: APP_DISPLAY_NAME });
      return { granted: false, status, message, shouldBlock: false };
    }
  }
}
