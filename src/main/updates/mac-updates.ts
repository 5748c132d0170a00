import { errorMessageOr } from '#shared/text/error-message';
import { every, sleep } from '#shared/time/clock';
import { redactUpdateErrorText } from '#shared/updates/redact-error';
import {
  classifyUpdaterError,
  type ForcedUpdateInfo,
  type UpdateErrorStage,
  type UpdateInfo,
  type UpdatePolicy,
  type UpdateReply,
} from '#shared/updates/update-state';
import type { MacClient, MacClientListener } from './mac-client';
import { type CheckTrigger, DONE, refusal, type UpdateContext, type UpdateWay } from './update-way';

const FORCED_STALL_MS = 60_000;
const FORCED_WATCH_MS = 5000;

/** A cancelled download needs a moment to let go; until then the client would hand it out again. */
const RETRY_PAUSE_MS = 500;

const NO_CLIENT = refusal('updater not initialized');

interface MacOptions {
  /** The user's home folder, which no report may name. */
  readonly home: string;
  loadClient(listener: MacClientListener): Promise<MacClient>;
  /** By an interview or a practice. */
  isUserOccupied(): boolean;
  onOccupationChange(listener: (occupied: boolean) => void): () => void;
  backUpStorage(): void;
  /**
   * Keeps what the restart would lose, which takes a few seconds at most. Gives false when the user
   * would rather stay; never fails.
   */
  prepareRestart(): Promise<boolean>;
}

/**
 * macOS: downloads in the background and installs by a restart, but never into an interview or a
 * practice.
 */
export class MacUpdates implements UpdateWay {
  readonly #context: UpdateContext;
  readonly #options: MacOptions;
  #loading: Promise<MacClient> | undefined;
  #client: MacClient | undefined;
  /** The restart that was asked for. A failure ends it, and so does the next download. */
  #restart: symbol | undefined;
  #lastError: unknown;
  #lastProgressAtMs = 0;
  #endWatch: (() => void) | undefined;
  #endHolding: (() => void) | undefined;

  constructor(context: UpdateContext, options: MacOptions) {
    this.#context = context;
    this.#options = options;
  }

  async prepare(policy: UpdatePolicy): Promise<void> {
    this.#loading ??= this.#options.loadClient(this.#listener());
    this.#client = await this.#loading;
    this.#client.autoDownload = policy === 'auto';
    this.#client.installOnQuit = policy !== 'off';
  }

  stop(): void {
    this.#endWatch?.();
    this.#endWatch = undefined;
    this.#endHolding?.();
  }

  async check(trigger: CheckTrigger): Promise<UpdateReply> {
    if (!this.#client) return NO_CLIENT;
    this.#context.track('update_check', { trigger });
    try {
      await this.#client.check();
      return DONE;
    } catch (error) {
      if (trigger === 'manual') return this.#fail(error, 'check');
      const message = errorMessageOr(error, 'check failed');
      console.warn(
        `[updater] ${trigger === 'startup' ? 'initial' : trigger} check failed:`,
        message,
      );
      return refusal(message);
    }
  }

  async download(): Promise<UpdateReply> {
    if (!this.#client) return NO_CLIENT;
    const { stage } = this.#context.record.state;
    if (stage !== 'available' && stage !== 'failed') {
      return refusal(`cannot download in stage '${stage}'`);
    }
    try {
      await this.#client.download();
      return DONE;
    } catch (error) {
      return this.#fail(error, 'download');
    }
  }

  install(): UpdateReply {
    if (this.#options.isUserOccupied()) return refusal('interview active');
    if (!this.#context.record.state.downloaded) return refusal('update not downloaded');
    if (this.#client && !this.#restart) void this.#quitAndInstall(this.#client);
    return DONE;
  }

  /** Starts no download: that is the policy's business, or the retry's. */
  async takeDemand(demand: ForcedUpdateInfo): Promise<ForcedUpdateInfo> {
    const { clock, record } = this.#context;
    this.#lastProgressAtMs = clock.now();
    this.#endWatch ??= every(clock, FORCED_WATCH_MS, () => {
      const isStill = clock.now() - this.#lastProgressAtMs >= FORCED_STALL_MS;
      if (isStill && !record.state.downloaded) record.forcedDownloadFailed('stalled');
    });
    return demand;
  }

  async retryForced(): Promise<boolean> {
    const { clock, record } = this.#context;
    const client = this.#client;
    this.#lastProgressAtMs = clock.now();
    record.forcedDownloadRetried();
    if (!client) return false;
    client.cancelDownload();
    await sleep(clock, RETRY_PAUSE_MS);
    try {
      await client.check();
    } catch {
      record.forcedDownloadFailed('error');
      return false;
    }
    if (!client.autoDownload) client.download().catch(() => {});
    return true;
  }

  async #quitAndInstall(client: MacClient): Promise<void> {
    const restart = Symbol('restart');
    this.#restart = restart;
    this.#context.track('update_install_clicked');
    try {
      await client.handOver();
      if (restart !== this.#restart) return;
      const isReady = !this.#options.isUserOccupied() && (await this.#options.prepareRestart());
      if (restart !== this.#restart) return;
      if (isReady && !this.#options.isUserOccupied()) client.quitAndInstall();
      else this.#restart = undefined;
    } catch (error) {
      this.#onError(error, 'install');
    }
  }

  #fail(error: unknown, stage: UpdateErrorStage): UpdateReply {
    const message = errorMessageOr(error, `${stage} failed`);
    if (this.#isNews(error)) this.#context.record.failed(message, stage);
    return refusal(message);
  }

  /** The client tells of one failure by events, and again by the end of what it was asked for. */
  #isNews(error: unknown): boolean {
    const isNews = error !== this.#lastError;
    this.#lastError = error;
    return isNews;
  }

  /**
   * A restart would install what is on offer. Checks go on behind that, and may fetch the same version
   * again: whatever fails there takes nothing away, except the installer's refusal.
   */
  get #isReady(): boolean {
    return this.#context.record.state.stage === 'downloaded';
  }

  #listener(): MacClientListener {
    const { record, clock, runningVersion } = this.#context;
    const withNotes = (release: UpdateInfo): UpdateInfo => ({
      ...release,
      releaseNotes: release.releaseNotes ?? this.#context.notesOf(release.version),
    });
    return {
      checking: () => {
        // Each check that can't read its settings fails with the very same error.
        this.#lastError = undefined;
        if (!this.#isReady) record.checking();
      },
      notAvailable: (version) => record.notAvailable(version || runningVersion),
      available: (release) => {
        if (this.#isReady && release.version === record.state.info?.version) {
          record.repeat();
          return;
        }
        this.#context.track('update_available_shown', { version: release.version });
        record.available(withNotes(release));
      },
      progress: (progress) => {
        this.#lastProgressAtMs = clock.now();
        if (!this.#isReady) record.progress(progress);
      },
      downloaded: (release) => this.#onDownloaded(withNotes(release)),
      failed: (error) => this.#onError(error),
      installFailed: (error) => this.#onError(error, 'install'),
    };
  }

  #onDownloaded(info: UpdateInfo): void {
    const { record } = this.#context;
    this.#restart = undefined;
    // From now on any quit installs.
    this.#options.backUpStorage();
    this.#context.offerInTray({ suggestedVersion: info.version });
    const held = this.#options.isUserOccupied();
    record.downloaded(info, { held });
    this.#endHolding?.();
    if (!held) return;
    this.#endHolding = this.#options.onOccupationChange((occupied) => {
      if (occupied) return;
      this.#endHolding?.();
      record.downloaded(info);
    });
  }

  #onError(error: unknown, knownStage?: UpdateErrorStage): void {
    if (!this.#isNews(error)) return;
    const { record } = this.#context;
    const message = errorMessageOr(error, 'unknown');
    console.warn('[updater] error:', message);
    this.#context.reportFailure(error);
    this.#context.track('update_error', {
      message: redactUpdateErrorText(message, this.#options.home),
    });
    if (this.#isReady && !knownStage) return;
    const installRequested = this.#restart !== undefined;
    const stage =
      knownStage ?? classifyUpdaterError({ stage: record.state.stage, installRequested });
    this.#restart = undefined;
    record.failed(message, stage);
    if (stage === 'install') {
      this.#endHolding?.();
      this.#context.offerInTray({ forcedVersion: record.state.forced?.version ?? '' });
    }
    // A retry cancels the download before it, which is no new failure.
    if (!/cancel/i.test(message)) record.forcedDownloadFailed('error');
  }
}
