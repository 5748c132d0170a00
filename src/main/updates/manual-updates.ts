import { UPDATE_DOWNLOAD_PAGE_FALLBACK } from '#shared/deployment-settings';
import { errorMessageOr } from '#shared/text/error-message';
import type { ForcedUpdateInfo, UpdateReply } from '#shared/updates/update-state';
import { cmpVer } from '#shared/updates/versions';
import { manualDownload, type WinUpdateManifest } from '#shared/updates/win-manifest';
import { type CheckTrigger, DONE, refusal, type UpdateContext, type UpdateWay } from './update-way';

interface ManualOptions {
  /** This copy came from the installer. */
  readonly installed: boolean;
  /** Fails when the feed can't be reached. */
  fetchManifest(): Promise<WinUpdateManifest | null>;
}

/**
 * Windows, where a running program holds its own file open. Nothing is downloaded or started here:
 * the user gets an address for the browser.
 */
export class ManualUpdates implements UpdateWay {
  readonly checksWhenTurnedOn = true;
  readonly #context: UpdateContext;
  readonly #options: ManualOptions;

  constructor(context: UpdateContext, options: ManualOptions) {
    this.#context = context;
    this.#options = options;
  }

  async check(trigger: CheckTrigger): Promise<UpdateReply> {
    const { record, runningVersion } = this.#context;
    this.#context.track('update_check', { trigger });
    // An offer stands until the feed has answered.
    if (!record.state.info) record.checking();
    try {
      const manifest = await this.#options.fetchManifest();
      if (manifest && cmpVer(manifest.version, runningVersion) > 0) this.#offer(manifest);
      else record.notAvailable(runningVersion);
      return DONE;
    } catch (error) {
      const message = errorMessageOr(error, 'check failed');
      if (!record.state.info) record.failed(message, 'check');
      return refusal(message);
    }
  }

  async takeDemand(demand: ForcedUpdateInfo): Promise<ForcedUpdateInfo> {
    const manualDownloadUrl = await this.downloadAddress();
    return { ...demand, manualDownloadUrl, windowsInstalled: this.#options.installed };
  }

  /** As the feed names it now. */
  async downloadAddress(): Promise<string> {
    const manifest = await this.#options.fetchManifest().catch(() => null);
    if (!manifest) return UPDATE_DOWNLOAD_PAGE_FALLBACK;
    return manualDownload(manifest, this.#options.installed).url;
  }

  #offer(manifest: WinUpdateManifest): void {
    const { version } = manifest;
    const { installed } = this.#options;
    const { url, size } = manualDownload(manifest, installed);
    this.#context.offerInTray({ suggestedVersion: version });
    this.#context.track('update_available_shown', { version });
    this.#context.record.available({
      version,
      releaseNotes: manifest.releaseNotes ?? this.#context.notesOf(version),
      size,
      manualDownloadUrl: url,
      windowsInstalled: installed,
    });
  }
}
