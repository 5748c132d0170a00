import { trustedPage } from '#shared/bridge/rows';

/** What pages keep on disk without writing it down in the clear. */
export const secrets = {
  requests: {
    'secret:seal': trustedPage<[secret: string], string | undefined>(),
    'secret:open': trustedPage<[sealed: string], string | undefined>(),
  },
  messages: {},
  events: {},
};
