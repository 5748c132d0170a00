/*
 * Builds the calls for product events, for the user's consent to improving the service, and for
 * the events of an installation.
 */
import { parseServerFlags } from '#shared/statistics/consent';
import { parseImproveServiceState } from '#shared/statistics/improve-service';
import type { InstallEventBody } from '#shared/statistics/install-events';
import { checked, get, post, put, remove } from '../api/call';
import type { ProductEventBatch } from '../api/system';

/**
 * Reading, enabling and disabling share this path and differ by method. All three replies go
 * through one parser, so each yields the state in the same form.
 */
const IMPROVE_SERVICE = '/user/improve-service';
const BRIEFLY = { timeoutMs: 5000 };

export const statisticsEndpoints = {
  sendProductEvents: (batch: ProductEventBatch) => post('/product-events', batch),
  getImproveService: () => checked(get(IMPROVE_SERVICE), parseImproveServiceState),
  // Consent is given to a particular version of the policy; withdrawing it needs none.
  enableImproveService: (policyVersion: string) =>
    checked(put(IMPROVE_SERVICE, { policyVersion }), parseImproveServiceState),
  disableImproveService: () => checked(remove(IMPROVE_SERVICE), parseImproveServiceState),
};

/** The core's, sent with nothing that would tell whose installation this is. */
export const installEndpoints = {
  getFlags: () => checked(get('/system/config', BRIEFLY), parseServerFlags),
  sendEvent: (body: InstallEventBody) => post('/install-events', body, BRIEFLY),
};
