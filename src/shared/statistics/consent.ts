import * as v from 'valibot';
import { fieldsOf, isRecord } from '#shared/base/is-record';
import { PRIVACY_URL } from '#shared/deployment-settings';
import { WIN_RESULTS } from './install-events';

/** Who has agreed to the installation statistics, and what follows from it. */

export const INSTALL_STATS_PRIVACY_URL = `${PRIVACY_URL}/#install-stats`;

const REPORTED_MAX = 32;

const StoredVersion = v.fallback(v.nullable(v.pipe(v.string(), v.maxLength(40))), null);

const Reported = v.pipe(
  v.array(v.unknown()),
  v.transform((keys) => keys.slice(0, REPORTED_MAX).filter((key) => typeof key === 'string')),
);

const State = v.object({
  acceptedPolicyVersion: StoredVersion,
  /** The version that was declined, or the one that held when statistics were switched off. */
  dismissedPolicyVersion: StoredVersion,
  optedOut: v.fallback(v.boolean(), false),
  /** The keys of the events that were delivered. */
  reported: v.fallback(Reported, () => []),
  /** When the first of them was. */
  startedAt: v.fallback(v.nullable(v.pipe(v.number(), v.gtValue(0))), null),
  /** What the Windows installer has said, until it is delivered. */
  pendingWinResult: v.fallback(v.nullable(v.picklist(WIN_RESULTS)), null),
  promptVariant: v.fallback(v.nullable(v.picklist(['new', 'upgrade'])), null),
});

export type InstallFunnelState = v.InferOutput<typeof State>;

/** What the server says just now. */
export interface ServerFlags {
  readonly policyVersion: string | null;
  readonly installEvents: boolean;
}

export interface ConsentPromptState {
  prompt: boolean;
  policyVersion: string | null;
  /** The wording of the question: for a new installation, or after an update. */
  variant: 'new' | 'upgrade';
}

export interface InstallFunnelSettings {
  visible: boolean;
  on: boolean;
}

export const NO_FLAGS: ServerFlags = { policyVersion: null, installEvents: false };

/** Whatever can't be read is as on the first day. */
export function parseFunnelState(raw: unknown): InstallFunnelState {
  return v.parse(State, fieldsOf(raw));
}

/** A version of the privacy policy, given as a number or a text, as one to six digits. */
export function readPolicyVersion(value: unknown): string | undefined {
  const text = typeof value === 'number' ? String(value) : value;
  return typeof text === 'string' && /^\d{1,6}$/.test(text) ? text : undefined;
}

export function parseServerFlags(data: unknown): ServerFlags {
  if (!isRecord(data)) return NO_FLAGS;
  const { privacyPolicyVersion: version, features } = data;
  return {
    policyVersion: version === 0 ? null : (readPolicyVersion(version) ?? null),
    installEvents: isRecord(features) && features.installEvents === true,
  };
}

export function installFunnelSettings(
  state: InstallFunnelState,
  flags: ServerFlags,
): InstallFunnelSettings {
  return { visible: isOffered(flags), on: installFunnelAllowed(state, flags) };
}

/** Consent holds for one version of the policy: a new one stops all sending. */
export function installFunnelAllowed(state: InstallFunnelState, flags: ServerFlags): boolean {
  return isOffered(flags) && !state.optedOut && state.acceptedPolicyVersion === flags.policyVersion;
}

export function shouldPromptConsent(state: InstallFunnelState, flags: ServerFlags): boolean {
  if (!isOffered(flags) || state.acceptedPolicyVersion === flags.policyVersion) return false;
  // Switched off while no version was known: that "no" can't go out of date.
  if (state.optedOut && state.dismissedPolicyVersion === null) return false;
  return state.dismissedPolicyVersion !== flags.policyVersion;
}

export function isOffered({ installEvents, policyVersion }: ServerFlags): boolean {
  return installEvents && policyVersion !== null;
}
