import { bindEndpoints } from '#shared/api/call';
import { clientIdentityHeaders } from '#shared/api/client-identity';
import { isDeviceFingerprint } from '#shared/api/device-fingerprint';
import type { AppBridge } from '#shared/bridge/app-bridge';
import { DEV_API_BASE } from '#shared/deployment-settings';
import { accountEndpoints } from '#shared/endpoints/account';
import { savedAnswerEndpoints } from '#shared/endpoints/answers';
import { feedbackEndpoints } from '#shared/endpoints/feedback';
import { historyEndpoints } from '#shared/endpoints/history';
import { interviewEndpoints } from '#shared/endpoints/interviews';
import { jobEndpoints } from '#shared/endpoints/jobs';
import { knowledgeEndpoints } from '#shared/endpoints/knowledge';
import { practiceEndpoints } from '#shared/endpoints/practice';
import { resumeEndpoints } from '#shared/endpoints/resumes';
import { scheduleEndpoints } from '#shared/endpoints/schedules';
import { statisticsEndpoints } from '#shared/endpoints/statistics';
import { systemEndpoints } from '#shared/endpoints/system';
import { core, tryCore } from '../bridge';
import { ApiClient } from './client';

const ENDPOINTS = {
  ...accountEndpoints,
  ...resumeEndpoints,
  ...interviewEndpoints,
  ...practiceEndpoints,
  ...jobEndpoints,
  ...scheduleEndpoints,
  ...feedbackEndpoints,
  ...historyEndpoints,
  ...knowledgeEndpoints,
  ...savedAnswerEndpoints,
  ...statisticsEndpoints,
  ...systemEndpoints,
};

export type Api = ReturnType<typeof createApi>;

export function createApi(base: string) {
  const client = new ApiClient(base);
  return Object.assign(client, bindEndpoints(ENDPOINTS, client));
}

/** The one client of this page window: every endpoint of the server by its name. */
export const api = createApi(DEV_API_BASE);

let bootstrap: Promise<void> | undefined;

/** Learns from the core, once, where the server is and who asks. Never fails. */
export function bootstrapApi(): Promise<void> {
  bootstrap ??= introduce(api).catch((error: unknown) => {
    console.error('[api] bootstrapApi failed, falling back to default:', error);
  });
  return bootstrap;
}

/** What was learned before a request failed stays. */
export async function introduce(client: ApiClient): Promise<void> {
  // A plain browser shows the pages too; it has no core to ask.
  const bridge: AppBridge | undefined = core();
  if (!bridge) return;
  const { apiBase } = await bridge.invoke('app:config');
  if (apiBase) client.updateBaseURL(apiBase);
  const fingerprint = await bridge.invoke('app:device-id');
  const version = await tryCore('app:version');
  client.setClientIdentity({
    ...(isDeviceFingerprint(fingerprint) && { 'X-Device-Fingerprint': fingerprint }),
    ...clientIdentityHeaders(bridge.platform, version),
  });
}
