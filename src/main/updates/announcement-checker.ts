import type { Connection } from '#shared/api/connection';
import { isApiFailure } from '#shared/api/failure';
import { errorMessageOr } from '#shared/text/error-message';
import { type Clock, every, ifInTime } from '#shared/time/clock';
import { HOUR_MS } from '#shared/time/local-time';
import { Timer } from '#shared/time/timer';
import {
  type AnnouncementExtras,
  announcementsCall,
  forcedUpdateAmong,
} from '#shared/updates/announcements';
import type { ForcedUpdateInfo } from '#shared/updates/update-state';

const FIRST_POLL_MS = 5000;

/** Copies that all started at nine don't all ask at ten. */
const JITTER_MAX_MS = 120_000;

const LAUNCH_AUTH_WAIT_MS = 15_000;
const ANNOUNCEMENT_TIMEOUT_MS = 8000;

interface CheckerOptions {
  readonly server: Pick<Connection, 'send'>;
  readonly clock: Clock;
  readonly platform: string;
  readonly runningVersion: string;
  /** From 0 up to 1. */
  random(): number;
  isInternalDevice(): boolean;
  dispatchForced(demand: ForcedUpdateInfo): Promise<void>;
  reportFailure(error: unknown): void;
}

/** Asks the server every hour whether this version may still be used. */
export class AnnouncementChecker {
  readonly #options: CheckerOptions;
  readonly #firstPoll: Timer;
  #endPolls: (() => void) | undefined;
  #reason: AnnouncementExtras['reason'] = 'launch';
  #extrasUnsupported = false;
  #dispatchedVersion: string | undefined;
  #authed: boolean | undefined;
  #settleFirstAuthed: (authed: boolean) => void = () => {};
  readonly #firstAuthed = new Promise<boolean>((resolve) => {
    this.#settleFirstAuthed = resolve;
  });

  constructor(options: CheckerOptions) {
    this.#options = options;
    this.#firstPoll = new Timer(options.clock);
  }

  start(): void {
    if (this.#endPolls) return;
    const poll = (): void => void this.#poll().catch(this.#options.reportFailure);
    const jitterMs = Math.floor(this.#options.random() * JITTER_MAX_MS);
    this.#firstPoll.set(FIRST_POLL_MS, poll);
    this.#endPolls = every(this.#options.clock, HOUR_MS + jitterMs, poll);
  }

  stop(): void {
    this.#firstPoll.clear();
    this.#endPolls?.();
    this.#endPolls = undefined;
    this.#dispatchedVersion = undefined;
  }

  noteLaunchAuthState(authed: boolean): void {
    this.#authed = authed;
    this.#settleFirstAuthed(authed);
  }

  async #poll(): Promise<void> {
    const demand = forcedUpdateAmong(await this.#fetch(), this.#options.runningVersion);
    if (!demand || demand.minVersion === this.#dispatchedVersion) return;
    this.#dispatchedVersion = demand.minVersion;
    await this.#options.dispatchForced(demand);
  }

  /** A server that can't be asked demands nothing. */
  async #fetch(): Promise<unknown[]> {
    const { clock, platform } = this.#options;
    const reason = this.#reason;
    const authed =
      reason === 'launch'
        ? ((await ifInTime(clock, LAUNCH_AUTH_WAIT_MS, this.#firstAuthed)) ?? false)
        : this.#authed;
    const internal = this.#options.isInternalDevice();
    try {
      const announcements = await this.#askWithFallback({ platform, reason, authed, internal });
      this.#reason = 'poll';
      return announcements;
    } catch (error) {
      if (!isApiFailure(error, 'timeout', 'status')) {
        console.warn('[announcement] fetch failed:', errorMessageOr(error, 'unknown'));
      }
      return [];
    }
  }

  async #askWithFallback(extras: AnnouncementExtras): Promise<unknown[]> {
    const { server, clock, runningVersion } = this.#options;
    const deadlineMs = clock.now() + ANNOUNCEMENT_TIMEOUT_MS;
    const ask = (asked?: AnnouncementExtras) =>
      server.send(announcementsCall(runningVersion, asked, deadlineMs - clock.now()));
    if (this.#extrasUnsupported) return ask();
    try {
      return await ask(extras);
    } catch (error) {
      // An older server refuses parameters that it doesn't know.
      if (!isApiFailure(error, 'status') || error.status !== 400) throw error;
      this.#extrasUnsupported = true;
      return ask();
    }
  }
}
