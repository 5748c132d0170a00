import type { FileFilter, OpenedFile } from '#shared/bridge/files';
import {
  anyPage,
  event,
  floatingWindow,
  mainWindow,
  ownRule,
  trustedPage,
} from '#shared/bridge/rows';
import type { AppConfig } from '#shared/config/app-config';
import type {
  InterviewActiveChange,
  InterviewExpiredEvent,
  InterviewStateChange,
  InterviewTimerEvent,
  LoginExpiredNotice,
  QuitConfirmRequest,
  QuitConfirmResult,
} from '#shared/interview/live-state';
import type { PreflightReport } from '#shared/launch/preflight-checks';
import type {
  PermissionCheckResult,
  PermissionGuideStatus,
  PermissionKind,
  RelaunchRefusal,
} from '#shared/permissions/permission';
import type { Prefs, PrefsPatch, PrefsUpdateResult } from '#shared/prefs/prefs';
import type { ShortcutConflict } from '#shared/prefs/shortcut-conflict';
import type { PrivacyStatus } from '#shared/privacy/privacy-status';

/**
 * Everything that passes between pages and the core, named once as `family:action`.
 *
 * The allowlists of the bridge, the types on both sides and the gate in front of each handler
 * follow from these three lists. A row whose types are still open gets them from the area that
 * answers it.
 */

/** What a page asks and the core answers. */
export const REQUESTS = {
  'file:open': anyPage<
    [options?: { filters?: FileFilter[]; maxSizeBytes?: number }],
    OpenedFile | { error: string } | undefined
  >(),
  'file:save': anyPage<
    [options: { defaultPath: string; filters?: FileFilter[]; content: string }],
    { filePath: string } | undefined
  >(),

  'app:version': anyPage<[], string>(),
  'app:config': anyPage<[], AppConfig>(),
  'app:device-id': anyPage<[], string>(),
  'app:set-login-item': anyPage<[enabled: boolean], boolean>(),
  'app:login-item': anyPage<[], boolean>(),
  'app:about-panel': anyPage<[], true>(),
  'app:boot-id': mainWindow<[], string | undefined>(),
  'app:open-route': floatingWindow<[path: string], { ok: boolean }>(),
  'app:clear-cache': anyPage<[], true>(),
  'app:open-link': trustedPage<[url: string], { ok: true } | { ok: false; error: string }>(),
  'app:quit': trustedPage<[], { ok: true }>(),
  'app:relaunch': trustedPage<[], { ok: true } | { ok: false; reason: 'BUSY' }>(),

  'attribution:take': trustedPage<
    [],
    { source: string; medium: string; campaign: string } | undefined
  >(),
  'attribution:clear': trustedPage<[], { ok: true }>(),
  'launch:login-state': trustedPage<[authed: boolean], void>(),
  'preflight:report': trustedPage<[report: PreflightReport], void>(),

  'secret:seal': trustedPage<[secret: string], string | undefined>(),
  'secret:open': trustedPage<[sealed: string], string | undefined>(),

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
    { ok: true } | { ok: false; reason: RelaunchRefusal | 'error' }
  >(),
  'permission:guide-status': mainWindow<[], PermissionGuideStatus | undefined>(),
  'permission:reset-microphone': mainWindow<
    [],
    { ok: true; granted: boolean } | { ok: false; reason: string }
  >(),
  'permission:app-location': mainWindow<[], string | undefined>(),
  'permission:copy-app-location': mainWindow<[], { ok: boolean }>(),
  'permission:reveal-app': mainWindow<[], { ok: boolean }>(),

  'prefs:read': anyPage<[], Prefs>(),
  'prefs:update': anyPage<[patch: PrefsPatch], PrefsUpdateResult>(),
  'privacy:status': anyPage<[options?: { checkDevice?: boolean }], PrivacyStatus>(),

  'audio:devices': anyPage(),
  'audio:start-preview': anyPage(),
  'audio:stop-preview': anyPage(),
  'audio:switch-device': anyPage(),
  'audio:state': anyPage(),
  'audio:loopback-diagnostics': anyPage(),
  'ambient:capture-state': anyPage(),

  'knowledge-history:recover': mainWindow(),
  'knowledge-history:invalidate': mainWindow(),

  'floating:show': anyPage<[], void>(),
  'floating:hide': anyPage<[], void>(),
  'floating:position': anyPage<[], { x: number; y: number }>(),

  'interview:start': anyPage(),
  'interview:end': anyPage(),
  'interview:drain': floatingWindow(),
  'interview:drained': floatingWindow(),
  'interview:save-rounds': anyPage(),
  'interview:drop-login': anyPage(),
  'interview:cancel-auto-capture': anyPage(),
  'interview:ask': anyPage(),
  'interview:expand': anyPage(),
  'interview:regenerate': anyPage(),

  'interview:is-active': anyPage<[], boolean>(),
  'interview:launch-state': anyPage(),
  'interview:prepare-launch': anyPage(),
  'interview:block-launch': anyPage(),
  'interview:settle-ends': mainWindow(),
  'interview:context': anyPage(),

  'knowledge-answer:state': anyPage(),
  'knowledge-answer:recover': anyPage(),
  'knowledge-answer:cancel': anyPage(),
  'knowledge-expansion:state': anyPage(),
  'knowledge-expansion:recover': anyPage(),
  'knowledge-expansion:cancel': anyPage(),
  'knowledge-expansion:dismiss': anyPage(),
  'knowledge-screenshot:state': anyPage(),
  'knowledge-screenshot:recover': anyPage(),
  'knowledge-screenshot:select': anyPage(),
  'knowledge-screenshot:generate': anyPage(),
  'knowledge-screenshot:cancel': anyPage(),
  'knowledge-screenshot-retry:state': anyPage(),
  'knowledge-screenshot-retry:generate': anyPage(),
  'knowledge-screenshot-retry:recover': anyPage(),
  'knowledge-screenshot-retry:cancel': anyPage(),

  'screenshot:select-region': anyPage(),
  'screenshot:capture-full': anyPage(),
  'screenshot:region-selected': anyPage(),
  'screenshot:cancel-selection': anyPage(),
  'screenshot:shortcut-conflict': anyPage<[], ShortcutConflict | undefined>(),

  'practice:attach': mainWindow(),
  'practice:start-capture': mainWindow(),
  'practice:listen': mainWindow(),
  'practice:user-action': mainWindow(),
  'practice:reset-turn': mainWindow(),
  'practice:stop-capture': mainWindow(),
  'practice:end': mainWindow(),
  'practice:replay-ends': mainWindow(),

  'export:resume-pdf': trustedPage(),
  'export:account-data': mainWindow(),
  'export:invalidate': mainWindow(),

  'reminder:hand-over': mainWindow(),
  'reminder:clear': mainWindow(),
  'reminder:take-summary': mainWindow(),
  'reminder:card': ownRule(),
  'reminder:card-action': ownRule(),

  'update:check': trustedPage(),
  'update:install': trustedPage(),
  'update:download': trustedPage(),
  'update:retry-forced': trustedPage(),
  'update:open-forced-page': trustedPage(),
  'update:defer': trustedPage(),
  'update:skip': trustedPage(),
  'update:set-policy': trustedPage(),
  'update:state': anyPage(),
  'update:release-notes': anyPage(),
  'update:system': anyPage<[], { arch: string; platform: string }>(),

  'statistics:prompt': trustedPage(),
  'statistics:consent': trustedPage(),
  'statistics:dismiss': trustedPage(),
  'statistics:settings': trustedPage(),
  'statistics:switch': trustedPage(),
  'statistics:login-kind': trustedPage(),
  'jobs:take-link': mainWindow(),
  'jobs:take-match-entry': mainWindow(),
};

/** What a page says without waiting for an answer. */
export const MESSAGES = {
  'window:minimize': trustedPage<[]>(),
  'window:maximize': trustedPage<[]>(),
  'window:close': trustedPage<[]>(),
  'interview:pause': anyPage<[]>(),
  'interview:resume': anyPage<[]>(),
  'ambient:muted': mainWindow<[sequence: number]>(),
  'quit:confirm-shown': ownRule<[request: QuitConfirmRequest]>(),
  'quit:answer': ownRule<[result: QuitConfirmResult]>(),
};

/** What the core tells pages. */
export const EVENTS = {
  'permission:prompt-pending': event<[{ kind: 'microphone' | 'screen'; tracked: boolean }]>(),
  'permission:prompt-timed-out': event<[{ kind: 'microphone' }]>(),
  'permission:screen-needs-relaunch': event<[Record<string, never>]>(),

  'prefs:patch': event<[patch: PrefsPatch]>(),
  'app:navigate': event<[path: string]>(),

  'audio:speaking-side': event(),
  'audio:mic-issue': event(),
  'audio:interviewer-frames': event(),
  'audio:input-level': event(),
  'audio:output-level': event(),
  'stt:status': event(),
  'stt:error': event(),
  'stt:transcript': event(),
  'ambient:state': event(),

  'question:new': event(),
  'question:text': event(),
  'question:round-state': event(),
  'answer:chunk': event(),
  'answer:error': event(),
  'answer:skipped': event(),
  'expansion:chunk': event(),
  'knowledge-answer:update': event(),
  'knowledge-expansion:update': event(),
  'knowledge-screenshot:update': event(),
  'knowledge-screenshot-retry:update': event(),

  'interview:pairing': event(),
  'interview:context-changed': event(),
  'interview:timer': event<[InterviewTimerEvent]>(),
  'interview:expired': event<[InterviewExpiredEvent]>(),
  'interview:state': event<[InterviewStateChange]>(),
  'interview:ended': event(),
  'interview:login-expired': event<[LoginExpiredNotice]>(),
  'interview:active': event<[InterviewActiveChange]>(),

  'interview:confirm-end': event<[]>(),
  'quit:confirm': event<[QuitConfirmRequest]>(),
  'quit:withdraw': event<[QuitConfirmRequest]>(),
  'quit:end-interview': event<[]>(),
  'shortcut:toggle-pause': event<[]>(),
  'shortcut:mark-question': event<[]>(),
  'shortcut:conflict': event<[ShortcutConflict]>(),

  'screenshot:captured': event(),
  'screenshot:chunk': event(),
  'screenshot:done': event(),
  'screenshot:error': event(),
  'screenshot:countdown': event(),
  'screenshot:countdown-cancelled': event(),

  'practice:transcript': event(),
  'practice:speech-edge': event(),
  'practice:mic-level': event(),
  'practice:capture-error': event(),
  'practice:turn-ended': event(),
  'practice:expired': event(),

  'reminder:summary': event(),
  'reminder:open-entry': event(),
  'reminder:card-changed': event(),

  'update:checking': event(),
  'update:none': event(),
  'update:available': event(),
  'update:progress': event(),
  'update:downloaded': event(),
  'update:error': event(),
  'update:forced': event(),
  'update:forced-failed': event(),
  'update:forced-retried': event(),

  'jobs:link-arrived': event<[]>(),
};
