import { isRecord } from '#shared/base/is-record';
import { PRIVACY_URL } from '#shared/deployment-settings';

/** An account's leave to use nameless excerpts of its interviews. The server keeps it. */

/** The terms that the dialog shows; switching on agrees to these. */
export const IMPROVE_POLICY_VERSION = 'improve-20261107';
export const IMPROVE_PRIVACY_URL = `${PRIVACY_URL}#improve-service`;
export const IMPROVE_OFF_NOTICE_MS = 3000;

export interface ImproveServiceState {
  available: boolean;
  enabled: boolean;
}

export function parseImproveServiceState(raw: unknown): ImproveServiceState {
  if (!isRecord(raw) || raw.available !== true) return { available: false, enabled: false };
  return { available: true, enabled: raw.enabled === true };
}
