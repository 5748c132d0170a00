import {
  ArrowUpOutlined,
  CheckOutlined,
  LoadingOutlined,
  WarningOutlined,
} from '@ant-design/icons';
import { Button } from 'antd';
import { UPDATE_DOWNLOAD_PAGE_FALLBACK } from '#shared/deployment-settings';
import { t } from '#shared/text/i18n';
import { isOccupied, useUpdateStore } from '../../frame/stores/update-store';
import { OutsideLink } from '../../frame/widgets/outside-link';
import { downloadUpdate, installUpdate, openDownloadPage } from '../update-actions';
import { type RowAction, updateRow } from './about-model';
import { useOwnCheck } from './use-own-check';

const SIGNS = {
  busy: { tone: 'info', Icon: LoadingOutlined },
  failed: { tone: 'error', Icon: WarningOutlined },
  newer: { tone: 'info', Icon: ArrowUpOutlined },
  latest: { tone: 'success', Icon: CheckOutlined },
};

const NEXT_STEPS: readonly (RowAction | undefined)[] = [
  'download',
  'install',
  'open download page',
];

/** Where the update stands, and the one thing to do about it. */
export function AboutUpdatePanel({ runningVersion }: { runningVersion: string | undefined }) {
  const update = useUpdateStore();
  const { checking, check } = useOwnCheck(runningVersion);
  const row = updateRow(checking ? { ...update, stage: 'checking' } : update, runningVersion);
  const { tone, Icon } = SIGNS[row.sign];
  const actions: Record<RowAction, () => void> = {
    check,
    download: downloadUpdate,
    install: installUpdate,
    'open download page': () => openDownloadPage(update.info),
    'show progress': update.openModal,
  };
  // The core would refuse the restart.
  const waits = !row.action || (row.action === 'install' && isOccupied(update));
  return (
    <div className="qv-about-update">
      <span className="qv-update-mark" data-tone={tone}>
        <Icon aria-hidden />
      </span>
      <div className="qv-about-status">
        <strong>{row.status}</strong>
        {row.detail && (
          <div>
            {`${row.detail} `}
            <OutsideLink href={update.info?.manualDownloadUrl ?? UPDATE_DOWNLOAD_PAGE_FALLBACK}>
              {t('update.goSiteDownload')}
            </OutsideLink>
          </div>
        )}
      </div>
      <Button
        type={NEXT_STEPS.includes(row.action) ? 'primary' : 'default'}
        disabled={waits}
        onClick={() => row.action && actions[row.action]()}
      >
        {row.button}
      </Button>
    </div>
  );
}
