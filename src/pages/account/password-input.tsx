/*
 * Renders a password field whose text can be shown by a button inside it. The value belongs to the
 * parent; only whether it is shown is kept here.
 */
import { EyeInvisibleOutlined, EyeOutlined, LockOutlined } from '@ant-design/icons';
import { Input, type InputRef } from 'antd';
import { type Ref, useState } from 'react';
import { t } from '#shared/text/i18n';
import './password-input.css';

interface PasswordInputProps {
  /**
   * Passed on to the input, so that the login form can put the focus into it after a refusal.
   */
  ref: Ref<InputRef>;
  value: string;
  onChange: (typed: string) => void;
}

export function PasswordInput({ ref, value, onChange }: PasswordInputProps) {
  // Starts hidden whenever the field is mounted, so a password shown before a change of tabs is
  // hidden on return.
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
          className="qv-password-eye"
          aria-label={toggleLabel}
          title={toggleLabel}
          // The focus stays where it is: in the field for the mouse, here for the keyboard.
          onMouseDown={(event) => event.preventDefault()}
          onClick={(event) => {
            // Kept from antd's wrapper around the input, which answers a click by focusing the
            // field and would take the focus from this button.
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
