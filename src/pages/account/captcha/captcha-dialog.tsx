/*
 * Shows the captcha in a modal of its own, with one flow shared by the picture, the input, the
 * error line and the modal's buttons.
 */
import { Modal } from 'antd';
import { t } from '#shared/text/i18n';
import { useIsWakingPress } from '../../frame/hooks/use-is-waking-press';
import { CaptchaErrorLine, CaptchaImageRow, CaptchaInput } from './captcha-parts';
import { useSmsCaptchaFlow } from './use-sms-captcha-flow';

export function CaptchaDialog() {
  const flow = useSmsCaptchaFlow();
  // While this is true, a press on the mask does not close the dialog.
  const isWakingPress = useIsWakingPress();
  // `open` is constant: the dialog shows for as long as it is mounted, so whoever renders it must
  // remove it. Cancelling just reports `false` to the flow.
  return (
    <Modal
      open
      mask={{ closable: !isWakingPress }}
      width={360}
      title={t('auth.captcha.title')}
      okText={t('auth.captcha.confirm')}
      okButtonProps={{ disabled: !flow.canSubmit, loading: flow.submitting }}
      onOk={flow.submit}
      cancelText={t('auth.captcha.cancel')}
      onCancel={() => flow.close(false)}
    >
      <div className="qv-captcha">
        <p className="qv-captcha-hint">{t('auth.captcha.hint')}</p>
        <CaptchaImageRow flow={flow} />
        <CaptchaInput flow={flow} />
        <CaptchaErrorLine flow={flow} />
      </div>
    </Modal>
  );
}
