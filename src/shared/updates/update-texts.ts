/*
 * Chooses the wording for an update that is on offer, has failed or must be installed by hand,
 * purely from the facts passed in. The pill and the failure copy share one split of failures:
 * after a failed download or install both speak of that stage, while for the rest the pill stays
 * away and the copy offers a new check.
 */
import { t } from '#shared/text/i18n';
import { wholePercent } from './download-texts';
import type { UpdateErrorStage, UpdateState } from './update-state';

interface PillFacts extends Pick<UpdateState, 'stage' | 'info' | 'progress' | 'errorStage'> {
  interviewActive: boolean;
  skipped: boolean;
}

interface PillState {
  tone: 'info' | 'progress' | 'ready' | 'error';
  label: string;
}

interface UpdateFailureCopy {
  title: string;
  detail: string;
  retryLabel: string;
}

interface ManualUpdateCopy {
  title: string;
  notice: { lead: string; bold?: string; tail?: string };
}

export function updatePillState(facts: PillFacts): PillState | undefined {
  const { stage, info, progress, errorStage } = facts;
  if (facts.interviewActive || !info || facts.skipped) return undefined;
  if (stage === 'available') return { tone: 'info', label: t('update.pill.available') };
  if (stage === 'downloading') {
    // Only a missing report drops the number; a report of 0 percent still shows it.
    const label = progress
      ? t('update.pill.downloadingPercent', { p: wholePercent(progress.percent) })
      : t('update.pill.downloading');
    return { tone: 'progress', label };
  }
  // With an address for manual download this falls through to the end, and no pill is shown.
  if (stage === 'downloaded' && !info.manualDownloadUrl) {
    return { tone: 'ready', label: t('update.pill.ready') };
  }
  if (stage === 'failed' && retriesByDownload(errorStage)) {
    // The check above narrows the stage to download or install, so the texts need a key for both,
    // such as update.pill.installFailed.
    return { tone: 'error', label: t(`update.pill.${errorStage}Failed`) };
  }
  return undefined;
}

/** After any other failure a new check is the way on. */
export function retriesByDownload(
  errorStage: UpdateErrorStage | null,
): errorStage is 'download' | 'install' {
  return errorStage === 'download' || errorStage === 'install';
}

export function updateFailureCopy(
  errorStage: UpdateErrorStage | null,
  version?: string,
): UpdateFailureCopy {
  // An unknown stage, null, gets the wording of a failed check too.
  if (!retriesByDownload(errorStage)) {
    return {
      title: t('update.failure.checkTitle'),
      detail: t('update.failure.checkBody'),
      retryLabel: t('update.failure.recheck'),
    };
  }
  // An empty version counts as none.
  const v = version
    ? t('update.failure.versionPrefix', { version })
    : t('update.failure.versionPrefixNone');
  return {
    title: t(`update.failure.${errorStage}Title`, { v }),
    detail: t(`update.failure.${errorStage}Body`),
    retryLabel: t('update.failure.redownload'),
  };
}

/** How a copy that can't replace itself is updated. */
export function manualUpdateCopy(facts: {
  installed: boolean | undefined;
  forced: boolean;
  version?: string;
}): ManualUpdateCopy {
  const { installed, forced, version = '' } = facts;
  // Forced is asked first, so its title stays whichever way the copy was installed; that only
  // changes the lead. An undefined installed counts as not installed.
  if (forced) {
    const lead = t(installed ? 'update.installer.body' : 'update.force.manualInstall');
    return { title: t('update.force.title'), notice: { lead } };
  }
  if (installed) {
    return { title: t('update.installer.title'), notice: { lead: t('update.installer.body') } };
  }
  return {
    title: t('update.availableTitle', { version }),
    notice: {
      lead: t('update.modal.windowsTitle'),
      bold: t('update.modal.windowsQuitFirst'),
      tail: t('update.modal.windowsWhy'),
    },
  };
}
