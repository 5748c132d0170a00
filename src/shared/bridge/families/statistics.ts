import { trustedPage } from '#shared/bridge/rows';
import type { ConsentPromptState, InstallFunnelSettings } from '#shared/statistics/consent';

/** Usage statistics and the consent to them. */
export const statistics = {
  requests: {
    'statistics:prompt': trustedPage<[], ConsentPromptState>(),
    /** Gives whether the consent was recorded. */
    'statistics:consent': trustedPage<[policyVersion: string], boolean>(),
    'statistics:dismiss': trustedPage<[policyVersion: string]>(),
    'statistics:settings': trustedPage<[], InstallFunnelSettings>(),
    /** Gives whether the change was made. */
    'statistics:switch': trustedPage<[on: boolean], boolean>(),
    'statistics:login-kind': trustedPage<[kind: 'new' | 'existing'], unknown>(),
  },
  messages: {},
  events: {},
};
