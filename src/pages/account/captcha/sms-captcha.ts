import { create } from 'zustand';
import { isApiFailure } from '#shared/api/failure';
import { isRateLimited } from '#shared/api/server-error-fallback';
import { loginErrorText } from '#shared/session/wechat-login';
import { t } from '#shared/text/i18n';
import { api } from '../../frame/api/api';

/** A request for an SMS code that waits until somebody has read a picture. */
export interface PendingCaptchaSend {
  readonly phone: string;
  /** Says whether the code was sent. */
  readonly resolve: (sent: boolean) => void;
  readonly reject: (error: unknown) => void;
}

export const useSmsCaptchaStore = create<{ pending: PendingCaptchaSend | null }>(() => ({
  pending: null,
}));

export const useCaptchaPending = (): boolean => useSmsCaptchaStore(({ pending }) => !!pending);

/**
 * The one way to send an SMS code. When the server wants a picture read first, this waits until that
 * is done. Gives false when nobody wants the code any longer; fails with any other refusal.
 */
export async function sendSmsWithCaptcha(
  phone: string,
  isWanted = (): boolean => true,
): Promise<boolean> {
  try {
    await api.sendSms(phone);
    if (isWanted()) park(null);
    return true;
  } catch (error) {
    if (!isApiFailure(error) || error.errorCode !== 'CAPTCHA_REQUIRED') throw error;
    if (!isWanted()) return false;
  }
  return new Promise((resolve, reject) => {
    const settle =
      <T>(tell: (value: T) => void) =>
      (value: T): void => {
        useSmsCaptchaStore.setState(({ pending }) => ({
          pending: pending === send ? null : pending,
        }));
        tell(value);
      };
    const send = { phone, resolve: settle(resolve), reject: settle(reject) };
    park(send);
  });
}

/** The phone that the picture was to be read for isn't the one that gets the code. */
export function giveUpCaptcha(phone: string): void {
  const { pending } = useSmsCaptchaStore.getState();
  if (pending?.phone === phone) pending.resolve(false);
}

/** There is one picture to read, for the newest request: whoever waited before it waits no more. */
function park(send: PendingCaptchaSend | null): void {
  const replaced = useSmsCaptchaStore.getState().pending;
  useSmsCaptchaStore.setState({ pending: send });
  replaced?.resolve(false);
}

export function smsSendErrorText(error: unknown, fallback: string): string {
  return isRateLimited(error) ? t('auth.smsTooFrequent') : loginErrorText(error, fallback);
}
