import { t } from '#shared/text/i18n';
import { formatEta, wholePercent } from '#shared/updates/download-texts';
import { retriesByDownload, updateFailureCopy } from '#shared/updates/update-texts';
import type { UpdateStore } from '../../frame/stores/update-store';

type UpdateFacts = Pick<UpdateStore, 'stage' | 'info' | 'errorStage' | 'progress' | 'estimate'>;

export type RowAction = 'check' | 'download' | 'install' | 'open download page' | 'show progress';

interface UpdateRow {
  sign: 'busy' | 'failed' | 'newer' | 'latest';
  status: string;
  /** What a failure means for the user. */
  detail?: string;
  button: string;
  /** Without one the button waits. */
  action?: RowAction;
}

export interface Toast {
  type: 'success' | 'info' | 'error';
  content: string;
}

export function platformLabel({ platform, arch }: { platform: string; arch: string }): string {
  if (platform === 'darwin') return arch === 'arm64' ? 'macOS Apple Silicon' : 'macOS Intel';
  if (platform === 'win32') return `Windows ${arch}`;
  return platform === 'linux' ? `Linux ${arch}` : platform;
}

export function updateRow(facts: UpdateFacts, runningVersion: string | undefined): UpdateRow {
  const { stage, info } = facts;
  const check = t('update.about.check');
  const version = info?.version ?? '';
  const newer = t('update.availableTitle', { version });
  if (stage === 'checking') {
    return { sign: 'busy', status: t('update.about.checking'), button: check };
  }
  if (stage === 'failed') {
    const errorStage = info ? facts.errorStage : 'check';
    const { title, detail, retryLabel } = updateFailureCopy(errorStage, version);
    const action = retriesByDownload(errorStage) ? 'download' : 'check';
    return { sign: 'failed', status: title, detail, button: retryLabel, action };
  }
  if (stage === 'forced') {
    // Seen only during an interview, and the update follows it: there is nothing to check.
    return { sign: 'newer', status: info ? newer : t('update.force.unsupported'), button: check };
  }
  if (!info || stage === 'idle') {
    return { sign: 'latest', status: latestText(runningVersion), button: check, action: 'check' };
  }
  if (stage === 'downloaded') {
    const status = t('update.readyTitle', { version });
    return { sign: 'newer', status, button: t('update.restartInstall'), action: 'install' };
  }
  if (stage === 'downloading') {
    const status = downloadingText(facts, version);
    return {
      sign: 'busy',
      status,
      button: t('update.about.viewProgress'),
      action: 'show progress',
    };
  }
  return info.manualDownloadUrl
    ? {
        sign: 'newer',
        status: newer,
        button: t('update.goDownloadPage'),
        action: 'open download page',
      }
    : { sign: 'newer', status: newer, button: t('update.downloadNow'), action: 'download' };
}

/** The answer to somebody who asked for a check. */
export function checkResult(
  { stage, info }: UpdateFacts,
  runningVersion: string | undefined,
): Toast | undefined {
  if (stage === 'idle') return { type: 'success', content: latestText(runningVersion) };
  if (stage === 'failed') return { type: 'error', content: t('update.about.checkFailedSite') };
  if (!info) return undefined;
  const { version } = info;
  switch (stage) {
    case 'available':
      return { type: 'info', content: t('update.about.found', { version }) };
    case 'downloading':
      return { type: 'info', content: t('update.about.foundDownloading', { version }) };
    case 'downloaded':
      return { type: 'success', content: t('update.about.readyRestart', { version }) };
    default:
      return undefined;
  }
}

function latestText(version: string | undefined): string {
  return version ? t('update.about.latestWithVersion', { version }) : t('update.about.latest');
}

function downloadingText({ progress, estimate }: UpdateFacts, version: string): string {
  if (!progress) return t('update.about.downloadingVersion', { version });
  const etaSeconds = estimate?.etaSeconds ?? null;
  const eta =
    etaSeconds === null
      ? t('update.about.etaCalculating')
      : t('update.about.etaLeft', { eta: formatEta(etaSeconds) });
  const percent = `${wholePercent(progress.percent)}%`;
  return t('update.about.downloadingProgress', { version, percent, eta });
}
