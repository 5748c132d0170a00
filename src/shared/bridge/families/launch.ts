import { anyPage, trustedPage } from '#shared/bridge/rows';
import type { InterviewLaunchState } from '#shared/interview/live-state';
import type { PreflightReport } from '#shared/launch/preflight-checks';

/** What goes before the start of an interview. */
export const launch = {
  requests: {
    'launch:login-state': trustedPage<[authed: boolean], void>(),
    'preflight:report': trustedPage<[report: PreflightReport], void>(),
    'interview:launch-state': anyPage<[], InterviewLaunchState>(),
    'interview:prepare-launch': anyPage(),
    'interview:block-launch': anyPage<[requestKey: string], boolean>(),
  },
  messages: {},
  events: {},
};
