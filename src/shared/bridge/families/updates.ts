import { anyPage, event, trustedPage } from '#shared/bridge/rows';
import type {
  ForcedDownloadFailure,
  ForcedUpdateInfo,
  UpdateErrorStage,
  UpdateInfo,
  UpdateProgress,
  UpdateState,
} from '#shared/updates/update-state';

/** Finding, fetching and installing a new version. */
export const updates = {
  requests: {
    'update:check': trustedPage(),
    'update:install': trustedPage(),
    'update:download': trustedPage(),
    'update:retry-forced': trustedPage(),
    'update:open-forced-page': trustedPage(),
    'update:defer': trustedPage<[{ version: string }], unknown>(),
    'update:skip': trustedPage<[{ version: string }], unknown>(),
    'update:set-policy': trustedPage(),
    'update:state': anyPage<[], UpdateState>(),
    'update:release-notes': anyPage(),
    'update:system': anyPage<[], { arch: string; platform: string }>(),
  },
  messages: {},
  events: {
    'update:checking': event<[]>(),
    'update:none': event<[]>(),
    'update:available': event<[Partial<UpdateInfo>]>(),
    'update:progress': event<[Partial<UpdateProgress>]>(),
    'update:downloaded': event<[Partial<UpdateInfo>]>(),
    'update:error': event<[{ message: string; stage?: UpdateErrorStage }]>(),
    'update:forced': event<[Partial<ForcedUpdateInfo>]>(),
    'update:forced-failed': event<[{ kind: ForcedDownloadFailure }]>(),
    'update:forced-retried': event<[]>(),
  },
};
