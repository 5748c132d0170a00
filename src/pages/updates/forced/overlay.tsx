import { WarningFilled } from '@ant-design/icons';
import { Button } from 'antd';
import { useEffect } from 'react';
import { DOWNLOAD_PAGE_URL } from '#shared/deployment-settings';
import { t } from '#shared/text/i18n';
import { formatMegabytes } from '#shared/updates/download-texts';
import { reasonBlocks } from '#shared/updates/release-notes';
import type { ForcedUpdateInfo } from '#shared/updates/update-state';
import { manualUpdateCopy } from '#shared/updates/update-texts';
import { tryCore } from '../../frame/bridge';
import { coverForms } from '../../frame/session/kept-forms';
import { isOccupied, type UpdateStore, useUpdateStore } from '../../frame/stores/update-store';
import { Banner } from '../../frame/widgets/banner';
import { Dialog } from '../../frame/widgets/dialog';
import { ProgressBar } from '../../frame/widgets/meters';
import { Notes } from '../notes';
import { installUpdate, openDownloadPage, quitApp } from '../update-actions';
import { useBuildFact } from '../use-build-fact';
import './overlay.css';
import { useInstallCountdown } from './use-install-countdown';

const FORCED_URGENT_S = 10;

/** Over every other dialog, and over the toasts. */
const TOPMOST = 5000;

type Phase = 'manual' | 'downloading' | 'failed' | 'downloaded';

/** Covers the window of a version that may no longer be used. It waits for an interview or a practice to end. */
export function ForcedUpdateOverlay() {
  const update = useUpdateStore();
  const { stage, forced } = update;
  return stage === 'forced' && forced && !isOccupied(update) && <Overlay forced={forced} />;
}

function phaseOf(update: UpdateStore, forced: ForcedUpdateInfo): Phase {
  if (forced.manualDownloadUrl) return 'manual';
  if (update.info && update.downloadedVersion === update.info.version) return 'downloaded';
  return update.forcedDownloadFailed ? 'failed' : 'downloading';
}

function Overlay({ forced }: { forced: ForcedUpdateInfo }) {
  const update = useUpdateStore();
  const currentVersion = useBuildFact('app:version');
  const phase = phaseOf(update, forced);
  const version = update.info?.version;
  useEffect(coverForms, []);
  return (
    <Dialog
      open
      uninvited
      className="qv-forced"
      width={480}
      zIndex={TOPMOST}
      title={
        <>
          <WarningFilled className="qv-forced-sign" aria-hidden />
          {version && phase !== 'manual'
            ? t('update.force.titleVersion', { version })
            : t('update.force.title')}
        </>
      }
      subtitle={
        <>
          {version && <div>{t('update.force.released', { version })}</div>}
          {currentVersion
            ? t('update.force.unsupportedVersion', { currentVersion })
            : t('update.force.unsupported')}
        </>
      }
      footer={
        <>
          <Button type="text" onClick={quitApp}>
            {t('update.force.quit')}
          </Button>
          <WaysOn phase={phase} forced={forced} />
        </>
      }
    >
      <Notes blocks={reasonBlocks(forced.reason || t('update.force.defaultNotes'))} />
      {phase !== 'manual' && <Download done={phase === 'downloaded'} />}
      {phase === 'failed' ? <Failure /> : <Status phase={phase} forced={forced} />}
    </Dialog>
  );
}

function Download({ done }: { done: boolean }) {
  const progress = useUpdateStore((store) => store.progress);
  const percent = done ? 100 : (progress?.percent ?? 0);
  return (
    <div className="qv-forced-download">
      {!done && progress && (
        <div className="qv-update-figures">
          <span>{t('update.downloading')}</span>
          <strong>{[progress.transferred, progress.total].map(formatMegabytes).join(' / ')}</strong>
        </div>
      )}
      <ProgressBar fraction={percent / 100} height={8} label={t('update.downloading')} />
    </div>
  );
}

function Failure() {
  const address = DOWNLOAD_PAGE_URL.replace(/^https?:\/\//, '');
  return (
    <Banner tone="error" title={t('update.force.failedTitle')}>
      {t('update.force.failedDesc')}
      <div className="qv-forced-address">{t('update.force.failedSite', { address })}</div>
    </Banner>
  );
}

interface PhaseProps {
  phase: Phase;
  forced: ForcedUpdateInfo;
}

function Status({ phase, forced }: PhaseProps) {
  const countdown = useInstallCountdown(phase === 'downloaded');
  const text = (): string => {
    if (phase === 'manual') {
      return manualUpdateCopy({ installed: forced.windowsInstalled, forced: true }).notice.lead;
    }
    if (phase !== 'downloaded') return t('update.force.autoRestart');
    return countdown === undefined
      ? t('update.force.restarting')
      : t('update.force.countdown', { countdown });
  };
  return (
    <p
      className="qv-forced-status"
      data-urgent={countdown !== undefined && countdown <= FORCED_URGENT_S}
    >
      {text()}
    </p>
  );
}

function WaysOn({ phase, forced }: PhaseProps) {
  switch (phase) {
    case 'manual':
      return (
        <Button type="primary" onClick={() => openDownloadPage(forced)}>
          {t('update.goDownloadPage')}
        </Button>
      );
    case 'failed':
      return (
        <>
          <Button onClick={() => void tryCore('update:open-forced-page')}>
            {t('update.force.openSite')}
          </Button>
          <Button type="primary" onClick={() => void tryCore('update:retry-forced')}>
            {t('update.force.retry')}
          </Button>
        </>
      );
    case 'downloaded':
      return (
        <Button type="primary" onClick={installUpdate}>
          {forced.cta || t('update.force.restartNow')}
        </Button>
      );
    case 'downloading':
      return (
        <Button type="primary" disabled>
          {t('update.downloadingShort')}
        </Button>
      );
  }
}
