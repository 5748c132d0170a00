import { App } from 'antd';
import { useState } from 'react';
import { useNavigate } from 'react-router-dom';
import { isRefusal } from '#shared/api/failure';
import { t } from '#shared/text/i18n';
import { useAuthStore } from '../frame/session/auth-store';
import { useCaptchaPending } from './captcha/sms-captcha';
import { EMPTY_LOGIN, isComplete, type LoginFields, loginFailureText } from './login-form-model';
import { pendingBinding } from './providers/provider-flow';

/** Whether the server has found something wrong, or the login didn't come to that. */
type LoginOutcome = 'signed in' | 'refused' | 'failed';

interface LoginForm {
  readonly fields: LoginFields;
  readonly change: (changed: Partial<LoginFields>) => void;
  readonly canSubmit: boolean;
  readonly isSubmitting: boolean;
  /** Takes people home once they are signed in, and tells them when that fails. */
  readonly submit: () => Promise<LoginOutcome>;
}

export function useLoginForm(): LoginForm {
  const { message } = App.useApp();
  const navigate = useNavigate();
  const isCaptchaPending = useCaptchaPending();
  const [fields, setFields] = useState(EMPTY_LOGIN);
  const [isSubmitting, setSubmitting] = useState(false);
  const canSubmit = isComplete(fields) && !isCaptchaPending && !isSubmitting;

  return {
    fields,
    change: (changed) => setFields((before) => ({ ...before, ...changed })),
    canSubmit,
    isSubmitting,
    async submit() {
      if (!canSubmit) return 'failed';
      const { tab, phone, code, password } = fields;
      const session = useAuthStore.getState();
      // What an earlier try has come to would stand beside what this one does.
      message.destroy();
      setSubmitting(true);
      try {
        if (tab === 'code') await session.smsLogin(phone, code);
        else await session.passwordLogin(phone, password);
      } catch (error) {
        message.error(loginFailureText(error, tab));
        return isRefusal(error) ? 'refused' : 'failed';
      } finally {
        setSubmitting(false);
      }
      // Whoever signs in next mustn't be offered this person's account at a provider.
      pendingBinding.clear();
      message.success(t('auth.login.welcome'));
      navigate('/', { replace: true });
      return 'signed in';
    },
  };
}
