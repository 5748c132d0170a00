import type { MouseEvent } from 'react';
import { WEBSITE } from '#shared/deployment-settings';
import { t } from '#shared/text/i18n';
import { tryCore } from '../frame/bridge';

export const TERMS_URL = `${WEBSITE}/terms`;
export const PRIVACY_URL = `${WEBSITE}/privacy`;

interface ConsentLineProps {
  /** What the person does when they agree: "登录". */
  prefix: string;
  fontSize?: number;
}

export function ConsentLine({ prefix, fontSize = 12 }: ConsentLineProps) {
  return (
    <p style={{ margin: 0, fontSize, textAlign: 'center' }}>
      {t('auth.consent.agree', { prefix })}
      <a href={TERMS_URL} onClick={openInBrowser}>
        {t('auth.consent.terms')}
      </a>
      {t('auth.consent.and')}
      <a href={PRIVACY_URL} onClick={openInBrowser}>
        {t('auth.consent.privacy')}
      </a>
    </p>
  );
}

function openInBrowser(event: MouseEvent<HTMLAnchorElement>): void {
  event.preventDefault();
  void tryCore('app:open-link', event.currentTarget.href);
}
