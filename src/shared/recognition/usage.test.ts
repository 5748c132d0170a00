/*
 * Checks how usage items are merged across the runs of an interview and condensed for a report.
 * Each expectation is a whole item, so a field that is summed wrongly or lost shows up.
 */
import { expect, test } from 'vitest';
import { emptySttCloses } from './close-kind';
import { mergeUsageSummaries, type SttUsageItem, usageInReport } from './usage';

const item = (changes: Partial<SttUsageItem>): SttUsageItem => ({
  channel: 'interviewer',
  provider: 'stream-a',
  model: 'fast',
  billedSeconds: 10,
  tasks: 1,
  reconnects: 0,
  failovers: 0,
  gapSeconds: 0,
  ...changes,
});
/**
 * Fills in the kinds of close that a case does not mention, as the merged result is expected to
 * hold them too.
 */
const closes = (counts: object) => ({ ...emptySttCloses(), ...counts });

test('the runs of an interview add up by channel and model, closes kind by kind', () => {
  const merged = mergeUsageSummaries([
    [item({ gapSeconds: 0.1 }), item({ channel: 'me' })],
    [item({ reconnects: 1, closes: closes({ abnormal: 1 }), gapSeconds: 0.2 })],
    [item({ reconnects: 3, closes: closes({ abnormal: 2, watchdog: 1 }) }), item({ model: 'new' })],
  ]);
  // In floating point 0.1 + 0.2 is not exactly 0.3, so this holds only if the gap sum is rounded.
  expect(merged).toEqual([
    item({
      billedSeconds: 30,
      tasks: 3,
      reconnects: 4,
      closes: closes({ abnormal: 3, watchdog: 1 }),
      gapSeconds: 0.3,
    }),
    item({ channel: 'me' }),
    item({ model: 'new' }),
  ]);
});

test('more than eight items go under the most used model, at four hours at most', () => {
  const small = [...'abcdef'].map((model) => item({ model }));
  const large = ['g', 'h'].map((model) => item({ model, billedSeconds: 9000 }));
  expect(usageInReport([...small, ...large])).toHaveLength(8);
  // Nine items are one too many. The interviewer's eight add up to 60 + 18,000 seconds, cut to
  // 14,400; g and h tie, and g, the earlier, gives its name. The gap of 2.5 becomes 3.
  expect(usageInReport([...small, item({ channel: 'me', gapSeconds: 2.5 }), ...large])).toEqual([
    item({ model: 'g', billedSeconds: 14_400, tasks: 8 }),
    item({ channel: 'me', gapSeconds: 3 }),
  ]);
});
