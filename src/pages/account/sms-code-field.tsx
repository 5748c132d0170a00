import { SafetyOutlined } from '@ant-design/icons';
import { Button, Input, type InputRef } from 'antd';
import type { RefObject } from 'react';
import { t } from '#shared/text/i18n';
import { CaptchaSlot } from './captcha/captcha-slot';
import { codeDigits } from './login-form-model';
import './sms-code-field.css';
import type { CodeRequest } from './use-code-request';

interface SmsCodeFieldProps {
  ref: RefObject<InputRef | null>;
  value: string;
  onChange: (typed: string) => void;
  request: CodeRequest;
}

/** Where a code is asked for and typed in. */
export function SmsCodeField({ ref, value, onChange, request }: SmsCodeFieldProps) {
  const { secondsLeft, canSend, isSending, send } = request;
  const sendCode = async (): Promise<void> => {
    if (await send()) ref.current?.focus();
  };
  return (
    <>
      <div className="qv-sms-code">
        <Input
          ref={ref}
          name="code"
          inputMode="numeric"
          autoComplete="one-time-code"
          prefix={<SafetyOutlined aria-hidden />}
          placeholder={t('auth.login.codePlaceholder')}
          aria-label={t('auth.login.codePlaceholder')}
          value={value}
          onChange={({ target }) => onChange(codeDigits(target.value))}
        />
        <Button disabled={!canSend} loading={isSending} onClick={sendCode}>
          {secondsLeft > 0 ? t('auth.login.resendIn', { n: secondsLeft }) : t('auth.getCode')}
        </Button>
      </div>
      <CaptchaSlot />
    </>
  );
}
