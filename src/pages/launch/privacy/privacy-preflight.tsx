import { Button } from 'antd';
import { type ReactNode, useRef, useState } from 'react';
import type { PrivacyStatus } from '#shared/privacy/privacy-status';
import { preflightIssues, preflightMode } from '#shared/privacy/privacy-views';
import { t } from '#shared/text/i18n';
import { tryCore } from '../../frame/bridge';
import { useAsyncViewScope } from '../../frame/hooks/use-async-view-scope';
import { usePreferencesStore } from '../../frame/stores/preferences-store';
import { Dialog } from '../../frame/widgets/dialog';
import { PrivacyRow } from './privacy-row';
import { usePrivacyActions } from './use-privacy-actions';
import { useOnPrivacyNews } from './use-privacy-status';

const readStatus = () => tryCore('privacy:status', { checkDevice: true });

/** Goes before a spoken practice: `request` goes on at once unless the microphone needs the user. */
export function usePrivacyPreflight(): {
  request(proceed: () => void): Promise<void>;
  modal: ReactNode;
} {
  const scope = useAsyncViewScope('privacy-preflight');
  const [open, setOpen] = useState<{ status: PrivacyStatus; proceed(): void }>();

  async function request(proceed: () => void): Promise<void> {
    const isWanted = scope.begin('request');
    const status = await readStatus();
    if (!isWanted()) return;
    const preflightEnabled = usePreferencesStore.getState().interview.preflightCheck;
    if (!status || preflightMode(status, { practice: true, preflightEnabled }) === 'skip')
      proceed();
    else setOpen({ status, proceed });
  }

  const modal = open && (
    <PrivacyPreflightDialog
      firstStatus={open.status}
      onCancel={() => setOpen(undefined)}
      onStart={() => {
        setOpen(undefined);
        open.proceed();
      }}
    />
  );
  return { request, modal };
}

interface PrivacyPreflightDialogProps {
  firstStatus: PrivacyStatus;
  onStart(): void;
  onCancel(): void;
}

function PrivacyPreflightDialog({ firstStatus, onStart, onCancel }: PrivacyPreflightDialogProps) {
  const [status, setStatus] = useState(firstStatus);
  const primary = useRef<HTMLButtonElement>(null);
  async function refresh(): Promise<void> {
    const read = await readStatus();
    if (read) setStatus(read);
  }
  useOnPrivacyNews(refresh);
  const handlers = usePrivacyActions(refresh);

  const [issue] = preflightIssues(status, true);
  const start = {
    onClick: onStart,
    children: t(issue ? 'privacy.preflight.startAnyway' : 'privacy.preflight.start'),
  };
  const [other, main] = issue?.micMissing
    ? [start, { onClick: refresh, children: t('privacy.preflight.retry') }]
    : [{ onClick: onCancel, children: t('common.cancel') }, start];

  return (
    <Dialog
      open
      width={420}
      title={issue ? t('privacy.preflight.issueCount', { n: 1 }) : t('privacy.preflight.allClear')}
      subtitle={!issue?.micMissing && t('privacy.preflight.autoUpdateHint')}
      onClose={onCancel}
      afterOpenChange={() => primary.current?.focus()}
      footer={
        <>
          <Button {...other} />
          <Button ref={primary} type="primary" {...main} />
        </>
      }
    >
      {issue && (
        <PrivacyRow
          variant="check"
          item={
            issue.micMissing
              ? { ...issue, description: t('privacy.copy.microphoneMissingRetry') }
              : issue
          }
          {...handlers}
        />
      )}
    </Dialog>
  );
}
