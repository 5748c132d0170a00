import { Button } from 'antd';
import { type HelpTarget, helpUrl } from '#shared/permissions/guide-cards';
import { t } from '#shared/text/i18n';
import { tryCore } from '../bridge';
import './permission-help-link.css';

/** Opens a tutorial in the system's browser; without a target, the general one. */
export function PermissionHelpLink({ target, muted }: { target?: HelpTarget; muted?: boolean }) {
  const url = helpUrl(target);
  return (
    <Button
      type="link"
      size="small"
      className="qv-help-link"
      data-muted={muted}
      data-url={url}
      onClick={() => tryCore('app:open-link', url)}
    >
      {t('privacy.permGuide.help')}
    </Button>
  );
}
