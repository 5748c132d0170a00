/*
 * Lays out, inside a form, the picture that an SMS code waits for. One flow is made here and
 * handed to the image row, the input and the error line, so they all read and change the same
 * state. Cancelling closes it with false, which tells the waiting request that no code was sent.
 */
import { Button } from 'antd';
import { t } from '#shared/text/i18n';
import { CaptchaErrorLine, CaptchaImageRow, CaptchaInput } from './captcha-parts';
import { useSmsCaptchaFlow } from './use-sms-captcha-flow';

export function InlineCaptchaPanel() {
  const flow = useSmsCaptchaFlow();
  return (
    <fieldset className="qv-captcha qv-captcha-panel" aria-label={t('auth.captcha.title')}>
      <p className="qv-captcha-title">{t('auth.captcha.title')}</p>
      <p className="qv-captcha-hint">{t('auth.captcha.hint')}</p>
      <CaptchaImageRow flow={flow} />
      <CaptchaInput flow={flow} />
      <Button block disabled={!flow.canSubmit} loading={flow.submitting} onClick={flow.submit}>
        {t('auth.captcha.confirm')}
      </Button>
      <div className="qv-captcha-end">
        <CaptchaErrorLine flow={flow} />
        <button type="button" className="qv-text-button" onClick={() => flow.close(false)}>
          {t('auth.captcha.cancel')}
        </button>
      </div>
    </fieldset>
  );
}
