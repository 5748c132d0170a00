/*
 * Runs update checks every four hours and passes requests to download, install or retry on to the
 * given way, after a look at the stage in the shared record. The way does the work; this class
 * keeps the timer and writes the user's choices to the preferences. start must come first, and a
 * policy change other than "off" goes through it again, so it has to bear being called repeatedly.
 */
import type { AutoUpdatePrefs } from '#shared/prefs/prefs';
import { errorMessageOr } from '#shared/text/error-message';
import { every } from '#shared/time/clock';
import type {
  ForcedUpdateInfo,
  UpdatePolicy,
  UpdateReply,
  UpdateStage,
} from '#shared/updates/update-state';
import { cmpVer } from '#shared/updates/versions';
import { DONE, refusal, type UpdateContext, type UpdateWay } from './update-way';

const FOUR_HOURS_MS = 4 * 60 * 60 * 1000;

/** A check has nothing to add to these. */
const UNDER_WAY: readonly UpdateStage[] = ['checking', 'downloading', 'downloaded', 'forced'];

interface UpdatePrefs {
  get(): AutoUpdatePrefs;
  change(patch: Partial<AutoUpdatePrefs>): void;
}

/** Decides when to look for a new version, and keeps what the user wishes. The rest is its way's. */
export class Updater {
  readonly #context: UpdateContext;
  readonly #way: UpdateWay;
  readonly #prefs: UpdatePrefs;
  #hasStarted = false;
  #endChecks: (() => void) | undefined;

  constructor(context: UpdateContext, way: UpdateWay, prefs: UpdatePrefs) {
    this.#context = context;
    this.#way = way;
    this.#prefs = prefs;
  }

  /** Never fails: the application runs without updates, too. */
  async start(): Promise<void> {
    try {
      this.#noteFinishedInstall();
      await this.#way.prepare?.(this.#prefs.get().policy);
    } catch (error) {
      // Leaving here sets no timer and doesn't count as a start, so the next policy change that
      // succeeds still begins with a check.
      console.warn('[updater] init skipped:', errorMessageOr(error, 'unknown'));
      return;
    }
    // Read before the flag is set. A start under "off" counts as well: a later "auto" then waits
    // four hours, unless the way wants a check at once.
    const checksNow = !this.#hasStarted || this.#way.checksWhenTurnedOn;
    this.#hasStarted = true;
    // Checks already running are kept. Going from "auto" to "check-only" prepares the way anew but
    // must not add a second timer.
    if (this.#prefs.get().policy === 'off' || this.#endChecks) return;
    const { clock } = this.#context;
    this.#endChecks = every(clock, FOUR_HOURS_MS, () => void this.#way.check('periodic'));
    if (checksNow) void this.#way.check('startup');
  }

  stop(): void {
    this.#stopChecks();
    this.#way.stop?.();
  }

  async applyPolicyChange(policy: UpdatePolicy): Promise<void> {
    this.#prefs.change({ policy });
    if (policy === 'off') this.#stopChecks();
    else await this.start();
  }

  async checkNow(): Promise<UpdateReply> {
    const { record } = this.#context;
    if (!UNDER_WAY.includes(record.state.stage)) return this.#way.check('manual');
    record.repeat();
    return DONE;
  }

  async downloadNow(): Promise<UpdateReply> {
    if (!this.#way.download)
      return refusal('manual-update platform: open manualDownloadUrl instead');
    const { stage, info } = this.#context.record.state;
    if (stage === 'downloading' || stage === 'downloaded') return DONE;
    // A failure without a known update came from a check, so there is nothing to download yet.
    return stage === 'failed' && !info ? this.checkNow() : this.#way.download();
  }

  installNow(): UpdateReply {
    return this.#way.install?.() ?? DONE;
  }

  async dispatchForced(demand: ForcedUpdateInfo): Promise<void> {
    // The way may add to the demand, such as an address for a manual download, so it is awaited
    // before the tray and the pages hear of it.
    const forced = (await this.#way.takeDemand?.(demand)) ?? demand;
    const { version, minVersion, source } = forced;
    this.#context.offerInTray({ forcedVersion: version });
    this.#context.track('update_forced_shown', { version, minVersion, source });
    this.#context.record.forced(forced);
  }

  async retryForcedDownload(): Promise<boolean> {
    if (this.#context.record.state.stage !== 'forced') return false;
    return this.#way.retryForced?.() ?? false;
  }

  /** Only the pages heed this: the download goes on, and the tray offers it. */
  defer(version: string): UpdateReply {
    const lastDeferAt = new Date(this.#context.clock.now()).toISOString();
    this.#prefs.change({ lastDeferAt, lastSeenVersion: version });
    this.#context.track('update_deferred', { version });
    return DONE;
  }

  skip(version: string): UpdateReply {
    this.#prefs.change({ skippedVersion: version });
    this.#context.track('update_skipped', { version });
    return DONE;
  }

  #stopChecks(): void {
    this.#endChecks?.();
    this.#endChecks = undefined;
  }

  #noteFinishedInstall(): void {
    const from = this.#prefs.get().lastInstalledVersion;
    const to = this.#context.runningVersion;
    // From 4.8.15 to 4.8.16 is reported; a step back or a first start is merely stored. Storing
    // the version keeps the next start from reporting it again.
    if (from && cmpVer(to, from) > 0) this.#context.track('update_install_success', { from, to });
    if (from !== to) this.#prefs.change({ lastInstalledVersion: to });
  }
}
