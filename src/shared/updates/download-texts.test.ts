/*
 * Pins the texts for download speed and remaining time at their rounding edges.
 */
import { expect, test } from 'vitest';
import { formatEta, formatSpeed } from './download-texts';

test.each([
  [0, '—'],
  [100, '1 KB/s'],
  [1_048_575, '1024 KB/s'],
  [1_048_576, '1.0 MB/s'],
])('%d bytes a second are %s', (speed, text) => expect(formatSpeed(speed)).toBe(text));

// 128 rounds to 130 seconds; 596 rounds to 600, which leaves no seconds to name.
test.each([
  [null, '正在计算…'],
  [59.4, '不到 1 分钟'],
  [128, '约 2 分 10 秒'],
  [596, '约 10 分钟'],
  [1800, '约 30 分钟'],
  [3660, '约 1 小时 1 分'],
  [7190, '约 2 小时'],
])('%s seconds are %s', (seconds, text) => expect(formatEta(seconds)).toBe(text));
