import { DEV_API_BASE } from '#shared/deployment-settings';
import { bindEndpoints } from './call';
import { ApiClient } from './client';
import { accountEndpoints } from './endpoints/account';

const client = new ApiClient(DEV_API_BASE);

/** The one client of this page window: every endpoint of the server by its name. */
export const api = Object.assign(
  client,
  bindEndpoints(accountEndpoints, (call) => client.send(call)),
);

/** Learns from the core where the server is and how this installation names itself. Never fails. */
export function bootstrapApi(): Promise<void> {
  return Promise.resolve();
}
