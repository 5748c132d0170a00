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
