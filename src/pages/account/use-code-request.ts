import { App } from 'antd';
import { useEffect, useState } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { pageClock } from '../frame/time/page-clock';
import { sendSmsWithCaptcha, smsSendErrorText, useCaptchaPending } from './captcha/sms-captcha';
import { PHONE_RE, SMS_RESEND_SECONDS } from './login-form-model';

export interface CodeRequest {
  /** Until another code can be asked for. */
  readonly secondsLeft: number;
  readonly canSend: boolean;
  readonly isSending: boolean;
  /** Gives whether a code is on its way to the phone. */
  readonly send: () => Promise<boolean>;
}

interface CodeToasts {
  readonly sent: TextKey;
  readonly failed: TextKey;
}

const TOASTS: CodeToasts = { sent: 'auth.codeSent', failed: 'auth.codeSendFailed' };

/** Has a code sent to a phone, and tells how that went. */
export function useCodeRequest(phone: string, toasts = TOASTS): CodeRequest {
  const { message } = App.useApp();
  const isCaptchaPending = useCaptchaPending();
  const [isSending, setSending] = useState(false);
  const [secondsLeft, setSecondsLeft] = useState(0);

  useEffect(() => {
    if (secondsLeft === 0) return;
    const timer = pageClock.setTimeout(() => setSecondsLeft(secondsLeft - 1), 1000);
    return () => pageClock.clearTimeout(timer);
  }, [secondsLeft]);

  const canSend = PHONE_RE.test(phone) && secondsLeft === 0;
  return {
    secondsLeft,
    canSend,
    // While a picture is to be read, the person is at work, not the machine.
    isSending: isSending && !isCaptchaPending,
    async send() {
      if (!canSend) return false;
      message.destroy();
      setSending(true);
      try {
        if (!(await sendSmsWithCaptcha(phone))) return false;
      } catch (error) {
        message.error(smsSendErrorText(error, t(toasts.failed)));
        return false;
      } finally {
        setSending(false);
      }
      message.success(t(toasts.sent));
      setSecondsLeft(SMS_RESEND_SECONDS);
      return true;
    },
  };
}
