/*
 * Gives the login flow one interface over the WeChat and the OAuth endpoints. `wayOf` picks the
 * implementation, and each one copies the address its ticket carries, `qrUrl` or `authorizeUrl`,
 * to `address`, so the flow can check and show it without knowing which it was. The texts are
 * translated when a way is made, not when they are shown.
 */
import type {
  LoginAttribution,
  LoginProvider,
  LoginResult,
  OAuthProvider,
  Ticket,
  TicketPollResult,
} from '#shared/api/session';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';

/** In what the providers' logins differ: their endpoints, and their words for what can go wrong. */
export interface ProviderWay {
  /** With the code that went to the account's own phone, the ticket is one for binding. */
  createTicket(code: string | undefined): Promise<Ticket & { address: string }>;
  poll(ticketId: string, pollSecret: string): Promise<TicketPollResult>;
  bindPhone(
    token: string,
    phone: string,
    code: string,
    from?: LoginAttribution,
  ): Promise<LoginResult>;
  readonly texts: Readonly<
    Record<'noTicket' | 'expired' | 'notCompleted' | 'bindingExpired', string>
  >;
}

export const providerLabel = (provider: LoginProvider): string => t(`auth.provider.${provider}`);

export function wayOf(provider: LoginProvider): ProviderWay {
  // Whatever isn't WeChat goes the OAuth way, so a further OAuth provider needs no branch here.
  return provider === 'wechat' ? wechatWay() : oauthWay(provider);
}

function wechatWay(): ProviderWay {
  return {
    async createTicket(code) {
      // Only a code that isn't empty asks for a binding ticket; otherwise the ticket is one for a
      // login.
      const ticket = await (code
        ? api.createWechatBindTicket(code)
        : api.createWechatLoginTicket());
      return { ...ticket, address: ticket.qrUrl };
    },
    poll: api.pollWechatTicket,
    bindPhone: api.completeWechatPhoneBinding,
    texts: {
      noTicket: t('auth.wechat.qrFailed'),
      expired: t('auth.wechat.qrExpired'),
      notCompleted: t('auth.wechat.notCompleted'),
      bindingExpired: t('auth.wechat.bindExpired'),
    },
  };
}

function oauthWay(provider: OAuthProvider): ProviderWay {
  // Used for two cases: a ticket that couldn't be had and a login that wasn't completed read the
  // same.
  const notCompleted = t('auth.oauth.notCompleted', { label: providerLabel(provider) });
  return {
    async createTicket(code) {
      const ticket = await (code
        ? api.createOauthBindTicket(provider, code)
        : api.createOauthLoginTicket(provider));
      return { ...ticket, address: ticket.authorizeUrl };
    },
    poll: api.pollOauthTicket,
    bindPhone: api.completeOauthPhoneBinding,
    texts: {
      noTicket: notCompleted,
      expired: t('auth.oauth.expired'),
      notCompleted,
      bindingExpired: t('auth.bind.expired'),
    },
  };
}
