/** The facts of one build, as the core reads them and as every page gets them. */
export interface AppConfig {
  env: 'prod' | 'dev';
  version: string;
  /** The product's REST API, without a slash at its end. */
  apiBase: string;
  apiOrigin: string;
  updateFeedUrl: string;
  aigcProducerCode: string;
}

/** What pages get: these fields and no others, whatever the core's record may carry one day. */
export function toPublicConfig(config: AppConfig): AppConfig {
  const { env, version, apiBase, apiOrigin, updateFeedUrl, aigcProducerCode } = config;
  return { env, version, apiBase, apiOrigin, updateFeedUrl, aigcProducerCode };
}
