import { appConfig } from './load-config';

/** Where the core's requests begin; paths with a slash in front are appended to it. */
export const API_BASE: string = appConfig.apiBase;
