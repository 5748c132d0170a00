/*
 * Shows the login form: a choice between code and password, the phone, the field for the chosen
 * secret, the button and what still blocks it. All values live in one hook's fields, and inputs
 * report only the part that changed. Asking for an SMS code is a separate request tied to the
 * phone, and signing in goes through submit, whose result decides where the focus goes.
 */
import { MobileOutlined } from '@ant-design/icons';
import { Button, Input, type InputRef } from 'antd';
import { useId, useRef } from 'react';
import { type TextKey, t } from '#shared/text/i18n';
import { ConsentLine } from './consent-line';
import './login-form.css';
import { LoginFormHints } from './login-form-hints';
import { loginFormHints, phoneDigits, type SecretKind } from './login-form-model';
import { PasswordInput } from './password-input';
import { ProviderLogins } from './providers/provider-logins';
import { type CodeFieldTexts, SmsCodeField } from './sms-code-field';
import { useCodeRequest } from './use-code-request';
import { useLoginForm } from './use-login-form';

/**
 * The first of each pair is also the name of the field that holds the secret, which is why
 * fields[tab] works below.
 */
const TABS: readonly [tab: SecretKind, label: TextKey][] = [
  ['code', 'auth.login.tabCode'],
  ['password', 'auth.login.tabPassword'],
];

const CODE_TEXTS: CodeFieldTexts = {
  placeholder: 'auth.login.codePlaceholder',
  send: 'auth.getCode',
  wait: 'auth.login.resendIn',
};

export function LoginForm() {
  const { fields, change, canSubmit, isSubmitting, submit } = useLoginForm();
  const { tab, phone, code, password } = fields;
  // Held here and not in the code field, which goes away with the password tab: a request that
  // waits for a picture can then still finish and be reported.
  const codeRequest = useCodeRequest(phone);
  // Shared by both secret fields. Only one of them is rendered at a time, so it points to the one
  // that the person sees.
  const secretInput = useRef<InputRef>(null);
  // Ties the hints below the button to the button, and to the phone field while the number is
  // wrong.
  const hintsId = useId();
  // Only the phone's own hint counts here: a code of five digits gives a hint too, but must not
  // mark the phone as invalid.
  const isPhoneWrong = loginFormHints(phone, fields[tab], tab).includes('phoneFormat');

  // Only a refusal moves the focus, with the whole secret selected, so that the next key replaces
  // it. After any other result the focus is left alone.
  const signIn = async (): Promise<void> => {
    // What is most likely wrong stands ready to be typed anew.
    if ((await submit()) === 'refused') secretInput.current?.focus({ cursor: 'all' });
  };

  // While a login is under way the button isn't disabled but loading, in which state antd ignores
  // clicks, and the hints are hidden.
  return (
    <div className="qv-login-form">
      <div className="qv-login-tabs">
        {TABS.map(([key, label]) => (
          <LoginTab
            key={key}
            label={t(label)}
            active={key === tab}
            onClick={() => change({ tab: key })}
          />
        ))}
      </div>
      <Input
        type="tel"
        name="phone"
        // A keyring keeps the phone as the name that belongs to the password.
        autoComplete={tab === 'code' ? 'tel' : 'username'}
        prefix={<MobileOutlined aria-hidden />}
        placeholder={t('auth.phonePlaceholder')}
        aria-label={t('auth.phonePlaceholder')}
        aria-invalid={isPhoneWrong}
        aria-describedby={isPhoneWrong ? hintsId : undefined}
        value={phone}
        onChange={({ target }) => change({ phone: phoneDigits(target.value) })}
        autoFocus
      />
      {tab === 'code' ? (
        <SmsCodeField
          ref={secretInput}
          value={code}
          onChange={(typed) => change({ code: typed })}
          request={codeRequest}
          texts={CODE_TEXTS}
        />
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
        <p>{t(tab === 'code' ? 'auth.login.noSignup' : 'auth.login.noPasswordYet')}</p>
        {tab === 'code' && <p>{t('auth.login.autoCreate')}</p>}
        <ConsentLine prefix={t('auth.consent.prefixLogin')} />
      </div>
      <ProviderLogins />
    </div>
  );
}

interface LoginTabProps {
  label: string;
  active: boolean;
  onClick: () => void;
}

/**
 * The pressed state tells screen readers which way of signing in is chosen, which the style alone
 * would not.
 */
function LoginTab({ label, active, onClick }: LoginTabProps) {
  return (
    <button type="button" aria-pressed={active} onClick={onClick}>
      {label}
    </button>
  );
}
