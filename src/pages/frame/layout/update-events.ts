import type { StoreApi } from 'zustand';
import { isRecord } from '#shared/is-record';
import { t } from '#shared/text/i18n';
import type {
  ForcedDownloadFailure,
  ForcedUpdateInfo,
  UpdateErrorStage,
  UpdateInfo,
  UpdateProgress,
  UpdateState,
} from '#shared/updates/update-state';
import { core } from '../bridge';
import type { UpdateStore } from '../stores/update-store';

/** Tells the store whatever the core says about updates. Gives the end. */
export function followUpdates({ getState: updates }: StoreApi<UpdateStore>): () => void {
  const { on } = core();
  const ends = [
    on('update:checking', () => updates().onChecking()),
    on('update:none', () => updates().onNotAvailable()),
    on('update:available', (payload) => {
      const info = readInfo(payload);
      if (info) updates().onAvailable(info);
    }),
    on('update:progress', (payload) => {
      const {
        percent = 0,
        transferred = 0,
        total = 0,
        bytesPerSecond = 0,
      } = fieldsOf<UpdateProgress>(payload);
      updates().onProgress({ percent, transferred, total, bytesPerSecond });
    }),
    on('update:downloaded', (payload) => {
      const info = readInfo(payload);
      if (info) updates().onDownloaded(info);
    }),
    on('update:error', (payload) => {
      const { message, stage } = fieldsOf<{ message: string; stage: UpdateErrorStage }>(payload);
      updates().onError(message || t('layout.main.updateFailed'), stage);
    }),
    on('update:forced-failed', (payload) => {
      const { kind } = fieldsOf<{ kind: ForcedDownloadFailure }>(payload);
      updates().onForcedDownloadFailed(kind === 'stalled' ? 'stalled' : 'error');
    }),
    on('update:forced-retried', () => updates().onForcedDownloadFailed(null)),
    on('update:forced', (payload) => {
      const forced = readForced(payload);
      if (forced) updates().onForced(forced);
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}

/** Brings a store that has heard nothing yet to where the core is. */
export function replayUpdates(store: StoreApi<UpdateStore>, state: UpdateState): void {
  const updates = store.getState();
  const { stage, info, progress, error, errorStage, forcedDownloadFailed } = state;
  const forced = readForced(state.forced);
  if (forced) {
    updates.onForced(forced);
    if (info)
      store.setState({ info, ...(state.downloaded && { downloadedVersion: info.version }) });
    if (forcedDownloadFailed) updates.onForcedDownloadFailed(forcedDownloadFailed);
  }
  if (stage === 'failed' && error) {
    if (info) store.setState({ info });
    updates.onError(error, errorStage ?? undefined);
  }
  if (!info) return;
  if (stage === 'downloaded') updates.onDownloaded(info);
  if (stage === 'available' || stage === 'downloading') updates.onAvailable(info);
  if (stage === 'downloading' && progress) updates.onProgress(progress);
}

/** An update without a version is none. */
function readInfo(payload: unknown): UpdateInfo | undefined {
  const { version, releaseNotes = null, ...rest } = fieldsOf<UpdateInfo>(payload);
  return version ? { ...rest, version, releaseNotes } : undefined;
}

function readForced(payload: unknown): ForcedUpdateInfo | undefined {
  const { version, minVersion, ...rest } = fieldsOf<ForcedUpdateInfo>(payload);
  if (!version || !minVersion) return undefined;
  const { reason = '', cta = t('layout.main.upgradeNow'), source = 'announcement' } = rest;
  return { ...rest, version, minVersion, reason, cta, source };
}

/** What the core doesn't know it leaves out. */
function fieldsOf<Payload>(payload: unknown): Partial<Payload> {
  return isRecord(payload) ? (payload as Partial<Payload>) : {};
}
