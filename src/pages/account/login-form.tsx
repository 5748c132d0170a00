import {
  EyeInvisibleOutlined,
  EyeOutlined,
  LockOutlined,
  MobileOutlined,
  SafetyOutlined,
} from '@ant-design/icons';
import { Button, Input, type InputRef } from 'antd';
import { type Ref, useId, useRef, useState } from 'react';
import { type TextKey, t } from '#shared/i18n';
import { CaptchaSlot } from './captcha/captcha-slot';
import { ConsentLine } from './consent-line';
import './login-form.css';
import { LoginFormHints } from './login-form-hints';
import { codeDigits, phoneDigits, type SecretKind } from './login-form-model';
import { useCodeRequest } from './use-code-request';
import { useLoginForm } from './use-login-form';

const TABS: readonly [tab: SecretKind, label: TextKey][] = [
  ['code', 'auth.login.tabCode'],
  ['password', 'auth.login.tabPassword'],
];

export function LoginForm() {
  const { fields, change, canSubmit, isSubmitting, submit } = useLoginForm();
  const { tab, phone, code, password } = fields;
  const codeRequest = useCodeRequest(phone);
  const secretInput = useRef<InputRef>(null);
  const hintsId = useId();

  const sendCode = async (): Promise<void> => {
    if (await codeRequest.send()) secretInput.current?.focus();
  };
  const signIn = async (): Promise<void> => {
    // What is most likely wrong stands ready to be typed anew.
    if (!(await submit())) secretInput.current?.focus({ cursor: 'all' });
  };

  return (
    <div className="qv-login-form">
      <div className="qv-login-tabs">
        {TABS.map(([key, label]) => (
          <button
            key={key}
            type="button"
            aria-pressed={key === tab}
            onClick={() => change({ tab: key })}
          >
            {t(label)}
          </button>
        ))}
      </div>
      <Input
        type="tel"
        name="phone"
        autoComplete={tab === 'code' ? 'tel' : 'username'}
        prefix={<MobileOutlined aria-hidden />}
        placeholder={t('auth.phonePlaceholder')}
        aria-label={t('auth.phonePlaceholder')}
        value={phone}
        onChange={({ target }) => change({ phone: phoneDigits(target.value) })}
        autoFocus
      />
      {tab === 'code' ? (
        <>
          <div className="qv-login-code">
            <Input
              ref={secretInput}
              name="code"
              inputMode="numeric"
              autoComplete="one-time-code"
              prefix={<SafetyOutlined aria-hidden />}
              placeholder={t('auth.login.codePlaceholder')}
              aria-label={t('auth.login.codePlaceholder')}
              value={code}
              onChange={({ target }) => change({ code: codeDigits(target.value) })}
            />
            <Button
              disabled={!codeRequest.canSend}
              loading={codeRequest.isSending}
              onClick={sendCode}
            >
              {codeRequest.secondsLeft > 0
                ? t('auth.login.resendIn', { n: codeRequest.secondsLeft })
                : t('auth.getCode')}
            </Button>
          </div>
          <CaptchaSlot />
        </>
      ) : (
        <PasswordInput
          ref={secretInput}
          value={password}
          onChange={(typed) => change({ password: typed })}
        />
      )}
      <Button
        type="primary"
        block
        disabled={!canSubmit && !isSubmitting}
        loading={isSubmitting}
        onClick={signIn}
        aria-describedby={hintsId}
      >
        {t(isSubmitting ? 'auth.login.submitting' : 'auth.login.submit')}
      </Button>
      {!isSubmitting && (
        <LoginFormHints id={hintsId} phone={phone} secret={fields[tab]} kind={tab} />
      )}
      <div className="qv-login-notes">
        <p>{t('auth.login.noSignup')}</p>
        {tab === 'code' && <p>{t('auth.login.autoCreate')}</p>}
        <ConsentLine prefix={t('auth.consent.prefixLogin')} />
      </div>
    </div>
  );
}

interface PasswordInputProps {
  ref: Ref<InputRef>;
  value: string;
  onChange: (typed: string) => void;
}

function PasswordInput({ ref, value, onChange }: PasswordInputProps) {
  const [isShown, setShown] = useState(false);
  const toggleLabel = t(isShown ? 'auth.login.hidePassword' : 'auth.login.showPassword');
  return (
    <Input
      ref={ref}
      type={isShown ? 'text' : 'password'}
      name="password"
      autoComplete="current-password"
      prefix={<LockOutlined aria-hidden />}
      suffix={
        <button
          type="button"
          className="qv-login-eye"
          aria-label={toggleLabel}
          title={toggleLabel}
          // The focus stays where it is: in the field for the mouse, here for the keyboard.
          onMouseDown={(event) => event.preventDefault()}
          onClick={(event) => {
            event.stopPropagation();
            setShown(!isShown);
          }}
        >
          {isShown ? <EyeOutlined aria-hidden /> : <EyeInvisibleOutlined aria-hidden />}
        </button>
      }
      placeholder={t('auth.login.passwordPlaceholder')}
      aria-label={t('auth.login.passwordPlaceholder')}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
}
