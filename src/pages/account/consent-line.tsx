/*
 * Renders a small centred line that says what a person agrees to by an action, with links to the
 * terms and the privacy policy. The prefix goes into the translated sentence as it is, so callers
 * pass finished text, not a text key.
 */
import { PRIVACY_URL, TERMS_URL } from '#shared/deployment-settings';
import { t } from '#shared/text/i18n';
import { OutsideLink } from '../frame/widgets/outside-link';

interface ConsentLineProps {
  /** What the person does when they agree: "登录". */
  prefix: string;
  fontSize?: number;
}

export function ConsentLine({ prefix, fontSize = 12 }: ConsentLineProps) {
  return (
    <p style={{ margin: 0, fontSize, textAlign: 'center' }}>
      {t('auth.consent.agree', { prefix })}
      <OutsideLink href={TERMS_URL}>{t('auth.consent.terms')}</OutsideLink>
      {t('auth.consent.and')}
      <OutsideLink href={PRIVACY_URL}>{t('auth.consent.privacy')}</OutsideLink>
    </p>
  );
}
