import type { StoreApi } from 'zustand';
import { t } from '#shared/text/i18n';
import type { UpdateState } from '#shared/updates/update-state';
import { core } from '../bridge';
import type { UpdateStore } from '../stores/update-store';

/** Tells the store whatever the core says about updates. Gives the end. */
export function followUpdates({ getState: updates }: StoreApi<UpdateStore>): () => void {
  const { on } = core();
  const ends = [
    on('update:checking', () => updates().onChecking()),
    on('update:none', () => updates().onNotAvailable()),
    on('update:available', (info) => updates().onAvailable(info)),
    on('update:progress', (progress) => updates().onProgress(progress)),
    on('update:downloaded', (info) => updates().onDownloaded(info)),
    on('update:error', ({ message, stage }) =>
      updates().onError(message || t('layout.main.updateFailed'), stage),
    ),
    on('update:forced', (forced) => updates().onForced(forced)),
    on('update:forced-failed', ({ kind }) => updates().onForcedDownloadFailed(kind)),
    on('update:forced-retried', () => updates().onForcedDownloadFailed(null)),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/**
 * Brings a store to where the core is. What it heard while the core was asked is as new as this
 * answer, but may have been no more than how far a download is.
 */
export function replayUpdates(store: StoreApi<UpdateStore>, state: UpdateState): void {
  const updates = store.getState();
  const { stage, info, progress, error, errorStage, forced, forcedDownloadFailed } = state;
  const isFollowing = updates.stage !== 'idle';
  if (info && !(isFollowing && updates.info)) {
    store.setState({ info, ...(state.downloaded && { downloadedVersion: info.version }) });
  }
  if (forced) {
    updates.onForced(forced);
    if (forcedDownloadFailed) updates.onForcedDownloadFailed(forcedDownloadFailed);
  }
  if (isFollowing) return;
  if (stage === 'failed' && error) updates.onError(error, errorStage ?? undefined);
  if (!info) return;
  if (stage === 'downloaded') updates.onDownloaded(info);
  if (stage === 'available' || stage === 'downloading') updates.onAvailable(info);
  if (stage === 'downloading' && progress) updates.onProgress(progress);
}
