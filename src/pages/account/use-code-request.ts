import { App } from 'antd';
import { useEffect, useState } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { useLatest } from '../frame/hooks/use-latest';
import { pageClock } from '../frame/time/page-clock';
import {
  giveUpCaptcha,
  sendSmsWithCaptcha,
  smsSendErrorText,
  useCaptchaPending,
} from './captcha/sms-captcha';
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

/** Has a code sent to a phone, and tells how that went. Another number ends what the last one waited for. */
export function useCodeRequest(phone: string, toasts = TOASTS): CodeRequest {
  const { message } = App.useApp();
  const isCaptchaPending = useCaptchaPending();
  const latestPhone = useLatest(phone);
  const [sendingTo, setSendingTo] = useState<string>();
  const [wait, setWait] = useState({ phone: '', secondsLeft: 0 });
  const secondsLeft = wait.phone === phone ? wait.secondsLeft : 0;

  useEffect(() => {
    if (wait.secondsLeft === 0) return;
    const next = { ...wait, secondsLeft: wait.secondsLeft - 1 };
    const timer = pageClock.setTimeout(() => setWait(next), 1000);
    return () => pageClock.clearTimeout(timer);
  }, [wait]);
  // A number that is corrected wants its own code, and no picture read for the old one.
  useEffect(() => {
    if (sendingTo !== undefined && sendingTo !== phone) giveUpCaptcha(sendingTo);
  }, [sendingTo, phone]);

  const canSend = PHONE_RE.test(phone) && secondsLeft === 0;
  return {
    secondsLeft,
    canSend,
    // While a picture is to be read, the person is at work, not the machine.
    isSending: sendingTo === phone && !isCaptchaPending,
    async send() {
      if (!canSend) return false;
      const isWanted = (): boolean => latestPhone() === phone;
      message.destroy();
      setSendingTo(phone);
      try {
        if (!(await sendSmsWithCaptcha(phone, isWanted)) || !isWanted()) return false;
      } catch (error) {
        if (isWanted()) message.error(smsSendErrorText(error, t(toasts.failed)));
        return false;
      } finally {
        setSendingTo((now) => (now === phone ? undefined : now));
      }
      message.success(t(toasts.sent));
      setWait({ phone, secondsLeft: SMS_RESEND_SECONDS });
      return true;
    },
  };
}
