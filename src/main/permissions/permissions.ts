import { desktopCapturer, shell, systemPreferences } from 'electron';
import type { PermissionCheckResult, PermissionKind } from '#shared/permissions/permission';
import { systemClock } from '../time/system-clock';
import { MediaPermissions } from './media-permissions';

/** The media permissions of this run: the one place that reads and requests them. */
export const mediaPermissions = new MediaPermissions({
  platform: process.platform,
  now: () => systemClock.now(),
  statusOf: (kind) => systemPreferences.getMediaAccessStatus(kind),
  ask: (kind) => systemPreferences.askForMediaAccess(kind),
  touchScreens: () =>
    desktopCapturer.getSources({ types: ['screen'], thumbnailSize: { width: 1, height: 1 } }),
  openLink: (url) => shell.openExternal(url),
});

/** What a feature needs before it touches a device. */
export const checkPermission = (kind: PermissionKind): PermissionCheckResult =>
  mediaPermissions.check(kind);

export const requestPermission = (kind: PermissionKind): Promise<PermissionCheckResult> =>
  mediaPermissions.request(kind);
