import { Button } from 'antd';
import { permissionCheck } from '#shared/permissions/permission-check';
import type { PrivacyItem } from '#shared/privacy/privacy-status';
import { defaultPrivacyAction, type PrivacyAction } from '#shared/privacy/privacy-views';
import { t } from '#shared/text/i18n';
import { Banner } from '../../frame/widgets/banner';
import { Dialog } from '../../frame/widgets/dialog';
import { Note } from '../../frame/widgets/note';
import { PrivacyRow } from './privacy-row';
import { usePrivacyActions } from './use-privacy-actions';
import { usePrivacyStatus } from './use-privacy-status';

const TONES = { missing: 'warning', uncertain: 'neutral', clear: 'success' } as const;

const onlyAuthorize = (item: PrivacyItem): PrivacyAction =>
  item.level === 'attention' ? defaultPrivacyAction(item) : { kind: 'none' };

/** The two permissions that an interview needs. It is drawn only while it is open. */
export function PermissionCheckDialog({ onClose }: { onClose(): void }) {
  const { status, refresh } = usePrivacyStatus();
  const handlers = usePrivacyActions(refresh);
  const check = status && permissionCheck(status);
  return (
    <Dialog
      open
      closeOnVeil
      width={480}
      title={t('privacy.check.title')}
      onClose={onClose}
      footer={
        <Button type={check?.missing === 0 ? 'primary' : 'default'} onClick={onClose}>
          {t('privacy.check.ok')}
        </Button>
      }
    >
      {check ? (
        <>
          <Banner tone={TONES[check.summaryKind]} title={check.summary} />
          {check.rows.map((row) => (
            <PrivacyRow
              key={row.key}
              item={row}
              variant="check"
              actionFor={onlyAuthorize}
              {...handlers}
            />
          ))}
          <Note>{t('privacy.check.foot')}</Note>
        </>
      ) : (
        <p role="status">{t('privacy.settings.checking')}</p>
      )}
    </Dialog>
  );
}
