/*
 * Decides whether an install event may be sent, sends it and records it, so that it isn't sent
 * again. The class keeps nothing between calls: consent, reported events and the install id live
 * in FunnelFiles and are read anew after each wait, since another call may have changed them. The
 * launch and permission reports all pass through report(), which checks consent before sending and
 * once more before recording. Giving consent ends in #accept, which starts a launch report, while
 * switching off wipes the record. When the flags can't be fetched, NO_FLAGS takes their place and
 * nothing is sent.
 */
import type { Connection } from '#shared/api/connection';
import { installEndpoints } from '#shared/endpoints/statistics';
import {
  type ConsentPromptState,
  type InstallFunnelSettings,
  installFunnelAllowed,
  installFunnelSettings,
  isOffered,
  NO_FLAGS,
  type ServerFlags,
  shouldPromptConsent,
} from '#shared/statistics/consent';
import {
  buildInstallEvent,
  eventKey,
  type Installation,
  type InstallEvent,
  type InstallEventBody,
  isFinalStatus,
  permissionEvent,
  type RequiredPermission,
  readyElapsedBucket,
  winResultEvent,
} from '#shared/statistics/install-events';
import type { Clock } from '#shared/time/clock';
import type { FunnelFiles } from './funnel-files';
import { consumeWinInstallMarker, type InstallPlace, installKindOf } from './install-traces';

interface FunnelOptions {
  readonly files: FunnelFiles;
  readonly server: Connection;
  readonly clock: Pick<Clock, 'now'>;
  readonly installation: Installation & InstallPlace;
}

/**
 * Tells the server how far a new installation gets: each step once, and only with consent. What
 * can't be delivered waits for its next occasion. No report ever fails.
 */
export class InstallFunnel {
  readonly #files: FunnelFiles;
  readonly #options: FunnelOptions;

  constructor(options: FunnelOptions) {
    this.#files = options.files;
    this.#options = options;
  }

  async promptState(): Promise<ConsentPromptState> {
    const flags = await this.#flags();
    // Read after the flags have come, so that a choice made during the wait is taken into account.
    const { state } = this.#files;
    return {
      prompt: shouldPromptConsent(state, flags),
      policyVersion: flags.policyVersion,
      variant: state.promptVariant ?? 'upgrade',
    };
  }

  async settings(): Promise<InstallFunnelSettings> {
    const flags = await this.#flags();
    return installFunnelSettings(this.#files.state, flags);
  }

  /** Counts only for the version that the server still publishes. */
  async agree(policyVersion: string): Promise<boolean> {
    const flags = await this.#flags();
    // If the page showed version 2 and the server has moved on to 3, nothing is saved and the
    // answer is false.
    if (flags.policyVersion !== policyVersion) return false;
    this.#accept(flags);
    return true;
  }

  /**
   * Notes only that this version was turned down; an earlier consent is left as it is.
   */
  decline(policyVersion: string): void {
    this.#files.change({ dismissedPolicyVersion: policyVersion });
  }

  /** Is consent to the current version. */
  async switchOn(): Promise<boolean> {
    const flags = await this.#flags();
    if (isOffered(flags)) this.#accept(flags);
    return isOffered(flags);
  }

  /** Holds at once: a slow server, or quitting while it is asked, must not keep the consent alive. */
  async switchOff(): Promise<true> {
    // Runs before the first await, so it is on the disk by the time the caller gets the promise.
    // Clearing the reported events and the start time lets a later consent begin from nothing.
    this.#files.change({
      optedOut: true,
      acceptedPolicyVersion: null,
      reported: [],
      startedAt: null,
      pendingWinResult: null,
    });
    this.#files.forgetInstallId();
    // The flags serve only to mark the current version as dismissed. If they can't be had, that
    // mark is left out, and the consent is gone all the same.
    const { policyVersion } = await this.#flags();
    if (policyVersion !== null) this.decline(policyVersion);
    return true;
  }

  async reportLaunch(channel: string | null = null): Promise<void> {
    const { installation } = this.#options;
    // With or without consent: the marker is gone afterwards, so its word waits in the state.
    const marked = consumeWinInstallMarker(installation);
    if (marked) this.#files.change({ pendingWinResult: marked });

    const installKind = installKindOf(installation);
    await this.report({ event: 'install.first_launch', installKind }, channel);
    // The state is asked rather than the result of report(), which is false both for a failed
    // launch event and for one delivered on an earlier start. Only the failed one must hold the
    // installer's result back.
    const { reported, pendingWinResult } = this.#files.state;
    if (!reported.includes('install.first_launch') || !pendingWinResult) return;
    const isDelivered = await this.report(winResultEvent(pendingWinResult), channel);
    if (isDelivered) this.#files.change({ pendingWinResult: null });
  }

  async reportPermissions(
    permissions: readonly RequiredPermission[],
    channel: string | null,
  ): Promise<void> {
    // One after another, so that the first delivery has set startedAt before the elapsed time is
    // worked out below.
    for (const permission of permissions) await this.report(permissionEvent(permission), channel);
    // The empty list needs its own check: some() is false for it, and a platform without required
    // permissions would otherwise count as ready.
    if (permissions.length === 0 || permissions.some(({ status }) => status !== 'granted')) return;
    const nowMs = this.#options.clock.now();
    // Without a start time the difference is zero. With a start at 1000 and the clock at 91000 it
    // is 90000, which gives "1to5m".
    const elapsed = readyElapsedBucket(nowMs - (this.#files.state.startedAt ?? nowMs));
    await this.report({ event: 'install.permissions_ready', elapsed }, channel);
  }

  /** Gives whether this very call has delivered the event. */
  async report(event: InstallEvent, channel: string | null = null): Promise<boolean> {
    const key = eventKey(event);
    // Spares the request for the flags when the event is long done.
    if (this.#files.state.reported.includes(key)) return false;
    const flags = await this.#flags();
    // Read again because an overlapping report may have recorded the same event, or consent may
    // have been withdrawn, while the flags were fetched.
    const before = this.#files.state;
    if (before.reported.includes(key) || !installFunnelAllowed(before, flags)) return false;

    // Made only once consent is certain, so no id appears on the disk of somebody who hasn't
    // agreed.
    const installId = this.#files.ensureInstallId();
    if (!installId) return false;
    const body = buildInstallEvent(event, this.#options.installation, { installId, channel });
    if (!body || !(await this.#deliver(body))) return false;

    const after = this.#files.state;
    const consentStands =
      !after.optedOut && after.acceptedPolicyVersion === before.acceptedPolicyVersion;
    // Switching off and on again during the request leaves the same accepted version in place, so
    // the consent fields alone would look untouched. The changed install id gives it away, and the
    // event is not recorded for the new installation.
    if (!consentStands || this.#files.installId !== installId) return false;
    // Built on the state after the request, so events recorded meanwhile are kept; the Set drops
    // the key if an overlapping call has added it. The start time is that of the first recorded
    // event and is not moved later.
    this.#files.change({
      reported: [...new Set([...after.reported, key])],
      startedAt: after.startedAt ?? this.#options.clock.now(),
    });
    return true;
  }

  #accept({ policyVersion }: ServerFlags): void {
    this.#files.change({ acceptedPolicyVersion: policyVersion, optedOut: false });
    // Not awaited, so the answer to the page doesn't depend on how long the reports take.
    void this.reportLaunch();
  }

  #flags(): Promise<ServerFlags> {
    return this.#options.server.send(installEndpoints.getFlags()).catch(() => NO_FLAGS);
  }

  /**
   * True means that the event needs no further attempt, not that the server counted it: a 400 is
   * final too. A failed connection gives false, so the event stays open for the next occasion.
   */
  async #deliver(body: InstallEventBody): Promise<boolean> {
    try {
      const reply = await this.#options.server.open(installEndpoints.sendEvent(body));
      reply.discard();
      return isFinalStatus(reply.status);
    } catch {
      return false;
    }
  }
}
