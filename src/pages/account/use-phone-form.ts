/*
 * Holds the phone, the code and the submitting state of a form, and hands them out as ready
 * properties for its input, code field, button and hints. What submitting does is up to the
 * caller's send.
 */
import { type ChangeEvent, useState } from 'react';
import { useCaptchaPending } from './captcha/sms-captcha';
import { PHONE_RE, phoneDigits, SMS_CODE_RE } from './login-form-model';
import { useCodeRequest } from './use-code-request';

/** A form in which somebody names a phone and proves it with a code: the properties of its parts. */
export function usePhoneForm(
  send: (phone: string, code: string) => Promise<void>,
  toasts?: Parameters<typeof useCodeRequest>[1],
) {
  const [phone, setPhone] = useState('');
  const [code, setCode] = useState('');
  const [isSubmitting, setSubmitting] = useState(false);
  const request = useCodeRequest(phone, toasts);
  // The hook stands first because && would skip it in some renders if a test before it failed.
  const canSubmit = !useCaptchaPending() && PHONE_RE.test(phone) && SMS_CODE_RE.test(code);

  async function submit(): Promise<void> {
    setSubmitting(true);
    // The form is freed after a failure too, but the rejection passes on, so send should handle
    // its own errors.
    await send(phone, code).finally(() => setSubmitting(false));
  }

  return {
    isSubmitting,
    phoneInput: {
      type: 'tel',
      autoComplete: 'tel',
      value: phone,
      disabled: isSubmitting,
      onChange: ({ target }: ChangeEvent<HTMLInputElement>) => setPhone(phoneDigits(target.value)),
    },
    codeField: { value: code, onChange: setCode, request, disabled: isSubmitting },
    submitButton: { disabled: !canSubmit, loading: isSubmitting, onClick: submit },
    hints: { phone, secret: code, kind: 'code' },
  } as const;
}
