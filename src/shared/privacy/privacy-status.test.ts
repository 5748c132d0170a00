import { expect, test } from 'vitest';
import {
  contentProtectionSupportFor,
  type PrivacyKey,
  type PrivacyStatusInput,
  trayStatusLine,
} from './privacy-status';
import { fakePrivacy } from './testing/fake-privacy';

function itemWith(key: PrivacyKey, facts: Partial<PrivacyStatusInput>) {
  const item = fakePrivacy(facts).items.find((candidate) => candidate.key === key);
  return {
    level: item?.level,
    stateText: item?.stateText,
    ...(item?.micMissing && { micMissing: true }),
  };
}

test.each([
  ['darwin', '24.5.0', 'full'],
  ['win32', '10.0.18363', 'black-box'],
  ['win32', '10.0.19041', 'full'],
  ['win32', '10.0', 'full'],
  ['linux', '6.1.0', 'unsupported'],
])('%s %s hides windows from captures: %s', (platform, release, support) => {
  expect(contentProtectionSupportFor(platform, release)).toBe(support);
});

test('six items, always in the same order', () => {
  const status = fakePrivacy({}, 1234);
  expect(status.items.map(({ key, level }) => `${key} ${level}`)).toEqual([
    'contentProtection on',
    'autoCapture off',
    'microphone on',
    'systemAudio on',
    'autoLaunch off',
    'alwaysOnTop on',
  ]);
  expect(status).toMatchObject({ attentionCount: 0, unknownCount: 0, checkedAt: 1234 });
});

test.each<[PrivacyKey, Partial<PrivacyStatusInput>, object]>([
  [
    'contentProtection',
    { contentProtectionSupport: 'unsupported' },
    { level: 'unknown', stateText: '无法确认' },
  ],
  [
    'contentProtection',
    { contentProtectionSupport: 'black-box', contentProtection: false },
    { level: 'off', stateText: '已关闭' },
  ],
  ['microphone', { microphone: 'restricted' }, { level: 'attention', stateText: '没有授权' }],
  ['systemAudio', { systemAudio: 'not-determined' }, { level: 'attention', stateText: '还没授权' }],
  ['systemAudio', { systemAudio: 'odd' }, { level: 'unknown', stateText: '无法确认' }],
  [
    'microphone',
    { microphoneDevice: 'missing' },
    { level: 'attention', stateText: '没找到麦克风', micMissing: true },
  ],
  [
    'microphone',
    { microphoneDevice: 'missing', microphone: 'unknown' },
    { level: 'attention', stateText: '没找到麦克风', micMissing: true },
  ],
  [
    'microphone',
    { microphoneDevice: 'missing', microphone: 'denied' },
    { level: 'attention', stateText: '没有授权' },
  ],
  [
    'alwaysOnTop',
    { alwaysOnTop: false, mainAlwaysOnTop: true },
    { level: 'on', stateText: '悬浮窗关 · 主窗口开' },
  ],
])('%s with %j', (key, facts, item) => {
  expect(itemWith(key, facts)).toEqual(item);
});

test.each<[Partial<PrivacyStatusInput>, string]>([
  [{}, '状态：截屏与共享时隐藏：开 · 麦克风可用'],
  [{ microphone: 'denied' }, '状态：截屏与共享时隐藏：开 · 麦克风没有授权 · 1 项需要处理'],
  [
    { contentProtectionSupport: 'black-box', systemAudio: 'odd' },
    '状态：截屏与共享时隐藏：截屏时显示为黑框 · 麦克风可用 · 1 项需要处理',
  ],
  [
    { contentProtection: false, systemAudio: 'odd' },
    '状态：截屏与共享时隐藏：已关闭 · 麦克风可用 · 有 1 项无法确认',
  ],
])('the tray says it in one line: %j', (facts, line) => {
  expect(trayStatusLine(fakePrivacy(facts))).toBe(line);
});
