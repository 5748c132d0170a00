import { trustedPage } from '#shared/bridge/rows';

/** Usage statistics and the consent to them. */
export const statistics = {
  requests: {
    'statistics:prompt': trustedPage(),
    'statistics:consent': trustedPage(),
    'statistics:dismiss': trustedPage(),
    'statistics:settings': trustedPage(),
    'statistics:switch': trustedPage(),
    'statistics:login-kind': trustedPage<[kind: 'new' | 'existing'], unknown>(),
  },
  messages: {},
  events: {},
};
