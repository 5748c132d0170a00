import { isRecord } from '#shared/base/is-record';
import { parseUrl } from '#shared/base/parse-url';

/** Where a build finds its settings, below the application folder. */
export const BUILD_CONFIG_RELATIVE_PATH = 'dist/main/generated/build-config.json';

const REQUIRED_BUILD_CONFIG_FIELDS = ['apiBase', 'updateFeedUrl'] as const;

interface BuildConfig {
  apiBase: string;
  updateFeedUrl: string;
  aigcProducerCode: string;
}

type BuildConfigCheck = { ok: true; config: BuildConfig } | { ok: false; errors: string[] };

/** Checks the settings that a packaged build carries; its errors are shown to the user as they are. */
export function validateBuildConfig(raw: unknown): BuildConfigCheck {
  if (!isRecord(raw)) return { ok: false, errors: ['build-config.json 不是 JSON 对象'] };

  const missing = REQUIRED_BUILD_CONFIG_FIELDS.filter((field) => !textOf(raw[field]).trim());
  if (missing.length > 0) {
    return { ok: false, errors: missing.map((field) => `缺少必填字段 ${field}`) };
  }

  const apiBase = withoutEndSlashes(textOf(raw.apiBase).trim());
  const updateFeedUrl = withoutEndSlashes(textOf(raw.updateFeedUrl).trim());
  const errors: string[] = [];
  if (!isHttpsUrl(apiBase)) {
    errors.push(`apiBase 必须是 https:// 地址，实际为 ${raw.apiBase}`);
  } else if (!endsWithApiVersion(apiBase)) {
    errors.push(`apiBase 必须以 /api/vN 结尾，实际为 ${raw.apiBase}`);
  }
  if (!isHttpsUrl(updateFeedUrl)) {
    errors.push(`updateFeedUrl 必须是 https:// 地址，实际为 ${raw.updateFeedUrl}`);
  }
  if (errors.length > 0) return { ok: false, errors };

  const aigcProducerCode = visibleAscii(raw.aigcProducerCode);
  return { ok: true, config: { apiBase, updateFeedUrl, aigcProducerCode } };
}

/** The producer code goes into file labels that hold nothing but visible ASCII characters. */
export function visibleAscii(value: unknown): string {
  const text = textOf(value).trim();
  return /^[\x21-\x7e]+$/.test(text) ? text : '';
}

export function withoutEndSlashes(address: string): string {
  return address.replace(/\/+$/, '');
}

export function endsWithApiVersion(address: string): boolean {
  return /\/api\/v\d+$/.test(address);
}

function isHttpsUrl(address: string): boolean {
  const url = parseUrl(address);
  return url?.protocol === 'https:' && url.username === '' && url.password === '';
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : '';
}
