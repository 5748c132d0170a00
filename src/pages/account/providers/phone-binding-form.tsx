/*
 * Asks for a phone number and the SMS code sent to it, and hands both to the caller's `onSubmit`.
 * `usePhoneForm` supplies the props of the input, the code field, the submit button and the hints,
 * so the component keeps no state of its own. Leaving goes through `onCancel`, and what that means
 * is up to the caller.
 */
import { Button, Input } from 'antd';
import { t } from '#shared/text/i18n';
import { Note } from '../../frame/widgets/note';
import { LoginFormHints } from '../login-form-hints';
import { SmsCodeField } from '../sms-code-field';
import { usePhoneForm } from '../use-phone-form';
import '../account-form.css';

interface PhoneBindingFormProps {
  /** The provider's name. */
  label: string;
  onSubmit(phone: string, code: string): Promise<void>;
  onCancel(): void;
}

/** Every account has a phone: a provider's account that is new here names one before it gets in. */
export function PhoneBindingForm({ label, onSubmit, onCancel }: PhoneBindingFormProps) {
  // `isSubmitting` also disables the cancel link below, so nobody leaves through it while the
  // phone and the code are being submitted.
  const form = usePhoneForm(onSubmit);
  return (
    <div className="qv-account-form">
      <p>{t('auth.phoneBind.desc', { label })}</p>
      <Input
        {...form.phoneInput}
        placeholder={t('auth.phonePlaceholder')}
        aria-label={t('auth.phonePlaceholder')}
        autoFocus
      />
      <SmsCodeField {...form.codeField} />
      <Button type="primary" block {...form.submitButton}>
        {t('auth.phoneBind.submit')}
      </Button>
      <LoginFormHints {...form.hints} />
      <div className="qv-provider-leave">
        <Button type="link" size="small" disabled={form.isSubmitting} onClick={onCancel}>
          {t('auth.phoneBind.cancel')}
        </Button>
        <Note>{t('auth.phoneBind.cancelNote', { label })}</Note>
      </div>
    </div>
  );
}
