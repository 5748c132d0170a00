/*
 * Renders the feedback area's privacy link, whose address comes from the deployment settings.
 */
import { PRIVACY_URL } from '#shared/deployment-settings';
import { t } from '#shared/text/i18n';
import { OutsideLink } from '../frame/widgets/outside-link';

export function PrivacyLink() {
  return (
    <OutsideLink href={PRIVACY_URL} className="qv-feedback-link">
      {t('feedback.consent.privacy')}
    </OutsideLink>
  );
}
