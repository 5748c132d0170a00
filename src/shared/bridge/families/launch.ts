import { mainWindow, trustedPage } from '#shared/bridge/rows';
import type { InterviewLaunchState, LaunchPreparation } from '#shared/interview/live-state';
import type { PreflightReport } from '#shared/launch/preflight-checks';

/** What goes before the start of an interview. */
export const launch = {
  requests: {
    'launch:login-state': trustedPage<[authed: boolean], void>(),
    'preflight:report': trustedPage<[report: PreflightReport], void>(),
    'interview:launch-state': trustedPage<[], InterviewLaunchState>(),
    'interview:prepare-launch': trustedPage<[], LaunchPreparation>(),
    'interview:block-launch': mainWindow<[requestKey: string], boolean>(),
  },
  messages: {},
  events: {},
};
