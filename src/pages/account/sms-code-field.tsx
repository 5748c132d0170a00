/*
 * Shows the field for a texted code beside the button that requests one, with the place for a
 * captcha below. The caller owns the typed value and the CodeRequest, whose countdown and sending
 * state decide what the button says and whether it can be pressed.
 */
import { SafetyOutlined } from '@ant-design/icons';
import { Button, Input, type InputRef } from 'antd';
import { type RefObject, useRef } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { CaptchaSlot } from './captcha/captcha-slot';
import { codeDigits } from './login-form-model';
import './sms-code-field.css';
import type { CodeRequest } from './use-code-request';

/**
 * Keys and not finished texts; wait is given the seconds left as n.
 */
export interface CodeFieldTexts {
  readonly placeholder: TextKey;
  readonly send: TextKey;
  readonly wait: TextKey;
}

export const CODE_FIELD_TEXTS: CodeFieldTexts = {
  placeholder: 'auth.codePlaceholder',
  send: 'auth.getCode',
  wait: 'auth.resendIn',
};

interface SmsCodeFieldProps {
  id?: string;
  texts?: CodeFieldTexts;
  disabled?: boolean;
  ref?: RefObject<InputRef | null>;
  value: string;
  onChange: (typed: string) => void;
  request: CodeRequest;
}

/** Where a code is asked for and typed in. */
export function SmsCodeField(props: SmsCodeFieldProps) {
  // Stands in when the caller passes no ref, so that sendCode can still focus the input.
  const ownRef = useRef<InputRef>(null);
  const {
    id,
    texts = CODE_FIELD_TEXTS,
    disabled = false,
    ref = ownRef,
    value,
    onChange,
    request,
  } = props;
  const { secondsLeft, canSend, isSending, send } = request;
  // The focus moves only when a code is on its way; after a failure or an abandoned request it
  // stays put.
  const sendCode = async (): Promise<void> => {
    if (await send()) ref.current?.focus();
  };
  return (
    <>
      <div className="qv-sms-code">
        <Input
          ref={ref}
          id={id}
          disabled={disabled}
          name="code"
          inputMode="numeric"
          autoComplete="one-time-code"
          prefix={<SafetyOutlined aria-hidden />}
          placeholder={t(texts.placeholder)}
          aria-label={t(texts.placeholder)}
          value={value}
          onChange={({ target }) => onChange(codeDigits(target.value))}
        />
        <Button disabled={disabled || !canSend} loading={isSending} onClick={sendCode}>
          {secondsLeft > 0 ? t(texts.wait, { n: secondsLeft }) : t(texts.send)}
        </Button>
      </div>
      <CaptchaSlot />
    </>
  );
}
