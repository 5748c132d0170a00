import { App } from 'antd';
import { useNavigate } from 'react-router-dom';
import { isApiFailure, isLostReply } from '#shared/api/failure';
import { sendUntilAnswered } from '#shared/api/repeat';
import { isServerFallback } from '#shared/api/server-error-fallback';
import type { LoginProvider, UserProfile } from '#shared/api/session';
import { clearAllGuidesForUser } from '#shared/guides/store';
import { type TextKey, t } from '#shared/text/i18n';
import { api } from '../frame/api/api';
import { finishBeforeSignOut } from '../frame/before-quit';
import { whileSignedIn } from '../frame/hooks/use-signed-in-id';
import { useAuthStore } from '../frame/session/auth-store';
import { pageClock } from '../frame/time/page-clock';
import { providerLabel } from './providers/provider-ways';

/** The server says with these why an account can't be deleted just now. */
const EXPLAINED_DELETE_STATUSES: readonly unknown[] = [409, 503];

/** Long enough to be read once more at the login, where it matters. */
const UNCLEAR_SECONDS = 60;

/** The change is made: the rest of a profile that can't be read now comes with the next check. */
const refreshProfile = (changed: Partial<UserProfile>): Promise<void> =>
  useAuthStore
    .getState()
    .refreshProfile(changed)
    .catch(() => {});

const binding = (provider: LoginProvider, isBound: boolean): Partial<UserProfile> => ({
  [`${provider}Bound`]: isBound,
});

const failureText = (error: unknown, fallback: TextKey): string =>
  (isApiFailure(error) && error.message) || t(fallback);

/**
 * For a change that ends the session: whether it may be made all the same. When a reply is lost, the
 * browser often sends the request again by itself, and then the session is gone.
 */
function mayBeDone(error: unknown): boolean {
  const isSessionGone =
    isApiFailure(error) && error.status === 401 && error.errorCode !== 'SESSION_REPLACED';
  return isSessionGone || isLostReply(error);
}

/** What people can do to their account. Each tells how it went, and none fails. */
export function useAccountChanges() {
  const { message } = App.useApp();
  const navigate = useNavigate();

  function signOut(): void {
    useAuthStore.getState().logout();
    navigate('/login');
  }

  return {
    async signOut(): Promise<void> {
      await finishBeforeSignOut();
      signOut();
    },

    /** Gives whether the account has the name now. */
    async rename(typed: string): Promise<boolean> {
      const nickname = typed.trim();
      if (nickname === '') {
        message.warning(t('layout.user.nicknameEmpty'));
        return false;
      }
      const isStillTheirs = whileSignedIn();
      try {
        await api.updateProfile({ nickname });
      } catch (error) {
        const hasReason = isApiFailure(error, 'status') && !isServerFallback(error);
        message.error(hasReason ? error.message : t('layout.user.updateFailed'));
        return false;
      }
      if (!isStillTheirs()) return true;
      await refreshProfile({ nickname });
      message.success(t('layout.user.nicknameUpdated'));
      return true;
    },

    async rebindPhone(phone: string, code: string): Promise<void> {
      try {
        await api.rebindPhone(phone, code);
      } catch (error) {
        // The old number would open a new account then.
        if (mayBeDone(error)) {
          message.warning(t('auth.rebind.unclear', { phone }), UNCLEAR_SECONDS);
        } else {
          message.error(failureText(error, 'auth.rebind.failed'));
        }
        return;
      }
      message.success(t('auth.rebind.success'));
      signOut();
    },

    noteBound(provider: LoginProvider): void {
      message.success(
        provider === 'wechat'
          ? t('layout.nav.wechatBound')
          : t('layout.nav.oauthBound', { provider: providerLabel(provider) }),
      );
      void refreshProfile(binding(provider, true));
    },

    async unbind(provider: LoginProvider): Promise<void> {
      const isStillTheirs = whileSignedIn();
      let failure: unknown;
      try {
        await (provider === 'wechat' ? api.unbindWechat() : api.unbindOauth(provider));
      } catch (error) {
        failure = error;
      }
      if (!isStillTheirs()) return;
      // Only the profile tells. The request also counts as done where the server has found nothing to
      // delete, and is refused where it was done by an earlier try whose reply was lost.
      await refreshProfile(failure ? {} : binding(provider, false));
      if (!isStillTheirs()) return;
      if (useAuthStore.getState().user?.[`${provider}Bound`]) {
        message.error(failureText(failure, 'layout.user.unbindFailed'));
        return;
      }
      message.success(t('layout.user.unbound', { label: providerLabel(provider) }));
    },

    async deleteAccount(userId: string): Promise<void> {
      let isUnclear = false;
      const send = () =>
        api.deleteAccount().catch((error) => {
          isUnclear ||= mayBeDone(error);
          throw error;
        });
      try {
        await sendUntilAnswered(pageClock, send);
      } catch (error) {
        const isExplained =
          isApiFailure(error) &&
          EXPLAINED_DELETE_STATUSES.includes(error.status) &&
          !isServerFallback(error);
        if (isExplained) message.error(error.message);
        else if (isUnclear) message.warning(t('layout.user.deleteUnclear'), UNCLEAR_SECONDS);
        else message.error(t('layout.user.deleteFailed'));
        return;
      }
      clearAllGuidesForUser(localStorage, userId);
      signOut();
      message.success(t('layout.user.deleted'));
    },
  };
}
