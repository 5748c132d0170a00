/*
 * Asks for a new phone number and the code sent to it, and hands both to `onRebind`.
 * `usePhoneForm` drives the input, the code field, the button and the hints, here with toast texts
 * of its own. Closing is left to the parent, which holds `open`.
 */
import { Button, Input } from 'antd';
import { t } from '#shared/text/i18n';
import { Banner } from '../frame/widgets/banner';
import { Dialog } from '../frame/widgets/dialog';
import { Field } from '../frame/widgets/field';
import { LoginFormHints } from './login-form-hints';
import { CODE_FIELD_TEXTS, SmsCodeField } from './sms-code-field';
import { usePhoneForm } from './use-phone-form';
import './account-form.css';

const TOASTS = { sent: 'auth.rebind.codeSent', failed: 'auth.rebind.sendFailed' } as const;
/**
 * The usual texts are spread first, so that `send` replaces the one from there and the others
 * stay.
 */
const CODE_TEXTS = { ...CODE_FIELD_TEXTS, send: 'auth.rebind.sendCode' } as const;

interface RebindPhoneDialogProps {
  open: boolean;
  /** As it is shown. */
  currentPhone: string;
  onRebind(phone: string, code: string): Promise<void>;
  onClose(): void;
}

/** It keeps what was typed: give each opening a `key` of its own. */
export function RebindPhoneDialog(props: RebindPhoneDialogProps) {
  const { open, currentPhone, onRebind, onClose } = props;
  // While `isSubmitting` holds, the dialog gets no `onClose`, so the parent isn't asked to close
  // it before `onRebind` has settled.
  const form = usePhoneForm(onRebind, TOASTS);
  return (
    <Dialog
      open={open}
      width={400}
      closeOnVeil
      title={t('auth.rebind.title')}
      onClose={form.isSubmitting ? undefined : onClose}
    >
      <div className="qv-account-form">
        <p>
          {t('auth.rebind.currentPhone')}
          <strong>{currentPhone}</strong>
        </p>
        <Field label={t('auth.rebind.newPhone')}>
          <Input {...form.phoneInput} placeholder={t('auth.rebind.newPhonePlaceholder')} />
        </Field>
        <Field label={t('auth.rebind.code')}>
          {({ id = '' }) => <SmsCodeField id={id} texts={CODE_TEXTS} {...form.codeField} />}
        </Field>
        <Banner tone="warning">{t('auth.rebind.warning')}</Banner>
        <Button type="primary" block {...form.submitButton}>
          {t('auth.rebind.confirm')}
        </Button>
        <LoginFormHints {...form.hints} />
      </div>
    </Dialog>
  );
}
