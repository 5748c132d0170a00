import { isRecord } from '#shared/base/is-record';
import { parseUrl } from '#shared/base/parse-url';
import type { AppConfig } from '#shared/config/app-config';
import {
  BUILD_CONFIG_RELATIVE_PATH,
  endsWithApiVersion,
  validateBuildConfig,
  visibleAscii,
  withoutEndSlashes,
} from '#shared/config/build-config';
import { DEFAULT_UPDATE_FEED, DEV_API_BASE } from '#shared/deployment-settings';

/** What was found where the build's settings should lie. */
export type BuildConfigFile =
  | { readonly kind: 'missing' }
  | { readonly kind: 'invalid' }
  | { readonly kind: 'parsed'; readonly value: unknown };

type Environment = Readonly<Record<string, string | undefined>>;

export class BuildConfigError extends Error {
  override readonly name = 'BuildConfigError';

  constructor(readonly errors: readonly string[]) {
    super(`[AppConfig] FATAL: packaged build-config.json invalid: ${errors.join('; ')}`);
  }
}

/** A packaged build runs on exactly the settings it was shipped with, or not at all. */
export function packagedConfig(file: BuildConfigFile, version: string): AppConfig {
  if (file.kind === 'missing') {
    throw new BuildConfigError([`${BUILD_CONFIG_RELATIVE_PATH} not found`]);
  }
  if (file.kind === 'invalid') {
    throw new BuildConfigError([`${BUILD_CONFIG_RELATIVE_PATH} is not valid JSON`]);
  }
  const check = validateBuildConfig(file.value);
  if (!check.ok) throw new BuildConfigError(check.errors);
  return {
    env: 'prod',
    version,
    apiOrigin: new URL(check.config.apiBase).origin,
    ...check.config,
  };
}

/** In development the file wins, the environment fills its gaps, and the local server the rest. */
export function developmentConfig(
  file: BuildConfigFile,
  version: string,
  env: Environment,
): AppConfig {
  const fields = file.kind === 'parsed' && isRecord(file.value) ? file.value : {};
  const base = firstText(fields.apiBase, env.QUORVEL_API_BASE, env.VITE_API_BASE, DEV_API_BASE);
  const apiBase = withoutEndSlashes(base) || DEV_API_BASE;
  return {
    env: 'dev',
    version,
    apiBase,
    apiOrigin: originOf(apiBase) ?? new URL(DEV_API_BASE).origin,
    updateFeedUrl: firstText(fields.updateFeedUrl, env.QUORVEL_UPDATE_FEED, DEFAULT_UPDATE_FEED),
    aigcProducerCode:
      visibleAscii(fields.aigcProducerCode) || visibleAscii(env.QUORVEL_AIGC_PRODUCER_CODE),
  };
}

/** What a developer should know about a base that the server won't answer under. */
export function apiBaseWarning(apiBase: string): string | undefined {
  if (endsWithApiVersion(apiBase)) return undefined;
  return (
    `[AppConfig] WARN: apiBase=${apiBase} does not end with /api/vN. ` +
    "Server uses global prefix 'api/v1' — missing prefix will cause all requests to 404."
  );
}

function firstText(...candidates: unknown[]): string {
  return candidates.find((text): text is string => typeof text === 'string' && text !== '') ?? '';
}

/** Addresses without a host, such as "localhost:3000/api/v1", have the origin "null". */
function originOf(address: string): string | undefined {
  const origin = parseUrl(address)?.origin;
  return origin === 'null' ? undefined : origin;
}
