import { expect, test } from 'vitest';
import { validateBuildConfig, visibleAscii } from '#shared/config/build-config';

const GOOD = { apiBase: 'https://api.example/api/v1', updateFeedUrl: 'https://feed.example/app' };

test('settings are kept without the blanks and slashes around them', () => {
  const raw = { ...GOOD, apiBase: '  https://api.example/api/v1// ', aigcProducerCode: ' Q-01 ' };
  expect(validateBuildConfig(raw)).toEqual({
    ok: true,
    config: { ...GOOD, aigcProducerCode: 'Q-01' },
  });
});

test.each([
  [[], ['build-config.json 不是 JSON 对象']],
  [null, ['build-config.json 不是 JSON 对象']],
  [{}, ['缺少必填字段 apiBase', '缺少必填字段 updateFeedUrl']],
  // What is missing is said first; the rest would only distract from it.
  [{ apiBase: 'http://x/api/v1', updateFeedUrl: ' ' }, ['缺少必填字段 updateFeedUrl']],
  [
    { apiBase: ' http://x/api', updateFeedUrl: 'https://me:pass@feed.example' },
    [
      'apiBase 必须是 https:// 地址，实际为  http://x/api',
      'updateFeedUrl 必须是 https:// 地址，实际为 https://me:pass@feed.example',
    ],
  ],
  [
    { ...GOOD, apiBase: 'https://api.example/api/v' },
    ['apiBase 必须以 /api/vN 结尾，实际为 https://api.example/api/v'],
  ],
])('%j is refused', (raw, errors) => {
  expect(validateBuildConfig(raw)).toEqual({ ok: false, errors });
});

test.each([['Q 01'], ['栖答'], [7], [undefined]])('%j is no producer code', (value) => {
  expect(visibleAscii(value)).toBe('');
});
