/*
 * Turns the form model's hints into translated items for a list of blockers. A hint's name is both
 * the React key and the end of its text key, so a new hint needs a text under auth.formHints.
 */
import { t } from '#shared/text/i18n';
import { ActionBlockers } from '../frame/widgets/action-blockers';
import { loginFormHints, type SecretKind } from './login-form-model';

interface LoginFormHintsProps {
  id?: string;
  phone: string;
  secret: string;
  kind: SecretKind;
}

/** Says what keeps a login from being sent, below its button. */
export function LoginFormHints({ id, phone, secret, kind }: LoginFormHintsProps) {
  const items = loginFormHints(phone, secret, kind).map((hint) => ({
    key: hint,
    text: t(`auth.formHints.${hint}`),
  }));
  return <ActionBlockers {...(id && { id })} items={items} />;
}
