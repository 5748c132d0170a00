import { ReloadOutlined } from '@ant-design/icons';
import { Button, Input, type InputRef } from 'antd';
import { useLayoutEffect, useRef } from 'react';
import { t } from '#shared/text/i18n';
import './captcha.css';
import type { SmsCaptchaFlow } from './use-sms-captcha-flow';

/** Longer than any of the server's pictures. */
const MAX_LENGTH = 8;

interface PartProps {
  flow: SmsCaptchaFlow;
}

export function CaptchaImageRow({ flow: { captcha, load } }: PartProps) {
  return (
    <div className="qv-captcha-row">
      {captcha ? (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the button beside it does the same.
        <img
          className="qv-captcha-image"
          src={captcha.image}
          alt={t('auth.captcha.imageAlt')}
          onClick={load}
        />
      ) : (
        <span className="qv-captcha-image" />
      )}
      <Button type="link" size="small" icon={<ReloadOutlined aria-hidden />} onClick={load}>
        {t('auth.captcha.refresh')}
      </Button>
    </div>
  );
}

export function CaptchaInput({ flow: { captcha, text, onText, error, submit } }: PartProps) {
  const input = useRef<InputRef>(null);
  // When a picture is asked for, not when it comes: by then somebody may be typing elsewhere.
  // Before the page is drawn, so that the focus never moves under the hands of who has seen it.
  useLayoutEffect(() => {
    if (!captcha) input.current?.focus();
  }, [captcha]);
  return (
    <Input
      ref={input}
      value={text}
      onChange={({ target }) => onText(target.value)}
      onPressEnter={submit}
      maxLength={MAX_LENGTH}
      status={error && 'error'}
      aria-invalid={!!error}
      placeholder={t('auth.captcha.placeholder')}
      aria-label={t('auth.captcha.placeholder')}
      autoComplete="off"
      spellCheck={false}
    />
  );
}

export function CaptchaErrorLine({ flow: { error } }: PartProps) {
  return (
    error && (
      <p className="qv-captcha-error" role="alert">
        {error}
      </p>
    )
  );
}
