import type { EventArgs, EventName } from '#shared/bridge/app-bridge';
import {
  type ForcedDownloadFailure,
  type ForcedUpdateInfo,
  nextUpdateStage,
  type UpdateErrorStage,
  type UpdateInfo,
  type UpdateProgress,
  type UpdateStage,
  type UpdateState,
} from '#shared/updates/update-state';

type TellPages = <N extends EventName>(name: N, ...args: EventArgs<N>) => void;

/** Knows how far the update has come, and tells the pages of every change. */
export class UpdateRecord {
  readonly #tell: TellPages;
  #state: Readonly<UpdateState> = {
    stage: 'idle',
    info: null,
    downloaded: false,
    progress: null,
    error: null,
    errorStage: null,
    forced: null,
    forcedDownloadFailed: null,
  };

  constructor(tell: TellPages) {
    this.#tell = tell;
  }

  get state(): Readonly<UpdateState> {
    return this.#state;
  }

  checking(): void {
    this.#enter('checking', { error: null });
    this.#tell('update:checking');
  }

  notAvailable(currentVersion: string): void {
    this.#enter('idle', { info: null, progress: null, error: null });
    this.#tell('update:none', { currentVersion });
  }

  available(info: UpdateInfo): void {
    this.#enter('available', { info, progress: null, error: null });
    this.#tell('update:available', info);
  }

  progress(progress: UpdateProgress): void {
    this.#enter('downloading', { progress, error: null, forcedDownloadFailed: null });
    this.#tell('update:progress', progress);
  }

  /** With `held`, the pages aren't told of the download; one that asks still learns of it. */
  downloaded(info: UpdateInfo, { held = false } = {}): void {
    this.#enter('downloaded', { info, downloaded: true, error: null });
    if (!held) this.#tell('update:downloaded', info);
  }

  /** A download that the installer has refused has to be fetched again. */
  failed(message: string, stage: UpdateErrorStage): void {
    const refused = stage === 'install' && { downloaded: false };
    this.#enter('failed', { error: message, errorStage: stage, ...refused });
    this.#tell('update:error', { message, stage });
  }

  forced(forced: ForcedUpdateInfo): void {
    this.#enter('forced', { forced });
    this.#tell('update:forced', forced);
  }

  /** Tells the pages only once, until the download has moved again or was retried. */
  forcedDownloadFailed(kind: ForcedDownloadFailure): void {
    if (this.#state.stage !== 'forced' || this.#state.forcedDownloadFailed) return;
    this.#enter('forced', { forcedDownloadFailed: kind });
    console.warn('[updater] forced download not finished:', kind);
    this.#tell('update:forced-failed', { kind });
  }

  forcedDownloadRetried(): void {
    this.#enter('forced', { forcedDownloadFailed: null });
    this.#tell('update:forced-retried');
  }

  /** Tells the pages again what is under way, since one of them may have missed it. */
  repeat(): void {
    const { stage, info, progress, forced } = this.#state;
    if (forced) this.#tell('update:forced', forced);
    if (info && stage === 'downloaded') this.#tell('update:downloaded', info);
    if (info && stage === 'downloading') {
      this.#tell('update:available', info);
      if (progress) this.#tell('update:progress', progress);
    }
  }

  #enter(wanted: UpdateStage, changes: Partial<UpdateState>): void {
    const stage = nextUpdateStage(this.#state.stage, wanted);
    this.#state = { ...this.#state, ...changes, stage };
  }
}
