import { ArrowUpOutlined, ShrinkOutlined, WarningFilled } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect, useState } from 'react';
import { t } from '#shared/text/i18n';
import { notesBlocks } from '#shared/updates/release-notes';
import type { UpdateInfo } from '#shared/updates/update-state';
import {
  manualUpdateCopy,
  retriesByDownload,
  updateFailureCopy,
} from '#shared/updates/update-texts';
import { tryCore } from '../../frame/bridge';
import { isOccupied, type UpdateStore, useUpdateStore } from '../../frame/stores/update-store';
import { pageClock } from '../../frame/time/page-clock';
import { Banner } from '../../frame/widgets/banner';
import { ConfirmDialog, Dialog } from '../../frame/widgets/dialog';
import { Notes } from '../notes';
import { checkForUpdate, downloadUpdate, openDownloadPage, quitApp } from '../update-actions';
import { DownloadProgress } from './download-progress';

/** By then the application has gone, unless the install failed. */
const INSTALL_BUSY_MS = 5000;

export function UpdateDialog() {
  const update = useUpdateStore();
  const [asksToSkip, setAsksToSkip] = useState(false);
  const { installing, install } = useInstall();
  const { stage, info, errorStage } = update;
  // Who is occupied must not even see it fade, and a forced update has its overlay.
  if (!info || isOccupied(update) || stage === 'forced') return null;

  const { version } = info;
  const manual = manualCopyOf(info);
  return (
    <Dialog
      className="qv-update-dialog"
      open={update.modalVisible}
      uninvited
      onClose={update.hideModal}
      closeButton={{ icon: <ShrinkOutlined aria-hidden />, label: t('update.modal.collapse') }}
      title={
        <>
          <span className="qv-update-mark" data-tone="info">
            <ArrowUpOutlined aria-hidden />
          </span>
          {titleOf(update, info)}
        </>
      }
      footNote={
        <Button type="text" disabled={installing} onClick={() => setAsksToSkip(true)}>
          {t('update.modal.skipVersion')}
        </Button>
      }
      footer={
        <>
          {stage !== 'downloading' && (
            <Button
              disabled={installing}
              onClick={stage === 'failed' ? update.hideModal : update.defer}
            >
              {t('update.later')}
            </Button>
          )}
          {installing ? (
            <Button type="primary" loading disabled>
              {t('update.modal.preparingInstall')}
            </Button>
          ) : (
            stageActions(update, info, install).map(([label, act], at, all) => (
              <Button
                key={label}
                type={at === all.length - 1 ? 'primary' : 'default'}
                onClick={act}
              >
                {label}
              </Button>
            ))
          )}
        </>
      }
    >
      {stage === 'failed' && (
        <Banner tone="error" icon={<WarningFilled />}>
          {updateFailureCopy(errorStage, version).detail}
        </Banner>
      )}
      {manual && (
        <Banner>
          {manual.notice.lead}
          {manual.notice.bold && <strong>{manual.notice.bold}</strong>}
          {manual.notice.tail && ` ${manual.notice.tail}`}
        </Banner>
      )}
      <Notes blocks={notesBlocks(info.releaseNotes || t('update.modal.defaultNotes'))} />
      {stage === 'downloading' && <DownloadProgress />}
      <ConfirmDialog
        open={asksToSkip}
        title={t('update.skip.title', { version })}
        confirmLabel={t('update.skip.confirm')}
        onCancel={() => setAsksToSkip(false)}
        onConfirm={() => {
          update.skip();
          setAsksToSkip(false);
        }}
      >
        {t('update.skip.desc')}
      </ConfirmDialog>
    </Dialog>
  );
}

function useInstall() {
  const [installing, setInstalling] = useState(false);
  useEffect(() => {
    if (!installing) return;
    const timer = pageClock.setTimeout(() => setInstalling(false), INSTALL_BUSY_MS);
    return () => pageClock.clearTimeout(timer);
  }, [installing]);
  const install = async (): Promise<void> => {
    setInstalling(true);
    if (!(await tryCore('update:install'))?.ok) setInstalling(false);
  };
  return { installing, install };
}

function manualCopyOf({ manualDownloadUrl, windowsInstalled, version }: UpdateInfo) {
  if (!manualDownloadUrl) return undefined;
  return manualUpdateCopy({ installed: windowsInstalled, forced: false, version });
}

function titleOf({ stage, errorStage }: UpdateStore, info: UpdateInfo): string {
  const { version } = info;
  if (stage === 'failed') return updateFailureCopy(errorStage, version).title;
  if (stage === 'downloaded') return t('update.readyTitle', { version });
  if (stage === 'downloading') return t('update.modal.downloadingTitle', { version });
  return manualCopyOf(info)?.title ?? t('update.availableTitle', { version });
}

/** The main one last. */
function stageActions(
  { stage, errorStage, hideModal }: UpdateStore,
  info: UpdateInfo,
  install: () => void,
): [label: string, act: () => void][] {
  switch (stage) {
    case 'available':
      if (!info.manualDownloadUrl) return [[t('update.downloadNow'), downloadUpdate]];
      return [
        [t('update.quitApp'), quitApp],
        [t('update.goDownloadPage'), () => openDownloadPage(info)],
      ];
    case 'downloading':
      return [[t('update.modal.background'), hideModal]];
    case 'downloaded':
      return [[t('update.restartInstall'), install]];
    case 'failed':
      return [
        [t('update.goSiteDownload'), () => openDownloadPage(info)],
        [
          updateFailureCopy(errorStage).retryLabel,
          retriesByDownload(errorStage) ? downloadUpdate : checkForUpdate,
        ],
      ];
    default:
      return [];
  }
}
