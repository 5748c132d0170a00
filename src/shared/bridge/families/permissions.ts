import { anyPage, event, mainWindow, ownRule, trustedPage } from '#shared/bridge/rows';
import type {
  PermissionCheckResult,
  PermissionGuideStatus,
  PermissionKind,
  RelaunchRefusal,
} from '#shared/permissions/permission';

/** What the operating system allows the application. */
export const permissions = {
  requests: {
    'permission:check': anyPage<[kind: PermissionKind], PermissionCheckResult>(),
    'permission:open-settings': trustedPage<
      [kind: PermissionKind],
      { ok: true } | { ok: false; error: string }
    >(),
    'permission:open-sound-settings': trustedPage<[], { ok: true }>(),
    'permission:ask-microphone': mainWindow<[], PermissionCheckResult>(),
    'permission:ask-screen': mainWindow<[], PermissionCheckResult>(),
    'permission:relaunch': ownRule<
      [],
      { ok: true } | { ok: false; reason: RelaunchRefusal | 'user-stays' | 'error' }
    >(),
    'permission:guide-status': mainWindow<[], PermissionGuideStatus | undefined>(),
    'permission:reset-microphone': mainWindow<
      [],
      { ok: true; granted: boolean } | { ok: false; reason: string }
    >(),
    'permission:app-location': mainWindow<[], string | undefined>(),
    'permission:copy-app-location': mainWindow<[], { ok: boolean }>(),
    'permission:reveal-app': mainWindow<[], { ok: boolean }>(),
  },
  messages: {},
  events: {
    'permission:prompt-pending': event<[{ kind: 'microphone' | 'screen'; tracked: boolean }]>(),
    'permission:prompt-timed-out': event<[{ kind: 'microphone' }]>(),
    'permission:screen-needs-relaunch': event<[Record<string, never>]>(),
  },
};
