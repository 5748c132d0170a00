/*
 * Checks how the settings are put together from an already read file, a version and, in
 * development only, the environment. A packaged build fails on a missing, unreadable or incomplete
 * file, while development falls back until each address has a value.
 */
import { expect, test } from 'vitest';
import { DEV_API_BASE } from '#shared/deployment-settings';
import { type BuildConfigFile, developmentConfig, packagedConfig } from './app-config';

const found = (value: unknown): BuildConfigFile => ({ kind: 'parsed', value });

test('a packaged build takes everything from its file', () => {
  const file = found({
    apiBase: 'https://api.example:8443/api/v2/',
    updateFeedUrl: 'https://feed.example/app',
  });
  // The end slash is cut from the base, the origin keeps the port but not the path, and a producer
  // code that is absent becomes an empty text.
  expect(packagedConfig(file, '1.2.3')).toEqual({
    env: 'prod',
    version: '1.2.3',
    apiBase: 'https://api.example:8443/api/v2',
    apiOrigin: 'https://api.example:8443',
    updateFeedUrl: 'https://feed.example/app',
    aigcProducerCode: '',
  });
});

test.each([
  [{ kind: 'missing' }, 'dist/main/generated/build-config.json not found'],
  [{ kind: 'invalid' }, 'dist/main/generated/build-config.json is not valid JSON'],
  [found({ apiBase: 'https://x/api/v1' }), '缺少必填字段 updateFeedUrl'],
] as [BuildConfigFile, string][])('a packaged build refuses %j', (file, error) => {
  expect(() => packagedConfig(file, '1.2.3')).toThrow(
    `[AppConfig] FATAL: packaged build-config.json invalid: ${error}`,
  );
});

test('in development the environment fills only what the file lacks', () => {
  // An empty text counts as a gap, so the feed comes from the environment, while the base given
  // here beats the one there.
  const file = found({ apiBase: 'http://10.0.0.5/api/v1/', updateFeedUrl: '' });
  const env = {
    QUORVEL_API_BASE: 'https://other.example/api/v1',
    QUORVEL_UPDATE_FEED: 'https://feed.example',
    QUORVEL_AIGC_PRODUCER_CODE: 'Q-01',
  };
  expect(developmentConfig(file, '0.1.0', env)).toMatchObject({
    apiBase: 'http://10.0.0.5/api/v1',
    apiOrigin: 'http://10.0.0.5',
    updateFeedUrl: 'https://feed.example',
    aigcProducerCode: 'Q-01',
  });
});

// '///' is not empty and is chosen first, but nothing is left once its slashes are cut, so the
// default steps in.
test.each([
  [undefined, DEV_API_BASE],
  ['///', DEV_API_BASE],
  // A host without its scheme parses as a scheme of its own.
  ['localhost:4000/api/v1', 'localhost:4000/api/v1'],
])('with %j as its only base, development still has an origin', (base, apiBase) => {
  // For `localhost:4000/api/v1` the parsed origin is the text "null", which is replaced by the
  // default's origin while the base stays as given.
  const config = developmentConfig({ kind: 'missing' }, '0.1.0', { QUORVEL_API_BASE: base });
  expect(config).toMatchObject({ apiBase, apiOrigin: new URL(DEV_API_BASE).origin });
});
