import { Button } from 'antd';
import { type ReactNode, useState } from 'react';
import { t } from '#shared/text/i18n';
import { useCaptchaPending } from '../captcha/sms-captcha';
import { SMS_CODE_RE } from '../login-form-model';
import { SmsCodeField } from '../sms-code-field';
import type { CodeRequest } from '../use-code-request';
import '../account-form.css';

interface OwnPhoneCheckProps {
  request: CodeRequest;
  onNext(code: string): void;
  /** Why the code is asked for. */
  children: ReactNode;
}

/** A binding is another way into the account: whoever only sits at the computer mustn't add one. */
export function OwnPhoneCheck({ request, onNext, children }: OwnPhoneCheckProps) {
  const [code, setCode] = useState('');
  const canGoOn = !useCaptchaPending() && SMS_CODE_RE.test(code);
  return (
    <div className="qv-account-form">
      <p>{children}</p>
      <SmsCodeField value={code} onChange={setCode} request={request} />
      <Button type="primary" block disabled={!canGoOn} onClick={() => onNext(code)}>
        {t('auth.next')}
      </Button>
    </div>
  );
}
