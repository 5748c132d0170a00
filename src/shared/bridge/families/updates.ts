import { anyPage, event, trustedPage } from '#shared/bridge/rows';
import type { ReleaseNotesEntry } from '#shared/updates/release-notes';
import type {
  ForcedDownloadFailure,
  ForcedUpdateInfo,
  UpdateErrorStage,
  UpdateInfo,
  UpdatePolicy,
  UpdateProgress,
  UpdateReply,
  UpdateState,
} from '#shared/updates/update-state';

/** Finding, fetching and installing a new version. */
export const updates = {
  requests: {
    'update:check': trustedPage<[], UpdateReply>(),
    'update:install': trustedPage<[], UpdateReply>(),
    'update:download': trustedPage<[], UpdateReply>(),
    'update:retry-forced': trustedPage<[], { ok: boolean }>(),
    'update:open-forced-page': trustedPage<[], { ok: boolean }>(),
    'update:defer': trustedPage<[{ version: string }], UpdateReply>(),
    'update:skip': trustedPage<[{ version: string }], UpdateReply>(),
    'update:set-policy': trustedPage<
      [{ mode: UpdatePolicy }],
      { ok: true; policy: UpdatePolicy } | { ok: false; error: string }
    >(),
    'update:state': anyPage<[], UpdateState>(),
    'update:release-notes': anyPage<[version?: string], ReleaseNotesEntry | null>(),
    'update:system': anyPage<[], { arch: string; platform: string }>(),
  },
  messages: {},
  events: {
    'update:checking': event<[]>(),
    'update:none': event<[{ currentVersion: string }]>(),
    'update:available': event<[UpdateInfo]>(),
    'update:progress': event<[UpdateProgress]>(),
    'update:downloaded': event<[UpdateInfo]>(),
    'update:error': event<[{ message: string; stage: UpdateErrorStage }]>(),
    'update:forced': event<[ForcedUpdateInfo]>(),
    'update:forced-failed': event<[{ kind: ForcedDownloadFailure }]>(),
    'update:forced-retried': event<[]>(),
  },
};
